/**
 * The address of the campaign's web page, for adverts and other links in the app. The app recognises a web address by
 * the text "https" in it. The address of a local server has only "http", so the field `from` adds "https".
 */
export const campaignLink = (request: Request) => new URL('/act/camp?from=https', request.url).href

/** The thirty lessons of the campaign, one a day. */
export const campaignPlan: [week: string, lessons: string[]][] = [
  [
    '第一周 基础护理',
    [
      '开班第一讲：三十天怎么安排',
      '给药与输液',
      '生命体征',
      '无菌技术与隔离',
      '饮食与排泄护理',
      '卧位与压力性损伤',
      '急救与临终关怀',
    ],
  ],
  [
    '第二周 内外科',
    [
      '循环与呼吸',
      '消化与泌尿',
      '血液与内分泌',
      '神经系统',
      '外科休克与创伤',
      '手术前后的护理',
      '骨科与肿瘤',
    ],
  ],
  [
    '第三周 妇产科与儿科',
    [
      '妊娠期护理',
      '分娩与产后出血',
      '妇科常见病',
      '新生儿护理',
      '小儿腹泻与营养',
      '小儿肺炎与心脏病',
      '出疹性传染病',
    ],
  ],
  [
    '第四周 查漏补缺',
    [
      '精神障碍护理',
      '中医护理基础',
      '法规与伦理',
      '人际沟通',
      '病例题怎么读',
      '易错考点对比',
      '近五年真题精讲',
    ],
  ],
  ['最后两天', ['全真模考讲评', '考场上的时间']],
]
