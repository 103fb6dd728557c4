/*
 * Draws agreements and receipts as SVG pictures. Each exported function turns its data into a
 * title and paragraphs, and `drawSheet` wraps these into lines, from whose number it derives the
 * height of the sheet and the place of signature and seal. Nothing is stored, so a picture shows
 * the state that the agreement or receipt has when it is drawn.
 */
import { escapeMarkup, wrap } from '../lettering'
import { contractSubjects } from './contractClasses'
import { type Agreement, classNames } from './contracts'
import { inYuan } from './money'
import type { Receipt } from './receipts'
import type { Signature } from './signatures'

const font = 'font-family="PingFang SC,Noto Sans CJK SC,sans-serif" fill="#333"'

/**
 * Numbered by position, so a clause inserted in the middle renumbers those after it. The blank
 * text and the signed agreements share this list: a change here also shows in agreements that were
 * signed before.
 */
const clauses = [
  '甲方为乙方提供所报班次的全部课程、题库、讲义及答疑服务，服务形式包括直播、录播、面授及线上辅导，具体安排以教务部当期公布的课程表为准。',
  '乙方应保证所提供的姓名、身份证号、联系电话及报考信息真实有效，因信息有误造成的损失由乙方自行承担。',
  '乙方应在协议生效之日起七日内付清首笔款，余款按双方约定的期限支付。逾期超过三十日未付清的，甲方有权暂停服务。',
  '甲方收到每笔款项后，由经办人开具电子收据，经财务部审核后生效。收据金额与优惠金额之和不超过协议约定的收款总金额。',
  '乙方在协议期限内未通过所报考试的，可凭成绩单申请免费重读一次；重读期间教材及资料费另计。',
  '乙方连续三次无故缺席面授课程的，视为放弃当期面授名额，甲方将以录播形式提供相应内容。',
  '乙方因怀孕、疾病或工作调动不能继续学习的，可凭证明申请暂停，暂停期间不计入协议期限，累计不超过十二个月。',
  '乙方在开课前申请退费的，扣除资料费后全额退还；开课后申请退费的，按已开课时占总课时的比例扣除相应费用。',
  '退费申请应以书面形式提交，甲方自收到申请之日起十五个工作日内审核完毕，并按原支付方式退回。',
  '课程视频、讲义及题库的著作权归甲方所有，乙方不得录制、复制、转售或以任何形式向第三人提供。',
  '乙方的学习账号仅限本人使用。经核实存在转借、出租账号情形的，甲方可以暂停账号，直至乙方作出说明。',
  '甲方应对乙方的个人信息严格保密，除办理报名、开票及法律法规规定的情形外，不得向第三人提供。',
  '甲方调整授课老师、上课时间或上课地点的，应至少提前三日通知乙方；乙方无法参加的，可在同期其他班次补听。',
  '甲方不承诺任何考试的通过率，也不代替乙方参加报名、资格审核或考试。任何老师的口头承诺均不构成本协议的内容。',
  '因不可抗力致使考试延期或取消的，协议期限相应顺延，双方互不承担违约责任。',
  '任何一方违反本协议约定，经对方书面催告后十日内仍未改正的，对方可以解除协议，并要求赔偿由此造成的损失。',
  '本协议未尽事宜由双方协商解决；协商不成的，任何一方均可向甲方所在地人民法院提起诉讼。',
  '本协议以电子形式签署，与纸质协议具有同等法律效力，自甲方复核通过之日起生效。',
].map((clause, i) => `第${i + 1}条　${clause}`)

/**
 * A page with a `seal` needs `signed`, too: the seal reaches about 257 below the text's foot, and
 * only a signed sheet has that much room there.
 */
interface Page {
  title: string
  paragraphs: string[]
  signed?: { label: string; signature?: Signature; date: string }
  seal?: string
}

