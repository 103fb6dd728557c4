import { answer, success } from '../respond'

/**
 * Tells the app whether there is an update. This sample server offers one only if the app sends a version number that
 * begins with 0, like "0.2.1", which no real version has. The second part of the number is the type of the update. 1:
 * the whole app, 2: only its pages and scripts. The third part is 1 if the user must install the update.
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
