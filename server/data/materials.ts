export const categories = [
  { id: 0, name: '全部' },
  { id: 1, name: '高频考点' },
  { id: 2, name: '易错辨析' },
]

const titles = [
  '心力衰竭病人的体位与吸氧：为什么是端坐位、双腿下垂',
  '静脉输液速度怎么算',
  '青霉素过敏性休克的抢救顺序',
  '压疮的分期与护理要点',
  '胰岛素注射部位的轮换',
  '小儿腹泻的补液原则：先快后慢、先浓后淡、见尿补钾、见惊补钙',
  '胸腔闭式引流瓶破了怎么办',
  '三查八对到底对什么',
  '产后出血的四大原因',
  '洋地黄中毒最早的表现',
  '无菌包的有效期',
  '格拉斯哥昏迷评分速记',
  '甲亢与甲减的对照表',
]

const badges = [
  { badge_type: 2, share_status: 0 },
  { badge_type: 1, share_status: 0 },
  { badge_type: 0, share_status: 1 },
  { badge_type: 0, share_status: 0 },
]

const labels = ['必背', '', '易混淆']

/** Exam-point articles: 25 of the first category, 10 of the second. */
export const materials = Array.from({ length: 35 }, (_, i) => ({
  id: 801 + i,
  category: i < 25 ? 1 : 2,
  title: titles[i % titles.length]! + ['', '（二）', '（三）'][Math.floor(i / titles.length)]!,
  label: labels[i % labels.length]!,
  ...badges[i % badges.length]!,
  read_num: 12_860 - 317 * i,
}))
