import { answer, success } from '../respond'

/**
 * Real versions of the app get no update. To test updates, the app can send a version number that begins with 0: for
 * "0.2.1", the server offers an update of type 2 that the user must install (1).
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
