import { pastTime } from './dates'
import { registrationPage } from './newsArticles'

/** System notices for all users, as markup. */
const contents = [
  '<p><b>题库已更新至2027版</b></p><p>本次更新：</p><ul><li>按新大纲调整护理管理部分</li><li>新增看图题和听音题</li><li>修正312道题的解析</li></ul>',
  `<p>报名要用证件照和工作年限证明，记得提前准备。</p><p><a href="/${registrationPage}">看报名演示</a></p>`,
  '<p>今晚 23:00 至次日 1:00 进行系统维护，期间可以做题，成绩稍后同步。</p>',
  '<p>看图题怎么做？先找基线，再看 ST 段的方向。</p><p><img src="/files/media/ecg.svg"></p>',
  '<h2>客服时间调整</h2><table><tr><th>日期</th><th>时间</th></tr><tr><td>工作日</td><td>9:00 至 18:00</td></tr><tr><td>周末和节假日</td><td>休息</td></tr></table>',
  '<p>你的积分可以在积分商城兑换课程和资料。</p>',
  '每日一练新增“收藏本题”，错题和收藏都在“我的记录”里。',
  '<p>考前押题将在考试前30天更新，已购课程的同学无需再次购买。</p>',
  '<p>近期有人冒充老师索要验证码。我们不会以任何理由向你要验证码，请勿转账。</p>',
  '<p>视频课支持倍速播放和断点续播。</p>',
  '<p>学习小组上线，和同事一起打卡吧。</p>',
  '<p>打印资料现已支持全国配送。</p>',
  '<p>欢迎来到岚川医考！从今天的第一组题开始吧。</p>',
]

/** The system notices, the newest first. */
export const notices = contents.map((content, i) => ({
  id: 100 - i,
  create_time: pastTime(3 + 6 * i).slice(0, 16),
  content,
}))
