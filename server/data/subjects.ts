/**
 * The exam subjects, by group. `done_num`: how many questions on the subject the sample user has already done when the
 * server starts.
 */
export const subjectGroups = [
  {
    id: 1,
    title: '护理',
    items: [
      { id: 11, title: '护士资格', done_num: 1286, correct_rate: 78 },
      { id: 12, title: '初级护师', done_num: 0, correct_rate: 0 },
      { id: 13, title: '主管护师', done_num: 42, correct_rate: 61 },
    ],
  },
  {
    id: 2,
    title: '临床',
    items: [
      { id: 21, title: '临床执业医师', done_num: 0, correct_rate: 0 },
      { id: 22, title: '临床助理医师', done_num: 0, correct_rate: 0 },
    ],
  },
  {
    id: 3,
    title: '药学',
    items: [
      { id: 31, title: '初级药师', done_num: 0, correct_rate: 0 },
      { id: 32, title: '执业西药师', done_num: 0, correct_rate: 0 },
    ],
  },
]

export const subjectOf = (id: number) =>
  subjectGroups.flatMap(({ items }) => items).find(item => item.id === id)
