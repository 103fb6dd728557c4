import { picture } from '../pictures'

export const goods = [
  {
    id: 501,
    title: '护士资格考试 考点掌中宝（随身版）',
    subtitle: '口袋大小，随时翻看',
    cover_img: picture('goods', '考点\n掌中宝'),
    price: '29.90',
    original_price: '49.90',
    label: ['包邮'],
    specs: [{ id: 5011, name: '2027版' }],
  },
  {
    id: 502,
    title: '护理三基训练 三色速记卡片（120张）',
    subtitle: '一张一个考点',
    cover_img: picture('goods', '三色\n速记卡'),
    price: '36.00',
    original_price: '58.00',
    label: [],
    specs: [{ id: 5021, name: '120张' }],
  },
]
