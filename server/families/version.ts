import { answer, success } from '../respond'

/**
 * There is no update, unless the app's version number asks for one: "0.2.1" gets an update of type 2 that is forced.
 */
answer(
  'version/index',
  ({ fields }) => {
    const [major, type, forced] = String(fields.version_no).split('.').map(Number)
    if (major !== 0 || !type) return { ...success(), update: 0 }
    return {
      ...success(),
      update: 1,
      type,
      force_type: forced,
      content: '1. 题库更新至2027版\n2. 修复已知问题',
      url: '/files/drawn/banner/package.svg',
    }
  },
  'guest',
)
