import { answer, refuse, success } from '../answers'
import { addressesOf, makeDefault, removeAddress, saveAddress } from '../data/addresses'
import type { User } from '../users'

answer(
  'center/main',
  ({ user: { id, nickname, avatar } }) => success({ info: { id, nickname, avatar } }),
  'user',
)

answer('center/address', ({ user }) => success({ lists: addressesOf(user) }), 'user')

const addressActions = {
  add: (user: User, fields: Record<string, any>) => saveAddress(user, { ...fields, id: undefined }),
  edit: (user: User, fields: Record<string, any>) => !!fields.id && saveAddress(user, fields),
  del: (user: User, { id }: Record<string, any>) => removeAddress(user, id),
  default: (user: User, { id }: Record<string, any>) => makeDefault(user, id),
}

for (const [name, act] of Object.entries(addressActions)) {
  answer(
    `center/address_${name}`,
    ({ user, fields }) => (act(user, fields) ? success() : refuse('地址有误，请刷新后重试')),
    'user',
  )
}
