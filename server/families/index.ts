import { answer, refuse, success } from '../answers'
import { subjectGroups, subjectOf } from '../data/subjects'

answer(
  'index/basic_list',
  () => success({ lists: subjectGroups.map(({ items, ...group }) => ({ ...group, children: items })) }),
  'user',
)

answer(
  'index/basic_action',
  ({ fields, user }) => {
    const subject = subjectOf(Number(fields.id))
    if (!subject) return refuse('科目不存在')
    user.xzid = subject.id
    return success()
  },
  'user',
)
