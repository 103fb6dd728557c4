/**
 * Holds the subjects, classes, years and tuitions to choose from for an agreement. Agreements
 * store only the values, and the labels are looked up here.
 */
interface Choice {
  label: string
  value: number
}

/**
 * A class's value comes from its position: the second class of subject 11 is 1102. Add new classes
 * at the end, or stored values will point to other classes. From the 101st class on, values would
 * run into those of the next subject.
 */
const subject = (value: number, label: string, classes: string[]) => ({
  label,
  value,
  children: classes.map((label, i): Choice => ({ label, value: 100 * value + i + 1 })),
})

/** The subjects that an agreement can be about, each with its classes. */
export const contractSubjects = [
  subject(11, '护士执业资格', [
    '全程畅学班',
    '冲刺押题班(含<i>考前</i>模考)',
    '2027护士执业资格考试全程无忧协议班（面授+直播+题库+考前集训，未通过次年免费重读）',
    '基础精讲班',
    '实践能力专项班',
    '专业实务专项班',
    '晚间直播小班',
    '周末面授班',
    '寒假集训营',
    '考前30天密训营',
    '一对一督学班',
    '二战重读班',
  ]),
  subject(12, '初级护师', ['全程畅学班', '考点精讲班', '考前冲刺班', '题库刷题班']),
  subject(13, '主管护师（中级卫生专业技术资格·护理学及相关专业）', [
    '全程畅学班',
    '四科联报班',
    '单科补考班',
  ]),
  subject(21, '执业药师', ['两年通关班']),
]

export const contractYears = [1, 2, 3, 4]

export const contractTuitions = [1980, 2980, 3980, 5980, 9800, 12_800]
