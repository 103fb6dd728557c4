import { answer, refuse, success } from '../answers'
import { picture } from '../pictures'

answer('base/advert_view', () => success(), 'guest')

const problems = [
  { title: '账号', names: ['怎么更换手机号？', '换了手机，学习记录还在吗？', '怎么注销账号？'] },
  {
    title: '题库',
    names: ['题目做错了怎么重做？', '收藏的题目在哪里看？', '题目有错误怎么反馈？', '题库多久更新一次？'],
  },
  { title: '支付', names: ['付款后课程没有开通怎么办？', '优惠券怎么用？'] },
].map(({ title, names }, i) => ({
  id: i + 1,
  title,
  icon: picture('avatar', title[0]!),
  items: names.map((name, n) => ({ id: 10 * (i + 1) + n, name, hot_status: n === 0 ? 1 : 0 })),
}))

const questions = problems.flatMap(category => category.items)

answer('base/problem', () =>
  success({ tops: questions.filter(({ hot_status }) => hot_status), lists: problems }),
)

answer('base/problem/info', ({ fields }) => {
  const question = questions.find(({ id }) => id === Number(fields.id))
  if (!question) return refuse('问题不存在')
  const category = problems.find(({ items }) => items.includes(question))!
  return success({
    info: {
      name: question.name,
      answer: `在“我的 - 功能设置”中可以自己办理。\n仍有疑问，请联系客服，工作日 9:00 至 18:00。`,
    },
    lists: category.items.filter(other => other !== question),
  })
})
