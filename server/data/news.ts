import { picture } from '../pictures'
import { regulars, sampleUser } from '../users'
import { dayText } from './checkins'
import { type Note, noteBoard, written } from './noteBoards'

interface News {
  id: number
  category: number
  title: string
  create_time: string
  read_num: number
  image: string
  /** 1: only a link */
  type: number
  url: string
  content: string
}

/** The third has nothing yet. */
export const newsCategories = [
  { id: 1, name: '考试政策' },
  { id: 2, name: '备考经验' },
  { id: 3, name: '行业观察' },
]

/** A page for the frame above an article, and for those that are only links; the host stands before it when sent. */
export const registrationPage = 'files/news/registration.html'

const schedule = `<h3>时间安排</h3>
<table><tr><th>事项</th><th>时间</th></tr>
<tr><td>网上报名</td><td>2027年1月6日至18日</td></tr>
<tr><td>现场确认</td><td>以当地考点通知为准</td></tr>
<tr><td>打印准考证</td><td>2027年4月上旬起</td></tr>
<tr><td>考试</td><td>2027年4月17日至19日</td></tr></table>`

const advice = [
  '<p>报名前先核对姓名、证件号码和学历信息，确认与证件一致。照片请用近期白底证件照，文件大小按报名页面的要求处理。</p>',
  '<p>在职考生的工作年限证明由所在单位开具，需要盖章。材料不齐会影响现场确认，最好提前一周备好。</p>',
  '<p>提交后记得核对缴费状态：显示“已缴费”才算报名完成。遇到页面拥堵，错开上午九点到十一点再试。</p>',
]

const methods = [
  '<p>把每天的学习分成三段：早上二十分钟看考点，午休做一组小题，晚上只看错题。夜班后的那天只留复盘，不学新内容。</p>',
  '<p>做完一组题先不急着看分数，先说出每个选项错在哪里。说不清的，就是要回到书上的地方。</p>',
  '<p>心血管和呼吸系统的题占比高，先拿稳这两章；药理用表格对比着记，比一遍遍抄写省力。</p>',
]

const traced = `<p>看图题先找基线，再看 ST 段的方向。</p><p><img src="/files/media/ecg.svg"></p><p>抬高并伴有病理性 Q 波，先想到心肌梗死。</p>`

type Seed = [category: number, title: string, content: string, link?: string]

const seeds: Seed[] = [
  [1, '2027年护士资格考试报名时间公布，1月6日起网上报名', schedule + advice.join('')],
  [1, '报名系统操作演示：从注册到缴费的每一步', advice.join(''), registrationPage],
  [2, '夜班护士的三个月：每天四十分钟，怎样把题库刷完两遍', methods.concat(methods, methods).join('')],
  [2, '心电图看图题不丢分：四步读懂一张图', traced],
  [1, '各地考点咨询电话汇总', ''],
  [1, '官方报名入口（外部链接）', '', registrationPage],
  [1, '现场确认要带哪些材料', advice[1]!],
  [1, '工作年限怎么计算：常见的五种情况', advice.slice(0, 2).join('')],
  [1, '准考证打印前必须核对的三处信息', advice[0]!],
  [1, '人机对话考试界面有小幅调整', advice[2]!],
  [1, '成绩有效期与合格标准说明', advice[1]!],
  [1, '往届考生学历审核注意事项', advice[0]!],
  [1, '考试大纲有哪些变化：护理管理部分增加两个考点，儿科护理部分的表述调整，其余章节不变', advice.join('')],
  [1, '缴费失败怎么办', advice[2]!],
  [2, '错题本越记越厚？试试只留“为什么错”', methods[1]!],
  [2, '二战考生：我第一次输在了时间分配', methods[0]!],
  [2, '药理章节的表格记忆法', methods[2]!],
  [2, '考前一周该做和不该做的事', methods.join('')],
  [2, '和同事组队学习，互相抽背真的有用', methods[1]!],
]

/** Newest first. */
export const news: News[] = seeds.map(([category, title, content, link = ''], i) => ({
  id: 301 + i,
  category,
  title,
  create_time: dayText(new Date(), -i),
  read_num: 18_640 - 917 * i,
  image: picture('course', newsCategories[category - 1]!.name),
  type: content ? 0 : 1,
  url: link,
  content,
}))

export const newsOf = (id: unknown) => news.find(item => item.id === Number(id) && item.content)

const hundred =
  '给还在犹豫的同学算笔账：报名加资料不过几百块，真正贵的是时间。我去年十一月才开始，每天下班先做二十道题，周末补一章视频，过年也没断，四月考完出来心里很踏实。别等准备好了再开始，先开始就好了，一起加油吧！'

const texts = [
  '终于等到通知了，今年一起上岸！',
  hundred,
  `${hundred}对了，夜班那天别硬撑。`,
  '请问外省户口可以在工作地报名吗？',
  '材料清单收藏了，谢谢整理。',
  '讲得很清楚，\n第二点正是我之前没注意的。',
]

/** How many comments there are under the first articles. */
const counts = [30, 4, 7, 0]

/** What people write about news. */
export const newsComments = noteBoard(about =>
  writings(about, texts, counts[about - news[0]!.id] ?? about % 4),
)

/** `count` things written by everybody in turn, newest first; the sample user is one of them. */
export function writings(about: number, texts: string[], count: number): Note[] {
  const authorOf = (place: number) => regulars[(place + about) % regulars.length]!
  return Array.from({ length: count }, (_, i) => ({
    ...written(i === 2 ? sampleUser : authorOf(i), texts[i % texts.length]!),
    object_id: about,
    create_time: dayText(new Date(), -i),
    likes: (i * 7) % 12,
    likedBy: new Set(),
    replies: ['同问，有结果告诉我一声。', '谢谢，帮大忙了！']
      .slice(0, i % 3)
      .map((content, n) => written(n ? sampleUser : authorOf(i + 1), content)),
  }))
}
