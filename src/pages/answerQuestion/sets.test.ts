/*
 * Walks through the pages around question sets: the three-tab list, the basket, the set's details
 * and the PDF download. `openList` opens the list with default replies that a test can override,
 * and adds helpers for the second row and for going back. The PDF libraries are replaced, so that
 * a drawn page leaves only its text in `drawn`, which the tests share. Changes are checked twice
 * over: by the fields sent to the server and by what is on screen afterwards.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage, type PageOptions } from '../../../tests/openPage'

// Loads the pages' code before the tests, because on a busy machine this may take longer than a test may last.
beforeAll(() => Promise.all([import('./index.vue'), import('./groupDetails.vue')]), 60_000)

/** The text of each printed page. It begins with "▣" if the page has a QR code that leads back to the set. */
const drawn: string[] = []
// Vitest moves this call above the imports. That does no harm to `drawn`, because it is read only
// when a page is drawn.
vi.mock('html2canvas-pro', () => ({
  default: async (sheet: Element) =>
    drawn.push((sheet.querySelector('img[src^="data:"]') ? '▣' : '') + sheet.textContent),
}))
// Accepts pages and images without keeping them. The tests look at the file's name and at `drawn`,
// not at the PDF's content.
vi.mock('jspdf', () => ({
  jsPDF: class {
    addPage() {}
    addImage() {}
    output = () => new Blob()
  },
}))

// Hands over an empty blob at once, so that code waiting for the callback can go on.
HTMLCanvasElement.prototype.toBlob = take => take(new Blob())

/**
 * `id` and `exam_id` differ on purpose: question 2 has 2 and 12. So a request shows which of them
 * was sent.
 */
const asked = (id: number) => ({ id, exam_id: 10 + id, name: `题干${id}`, names: [`题库${id}`] })
const composed = () => [
  { id: 31, name: '睡前五题', exam_num: 5 },
  { id: 32, name: '考前一遍', exam_num: 120 },
]

/**
 * The tabs are 0 for the user's own questions, 1 for the common ones and 2 for the sets. In tab 0
 * the second row is question 1, because the list begins with 2.
 */
async function openList(answers: PageOptions['answers'] = {}, tab = 0) {
  const page = await openPage(`/pages/answerQuestion/index?type=${tab}`, {
    answers: {
      'doubt/mine': { lists: [asked(2), asked(1)], total: 2 },
      'doubt/index': { lists: [asked(4), asked(5)], total: 7 },
      'doubt/compose': { lists: composed() },
      ...answers,
    },
  })
  return {
    ...page,
    fields: (path: string) => page.sent(path).map(({ fields }) => fields),
    async goBack() {
      back()
      await page.settle()
    },
    /** Taps the last button with this text, which belongs to the second row. */
    tapLast: async (words: string) => {
      const buttons = [...page.root.querySelectorAll<HTMLElement>('section:last-of-type button')]
      buttons
        .filter(button => button.textContent === words)
        .at(-1)!
        .click()
      await page.settle()
    },
  }
}