/** Draws a document on a single sheet, which is as long as the text needs. */
function drawSheet({ title, paragraphs, signed, seal }: Page): string {
  // A line break in a paragraph starts a new line, and an empty line follows each paragraph.
  const lines = paragraphs.flatMap(paragraph => [
    ...paragraph.split('\n').flatMap(line => wrap(line, 24, { anywhere: true })),
    '',
  ])
  // The top edge of the signature. Lines are 44 apart and the first is at 170, so ten lines,
  // counting the empty ones, give a foot of 630.
  const foot = 190 + 44 * lines.length
  // The signature block ends with the date at `foot + 250`. Ten lines make a sheet of 960 with
  // this block and of 670 without it.
  const height = foot + (signed ? 330 : 40)
  return `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="${height}" viewBox="0 0 750 ${height}">
<rect width="100%" height="100%" fill="#fff"/><g ${font} font-size="26">
<text x="375" y="90" font-size="38" font-weight="600" text-anchor="middle">${escapeMarkup(title)}</text>
${lines.map((line, i) => `<text x="60" y="${170 + 44 * i}">${escapeMarkup(line)}</text>`).join('')}
${
  signed
    ? `<text x="60" y="${foot + 60}">${escapeMarkup(signed.label)}</text>
${signed.signature ? `<image x="220" y="${foot}" width="330" height="187" href="${signed.signature.data}"/>` : ''}
<text x="60" y="${foot + 250}">日期：${escapeMarkup(signed.date)}</text>`
    : ''
}</g>
${
  seal
    ? `<g fill="none" stroke="#d33" stroke-width="6" opacity=".75" transform="translate(610 ${foot + 170}) rotate(-12)"><circle r="84"/><text y="12" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="36" font-weight="600" fill="#d33" stroke="none" text-anchor="middle">${seal}</text></g>`
    : ''
}</svg>`
}

export const drawStandardText = (subject_id: number) => {
  // An unknown number finds no subject, and the text then names all subjects instead of failing.
  const subject = contractSubjects.find(({ value }) => value === subject_id)
  return drawSheet({
    title: '岚川教育培训协议',
    paragraphs: [`适用学科：${subject?.label ?? '全部学科'}`, ...clauses, '（以下无正文）'],
  })
}

export const drawAgreement = (agreement: Agreement) => {
  const { first_name, first_phone, nickname, username, id_card, mobile, year, tuition, money, remark } =
    agreement
  // Before the student has signed, the picture has no signature and an empty date. The seal
  // appears only in status 3, so an agreement that is ended later loses it again.
  return drawSheet({
    title: '岚川教育培训协议',
    paragraphs: [
      `协议编号：${agreement.contract_no}`,
      `甲方：${first_name}\n经办人：${nickname}\n电话：${first_phone}`,
      `乙方：${username}\n身份证号：${id_card}\n电话：${mobile}`,
      `报考班次：${classNames(agreement)}`,
      `协议期限：${year}学年\n学费：${inYuan(tuition)}元\n首笔款：${inYuan(money)}元`,
      `协议备注：${remark || '无'}`,
      ...clauses,
    ],
    signed: { label: '乙方签字：', signature: agreement.signature, date: agreement.dates.sign_time },
    seal: agreement.status === 3 ? '已生效' : undefined,
  })
}

export const drawReceipt = (found?: { agreement: Agreement; receipt: Receipt }) => {
  // Without an argument, both are undefined, and the fallbacks below fill in a sample, which bears
  // the seal but no signature. A real receipt is sealed only in status 2. An empty remark is shown
  // as 无, just like a missing one.
  const { agreement, receipt } = found ?? {}
  return drawSheet({
    title: found ? '收款收据' : '收款收据（样本）',
    paragraphs: [
      `收据编号：${receipt?.receipt_no ?? 'SJ0000000000'}`,
      `交款单位：${agreement?.username ?? '张三'}`,
      `收款方式：${agreement?.payment?.collect_type ?? '银行转账'}\n收款事由：${agreement?.payment?.collect_reason ?? '培训费'}`,
      `金额：￥${receipt ? inYuan(receipt.money) : '1000.00'}\n优惠：￥${receipt ? inYuan(receipt.coupon) : '0.00'}`,
      `备注：${receipt?.remark || '无'}`,
    ],
    signed: {
      label: '经办人签字：',
      signature: receipt?.signature,
      date: receipt?.receipt_time ?? '2027-01-01',
    },
    seal: !receipt || receipt.status === 2 ? '财务专用' : undefined,
  })
}
