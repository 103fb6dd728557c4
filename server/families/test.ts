/*
 * Serves 500 sample rows in pages at `test/rows`. They are built once, so the list stays the same
 * between requests.
 */
import { picture } from '../pictures'
import { answer, pageOf, success } from '../respond'

const names = ['2027护士资格考试\n章节题库精讲精练', '内科护理学\n高频考点电子书', '考前30天冲刺营\n直播回放']

const rows = Array.from({ length: 500 }, (_, i) => ({
  id: i + 1,
  title: `${i + 1}. ${names[i % 3]!.replace('\n', ' ')}`,
  cover: picture('course', names[i % 3]!),
  price: `${39 + (i % 7) * 20}.00`,
}))

answer('test/rows', ({ fields }) => success(pageOf(rows, fields)), 'guest')
