import { today } from './dates'

/** The path of the page where candidates look up their scores. The server puts its own address in front of it. */
export const scoresPage = 'files/guide/scores.html'

/** Dates and rules of the exam, from the registration to the scores, as plain text. */
export const examGuide = {
  apply_time: '2027年1月6日至1月18日',
  apply_way:
    '网上报名，分三步：\n1. 登录报名网站注册账号，核对姓名和证件号码\n2. 选择考点和报考专业，上传近期白底证件照\n3. 打印报名表并缴费，状态显示“已缴费”即完成',
  apply_condition:
    '具备下列条件之一的，可以报名参加护士资格考试：\n1. 取得护理、助产专业中专以上学历，并完成8个月以上的临床实习\n2. 应届毕业生凭学校出具的毕业证明报名\n\n报考初级护师、主管护师的，还须满足相应的工作年限，具体以当地考点公布的条件为准。',
  site_time: '2027年1月8日至1月25日，以当地考点通知为准',
  site_material:
    '1. 报名表（本人签字）\n2. 身份证原件和复印件\n3. 毕业证书或学校出具的毕业证明\n4. 临床实习证明\n5. 在职考生另带单位盖章的工作年限证明',
  site_problem:
    '问：可以请别人代办吗？\n答：多数考点可以，需带委托书和双方身份证。\n\n问：材料不齐怎么办？\n答：请在确认截止前补齐，逾期视为放弃报名。',
  print_time: '2027年4月上旬起，至考试当天',
  print_way:
    '登录报名网站，点击“准考证打印”，用A4纸打印。\n请核对姓名、证件号码、考试时间和考点地址，有误的尽快联系考点更正。',
  exam_begin_time: '2027年4月17日',
  exam_end_time: '2027年4月19日',
  exam_content: '专业实务、实践能力两科，各120题。\n两科在同一次考试中全部合格，才算通过。',
  exam_way: '人机对话。每科100分钟，两科之间休息45分钟。',
  exam_change: '护理管理部分增加两个考点，儿科护理部分的表述有调整，其余章节没有变化。',
  inquiry_start_time: '2027年6月15日',
  inquiry_finish_time: '2027年8月31日',
  inquiry_way: '登录成绩查询网站，输入证件号码和准考证号。成绩单可在查询期内自行下载打印。',
  inquiry_name: '官方成绩查询',
  lists: [
    { name: '护理、助产专业中专及以上', year: 0 },
    { name: '大专（报考初级护师）', year: 3 },
    { name: '中专（报考主管护师）', year: 10 },
  ],
}

const exam = '2027年护士资格考试'

/** News for candidates, each with the last day on which it is shown. */
const steps: [lastDay: string, text: string][] = [
  ['2027-01-05', '1月6日起网上报名，请提前准备证件照'],
  ['2027-01-18', '正在网上报名，1月18日截止'],
  ['2027-04-16', '4月17日开考，准考证4月上旬起打印'],
  ['2027-04-19', '正在进行，祝大家一次通过'],
  ['2027-08-31', '成绩6月15日起可以查询，8月底截止'],
]

export function examNews(): string {
  const [, text] = steps.find(([lastDay]) => today() <= lastDay) ?? []
  return exam + (text ?? '已结束，下次报名另行通知')
}

/** Tells how many days are left until the exam or, once the exam has begun, the latest news about it. */
export function examCountdown(): string {
  const [year, month, day] = examGuide.exam_begin_time.match(/\d+/g)!.map(Number)
  const left = Math.ceil((new Date(year!, month! - 1, day).getTime() - Date.now()) / 86_400_000)
  return left > 0 ? `距离${exam}还有<b>${left}</b>天` : examNews()
}
