import { answer, success } from '../answers'
import { seenGuides } from '../data/guides'

answer(
  'home/guide_cache',
  ({ user, fields }) => {
    seenGuides(user).add(Number(fields.type))
    return success()
  },
  'guest',
)
