import { regulars, sampleUser } from '../users'
import { dayText } from './dates'
import { noteBoard, written } from './noteBoards'
import { lessonOf } from './videoCourses'

/** A note of exactly fifty characters, the most that the page shows without folding the note. */
const fifty =
  '夜班回来又听了一遍，先看讲义再听老师讲，听完马上做题，错的地方回到视频里再看，两天就把这一讲弄懂了。'

/** Notes that fit any lesson. */
const general = [
  fifty,
  '1.5倍速刚刚好，记得先看讲义。',
  '这一讲我分三次听完，每次十分钟就停下来画图，画完对照讲义改一遍再去做题，正确率比以前高了不少，推荐试试。',
  '最后几分钟的总结一定要听，考点都在里面。',
  '第二遍才发现漏了好多细节，建议边听边画图。',
  '老师声音好听，下夜班听也没睡着。',
  '把老师问的问题暂停下来自己先答，印象深很多。',
  '听完和同事讲了一遍，讲得出来才算会。',
  '和我们科带教老师说的一样，临床上真的这么做。',
  '以前靠死记，现在知道为什么了。',
  '上班路上听，到科室正好听完一节。',
  '笔记记了满满一页，考前就看它了。',
  '先做了一遍题再来听，知道自己哪里不会，听得更认真。',
]

/** Notes that fit only some lessons. The key is a word in the names of these lessons. */
const special: Record<string, string[]> = {
  心力衰竭: [
    '左心衰看肺，右心衰看体循环，这句话记住就不丢分。',
    '端坐位、双腿下垂，是为了减少回心血量，终于懂了。',
  ],
  低流量: ['低流量1～2升每分钟，不能自己调大，明天就去和家属讲。'],
  哮喘: ['呼气性呼吸困难加哮鸣音，看到这两个词就想到哮喘。'],
  无菌: [
    '无菌持物钳只夹无菌物品，不能拿去换药，我第一次操作考核就扣在这里。',
    '打开的无菌包24小时，铺好的盘4小时，记牢了。',
  ],
  输液: ['滴速的公式老师带着算了三道，终于不怕计算题了。'],
  青霉素: ['皮试前先问三史，抢救盒放在手边，科里每天都这么做。'],
  心肺复苏: ['跟着节拍按，一分钟100到120次，比想象的累。'],
  烧伤: ['三三三、五六七，跟着老师念两遍就会算了。'],
  休克: ['先补液再用药，顺序一下子清楚了。'],
  电解质: ['高钾和低钾的心电图放在一起看，再也不会反了。'],
  胸腔闭式引流: ['水封瓶低于胸腔60厘米以上，今天上班就去量了一下。'],
  肝硬化: ['腹水的病人限钠限水，每天量腹围，老师说的和查房时一样。'],
  黄疸: ['出现得早、退得晚、颜色深，就要想到病理性黄疸。'],
}

/** The notes on lessons that have a video. At first, a lesson has at most one note by each user in `regulars`. */
export const lessonNotes = noteBoard(id => {
  const lesson = lessonOf(id)
  if (!lesson || lesson.place === 'none') return []
  const known = Object.keys(special).find(word => lesson.name.includes(word))
  const turn = id % general.length
  const texts = [...(known ? special[known]! : []), ...general.slice(turn), ...general.slice(0, turn)]
  return regulars.slice(0, texts.length).map((author, i) => ({
    ...written(author, texts[i]!),
    object_id: id,
    create_time: dayText(new Date(), -1 - i - (id % 23)),
    likes: (i * 3) % 7,
    likedBy: new Set(),
    replies: i % 5 === 1 ? [written(sampleUser, '谢谢分享！')] : [],
  }))
})