// The number before the title matches the id. In tab 1, question 5 is the second row of 7 in
// total, so counting from the top would give 2, and counting down from the total would give 6.
test.each([
  [0, '1. 题干1', 'doubt/mine_info', 1],
  [1, '5. 题干5', 'doubt/info', 5],
])(
  'a question of tab %i opens with its answer, its sets and who asked about it',
  async (tab, row, path, id) => {
    const info = {
      id: 70,
      type: 1,
      answer: 'B',
      done_answer: 'A',
      names: ['护师'],
      alias: ['护师-第一章'],
      person_num: 3,
      compose_num: 2,
      error: 1,
      optselect: 0,
      file_type: 1,
      analyze_file: '/a.png',
    }
    const option = ['A', 'B'].map(name => ({ name, value: name, text: `选项${name}` }))
    const { tap, text, toast, find, root, fields, opened, goBack } = await openList(
      {
        [path]: {
          info: { ...info, name: '题干', option },
          dl: { question: '为什么？' },
          doubt: { explain: '先止血' },
          ops: { rate_num: 62, error_op: 'C', rates: [{ name: 'B', rate: 30 }] },
        },
        'doubt/exam_person': { lists: [{ nickname: '小周', avatar: '/zhou.png', create_time: '昨天' }] },
        'doubt/exam_compose': { lists: composed() },
        'doubt/wait_action': { status: 0 },
      },
      tab,
    )
    expect(text()).toContain(`${row}题库${id}`)
    await tap(row)
    expect(fields(path)).toEqual([{ id: `${id}` }])
    expect(root.querySelector('.options .right')?.textContent).toContain('选项B')
    expect(root.querySelector('.options .wrong')?.textContent).toContain('选项A')
    // This button unfolds the list of linked question banks, and a second tap folds it again. The
    // alias is therefore looked for in between and must be gone later.
    await tap('共1个题库关联')
    for (const words of [
      '您选择：A',
      '正确率：62%',
      '易错选项：C',
      'B：30%',
      '为什么？先止血',
      '图片解析',
      '护师-第一章',
    ])
      expect(text()).toContain(words)
    await tap('共1个题库关联')
    expect(text()).not.toContain('护师-第一章')
    // The reply's `status: 0` leads to the message that the question is waiting already. The id
    // sent is 70, from the details, not the one from the list.
    await tap('添加组题')
    expect(fields('doubt/wait_action')).toEqual([{ exam_id: 70 }])
    expect(toast()).toBe('已在待组题')

    // Only the details opened from tab 1 are asked for the people who applied for an explanation.
    if (tab) {
      await tap('答疑申请人数：3')
      expect(fields('doubt/exam_person')).toMatchObject([{ exam_id: '70' }])
      expect(text()).toContain('小周昨天')
      expect(find('img[src="/zhou.png"]')).toBeDefined()
      await goBack()
    }
    await tap('已添加到的组题库：2')
    expect(fields('doubt/exam_compose')).toMatchObject([{ exam_id: '70' }])
    await tap('考前一遍')
    expect(opened()).toBe('/pages/answerQuestion/groupDetails?id=32')
    await goBack()
    expect(fields('doubt/exam_compose'), 'questions may be removed there').toHaveLength(2)
  },
)

test('the questions in the basket can be moved into a chosen set or a new one', async () => {
  // The first tap is refused and the second accepted. Both send question 11, but the basket counts
  // just one.
  const replies = [{ code: 0, msg: '请稍后再试' }, { status: 1 }]
  let waiting = [asked(1), asked(2)]
  const { tap, type, tapLast, text, find, fields, top } = await openList({
    'doubt/wait_action': () => replies.shift(),
    'doubt/wait': () => ({ lists: waiting }),
    'doubt/wait_compose': () => {
      // Empties the basket on the server, so the questions disappear from the page only if it
      // loads the list again or clears it.
      waiting = []
    },
  })
  await tapLast('添加')
  await tapLast('添加')
  expect(fields('doubt/wait_action'), 'refused at first').toEqual([{ exam_id: 11 }, { exam_id: 11 }])
  expect(find('.basket')!.textContent).toMatch(/^1/)

  await tap('.basket')
  // The list page stays in the document under the basket page, so the selector has to name the
  // last frame.
  await type('.frame:last-of-type [type=search]', '题干')
  await tapLast('搜索')
  expect(fields('doubt/wait').at(-1)).toMatchObject({ keyword: '题干' })
  await tap('批量删除')
  expect(text()).toContain('共 2 道 / 已选 0 道')
  await tap('退出操作')
  // The last row is question 2. It is deleted by its `id` 2, not by its `exam_id` 12.
  await tapLast('删除')
  await tap('确定')
  expect(fields('doubt/wait_del')).toEqual([{ ids: [2] }])
  await tap('一键组题')
  await tapLast('添加至组题库')
  expect(fields('doubt/wait_compose')).toEqual([{ id: 32, name: '' }])
  expect(text()).not.toContain('题干')
  expect(top().presses, 'the sets are closed').toBe(0)

  await tap('一键组题')
  await tap('新建组题库')
  await type('[placeholder=组题库名称]', '内科')
  // Cancelling sends nothing and leads back to the choice of sets. The typed name survives, so 确定
  // can send 内科 below without typing it again.
  await tapLast('取消')
  expect(fields('doubt/wait_compose')).toHaveLength(1)
  expect(top().presses, 'the sets are back').toBe(1)
  await tap('新建组题库')
  await tap('确定')
  expect(fields('doubt/wait_compose').at(-1)).toEqual({ id: '', name: '内科' })
  await tap('一键组题')
  await tap('.frame:last-of-type .sheet footer button')
  expect(top().presses, 'nothing else is asked').toBe(0)
})

