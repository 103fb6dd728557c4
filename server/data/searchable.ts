/*
 * Builds one flat list of questions when the module loads. It joins the question bank, questions
 * generated from the `care` table, a single question written out in place, and the subject
 * questions, whose groups are flattened. The generated ones depend only on the order of the
 * table's rows, so they come out the same at each start.
 */
import { type BankQuestion, questionBank, type Topic } from './questionBank'
import { subjectQuestions } from './subjectQuestions'

/** Illnesses and operations, each with the first step in caring for the patient, and the reason for this step. */
const care: [topic: Topic, condition: string, first: string, reason: string][] = [
  ['消化', '急性胰腺炎', '禁食、胃肠减压', '减少胃酸和食物对胰腺的刺激，使胰液分泌减少'],
  ['外科', '甲状腺大部切除术后', '床旁备气管切开包', '术后出血或喉头水肿可在短时间内引起窒息'],
  ['消化', '上消化道大出血', '平卧、头偏向一侧', '呕血时误吸可引起窒息'],
  ['外科', '开放性气胸', '用厚敷料封闭伤口', '使开放性气胸转为闭合性气胸，纠正纵隔扑动'],
  ['外科', '颅内压增高', '床头抬高15°～30°', '利于颅内静脉回流，减轻脑水肿'],
  ['循环', '下肢深静脉血栓形成急性期', '绝对卧床、患肢制动', '活动和按摩可使血栓脱落，引起肺栓塞'],
  ['妇产', '子痫发作', '保持呼吸道通畅', '抽搐和昏迷时最危险的是窒息和缺氧'],
  ['妇产', '脐带脱垂', '抬高臀部并吸氧', '减轻胎先露对脐带的压迫，改善胎儿缺氧'],
  ['儿科', '新生儿寒冷损伤综合征', '逐渐复温', '快速复温可引起肺出血等并发症'],
  ['儿科', '高热惊厥', '取侧卧位、松解衣领', '保持呼吸道通畅，防止分泌物和呕吐物误吸'],
  ['儿科', '麻疹合并肺炎', '隔离至出疹后10日', '合并肺炎时传染期延长'],
  ['呼吸', '急性呼吸窘迫综合征', '机械通气并用呼气末正压', '使萎陷的肺泡重新张开，改善顽固性低氧血症'],
  ['呼吸', '支气管扩张大咯血', '患侧卧位', '防止血液流向健侧肺'],
  ['外科', '大面积烧伤休克期', '迅速建立静脉通路补液', '休克由大量血浆外渗引起，补液是首要措施'],
  ['外科', '破伤风', '置于安静、避光的单间', '声、光和触动都可诱发痉挛'],
  ['综合', '糖尿病酮症酸中毒', '快速补充生理盐水', '严重失水使胰岛素难以发挥作用，先补液'],
  ['综合', '甲状腺危象', '物理降温、避免用阿司匹林', '阿司匹林可使游离甲状腺素升高'],
  ['综合', '急性白血病化疗后粒细胞缺乏', '保护性隔离', '感染是此时最主要的死亡原因'],
  ['综合', '有机磷农药经皮肤中毒', '脱去衣物、用肥皂水清洗', '阻止毒物继续吸收'],
  [
    '基础',
    '青霉素过敏性休克',
    '停药、平卧、皮下注射肾上腺素',
    '肾上腺素收缩血管、松弛支气管平滑肌，是首选药',
  ],
]

/**
 * The texts in the third column have to differ from each other. If two rows shared one, it could
 * appear twice among the options, and indexOf would give the letter of the earlier copy.
 */
const careQuestions = care.map(([topic, condition, first, reason], i): BankQuestion => {
  // Wrong options are the first steps of four other rows, wrapping at the end of the table: row 19
  // of 0 to 19 takes rows 2, 6, 10 and 15. The table needs more than 16 rows, or a step could lead
  // back to the row itself or to one already taken.
  const others = [3, 7, 11, 16].map(step => care[(i + step) % care.length]![2])
  // The right option moves along with the row number: row 0 has it at A, row 4 at E, row 7 at C.
  const options = [...others.slice(0, i % 5), first, ...others.slice(i % 5)]
  return {
    topic,
    stem: `${condition}患者的护理，首要的措施是`,
    options,
    answer: 'ABCDE'[options.indexOf(first)]!,
    analyze: `${reason}，因此首先应${first}。`,
    star: 2,
  }
})

/** All questions that users can search: those of the question bank, and more that only a few chapters contain. */
export const searchable: BankQuestion[] = [
  ...questionBank,
  ...careQuestions,
  {
    topic: '呼吸',
    stem: '患者吸空气时的动脉血气（PaO2 52mmHg、PaCO2 64mmHg、pH 7.32）符合',
    options: [
      'PaO2<PaCO2，Ⅱ型呼吸衰竭',
      'PaO2>PaCO2，Ⅰ型呼吸衰竭',
      'pH>7.45，代谢性碱中毒',
      '正常血气',
      '单纯低碳酸血症',
    ],
    answer: 'A',
    analyze: 'PaO2低于60mmHg且PaCO2高于50mmHg为Ⅱ型呼吸衰竭。',
    point: 'Ⅰ型呼吸衰竭只有缺氧，Ⅱ型伴二氧化碳潴留。',
    star: 3,
    more: { file_type: 1, analyze_file: '/files/drawn/teacher/%E2%85%A1%E5%9E%8B.svg' },
  },
  ...[...subjectQuestions.values()].flat(),
]