test('renaming, deleting and opening affect the set whose row was tapped; "取消" changes nothing', async () => {
  const { tap, type, tapLast, text, find, fields, goBack, opened, top } = await openList(
    {
      'doubt/compose_edit': {},
      'doubt/compose_del': {},
      'doubt/compose_info': { type: 1, info: { ...composed()[0], exam_num: 4 }, lists: [] },
    },
    2,
  )
  await tapLast('编辑')
  await type('[placeholder=填写组题库名称]', '内科')
  await tap('取消')
  expect(fields('doubt/compose_edit')).toEqual([])
  await tapLast('编辑')
  // Here a cancelled name is dropped, unlike in the dialog for a new set.
  expect(find('[placeholder=填写组题库名称]')).toHaveProperty('value', '')
  await type('[placeholder=填写组题库名称]', '内科')
  await tap('确定')
  expect(fields('doubt/compose_edit')).toEqual([{ name: '内科', id: 32 }])
  // The server's list still has the old name, so the new one must come from the page itself.
  expect(find('内科')).toBeDefined()

  await tapLast('删除')
  await tap('取消')
  expect(fields('doubt/compose_del')).toEqual([])
  await tapLast('删除')
  await tap('确定')
  expect(fields('doubt/compose_del')).toMatchObject([{ id: 32 }])
  expect(find('内科')).toBeUndefined()

  await tap('睡前五题')
  expect(fields('doubt/compose_info')).toMatchObject([{ id: '31' }])
  await goBack()
  expect(fields('doubt/compose_info').at(-1)).toMatchObject({ id: '31' })
  // The list said 5 questions and the set's own data says 4. On return, the row must show the
  // newer number.
  expect(text(), 'one was removed there').toContain('包含题数：4')
  await tap('睡前五题')
  await tap('在线测验')
  await tap('取消')
  expect(top().presses, 'the choice is closed').toBe(0)
  for (const [mode, page] of [
    ['练习模式', 'practiceDetails'],
    ['考试模式', 'examDetail'],
  ] as const) {
    await tap('在线测验')
    await tap(mode)
    expect(opened()).toBe(`/pages/answerQuestion/${page}?course_id=31`)
    await goBack()
    // The choice of mode must not be open any more when the user comes back from the practice or
    // exam.
    expect(top().presses, 'it is closed on return').toBe(0)
  }
})

test('"组题" makes a set from the list on screen, with the number and order that the user chose', async () => {
  const { tap, type, text, find, fields } = await openList({ 'doubt/compose_action': {} })
  await type('[type=search]', '题干')
  await tap('搜索')
  await tap('答疑题库')
  // The two lists have separate searches: 题干 was searched in the first one, so the second is asked
  // with an empty keyword.
  expect(fields('doubt/index'), 'without the search of the other list').toMatchObject([{ keyword: '' }])
  expect(text()).toContain('我的答疑(2题)答疑题库(7题)')
  await tap('组题')
  await type('[placeholder=填写组题库名称]', '内科')
  await type('[inputmode=numeric]', '20')
  await tap('随机顺序')
  await tap('取消')
  expect(fields('doubt/compose_action')).toEqual([])
  // Cancelling has kept the name, number and order, so they are sent now without being entered
  // again. Only a set that was really made empties the form.
  await tap('组题')
  await tap('确定')
  expect(fields('doubt/compose_action')).toEqual([{ type: 2, name: '内科', max_num: '20', sort: 2 }])
  expect(find('[inputmode=numeric]'), 'the next one begins empty').toHaveProperty('value', '')
})

test.each<[string, string, string?]>([
  ['index?type=1', 'doubt/index'],
  ['index?type=2', 'doubt/compose'],
  ['stayDetails', 'doubt/wait'],
  ['groupDetails?id=7', 'doubt/compose_info'],
  ['alreadyList?id=7', 'doubt/exam_compose'],
  ['applyDetails?id=7', 'doubt/exam_person'],
  ['stayDetails', 'doubt/compose', '一键组题'],
])('on %s, the list of %s goes on with its second page', async (url, path, button) => {
  const info = { id: 7, name: '睡前', exam_num: 11 }
  // The first reply has ten rows, the second has one, and later ones are empty. The test never
  // scrolls, so the page must ask for the second part by itself.
  const pages = [10, 1]
  const { sent, tap } = await openPage(`/pages/answerQuestion/${url}`, {
    answers: {
      // One reply serves all the paths: `info` and `type` are there for the set's details, while
      // the rows are made anew for each request.
      [path]: () => ({
        type: 1,
        info,
        lists: Array.from({ length: pages.shift() ?? 0 }, (_, id) => ({ id, name: '题干' })),
      }),
    },
  })
  if (button) await tap(button)
  await vi.waitFor(() => expect(sent(path).map(({ fields }) => fields.page)).toEqual(['1', '2']))
})

test('on an iPhone, a set’s answers are saved as PDFs in parts, each by its own button', async () => {
  const saveFile = vi.fn(async () => true)
  window.phoneHost = { system: 'ios', saveFile }
  // Every element claims a height of 600, because the test's document has no real layout to
  // measure.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(600)
  const lists = Array.from({ length: 16 }, (_, i) => ({
    answer: `答案${i + 1}`,
    analyze: '先止血',
    explain: `答疑${i + 1}`,
  }))
  const { tap, sent } = await openPage('/pages/answerQuestion/groupDetails?id=31', {
    answers: {
      'doubt/compose_info': { type: 1, info: { id: 31, name: '睡前', exam_num: 16 }, lists: [] },
      'index/doubt_explain': { info: { name: '睡前', exam_num: 16 }, lists },
    },
  })
  await tap('下载题库')
  await tap('下载答案、解析、答疑')
  await tap('确定')
  // The button appears only after the answers have loaded, so the tap is repeated until it
  // succeeds. Part 1 isn't tapped, and `drawn` below has no page of it, so a part is drawn only on
  // demand.
  await vi.waitFor(() => tap('下载第2部分解析'))
  await vi.waitFor(() => expect(saveFile).toHaveBeenCalledWith('睡前-2-2.pdf', expect.anything()))
  expect(sent('index/doubt_explain')[0]!.fields).toEqual({ id: '31' })
  // Part 2 contains only the 16th answer. It doesn't fit on one page with the header, so two pages are drawn.
  expect(drawn).toEqual([
    '▣睡前共16道答案、解析、答疑',
    expect.stringMatching(/^16.正确答案：答案16先止血.*答疑16$/),
  ])
  // The tests share one `window`, so the iPhone must not remain for the next one.
  delete window.phoneHost
})

test('on Android, a set’s questions are saved as one PDF without a tap', async () => {
  const saveFile = vi.fn(async () => true)
  window.phoneHost = { system: 'android', saveFile }
  // `drawn` still contains the pages of the test before. They would spoil the comparison below,
  // which expects exactly one page.
  drawn.length = 0
  const { loading } = await openPage('/pages/answerQuestion/downLoadPdf?id=31&title=睡前&isAnswer=false', {
    answers: {
      'index/doubt': {
        info: { name: '睡前', exam_num: 1 },
        lists: [{ name: '题干', option: [{ name: 'A', text: '吸氧' }] }],
      },
    },
  })
  // Nothing is tapped here: opening the page is enough to draw and save the file. The single part
  // gets the number 1 in its name.
  await vi.waitFor(() => expect(saveFile).toHaveBeenCalledWith('睡前-1.pdf', expect.anything()))
  expect(drawn).toEqual(['睡前共1道题1.题干A 吸氧'])
  expect(loading()).toBeUndefined()
  delete window.phoneHost
})
