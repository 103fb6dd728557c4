import { computed, reactive, ref } from 'vue'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { type ChapterListInfo, type ChapterNode, isParent, loadChapters, loadSubChapters } from './chapters'

/** Loads the chapters of a course on two levels. Those inside a parent are loaded when the user first opens it. */
export function useChapterTree() {
  const page = usePage()
  const { id } = page.query
  const chapters = ref<ChapterNode[]>([])
  const info = ref<ChapterListInfo>()
  const children = reactive(new Map<number, ChapterNode[]>())
  const open = reactive(new Set<number>())
  const loading = new Map<number, Promise<void>>()
  let taps = 0

  /** The chapter whose progress is shown at the top of the page. */
  const current = computed(
    () => chapters.value.find(chapter => chapter.id === info.value?.chapter_id) ?? chapters.value[0],
  )

  const load = useReload(
    async request => {
      // The chapters inside a parent are loaded here only if the user has opened this parent before.
      const [loaded, ...below] = await Promise.all([
        loadChapters(page, id, request),
        ...[...children.keys()].map(
          async parent => [parent, (await loadSubChapters(id, parent, request))?.lists] as const,
        ),
      ])
      return loaded && { ...loaded, below }
    },
    loaded => {
      chapters.value = loaded.lists
      for (const [parent, sets] of loaded.below) if (sets) children.set(parent, sets)
      info.value = loaded.info
      page.setTitle(loaded.info.title)
    },
    { once: true },
  )

  async function loadChildren(parent: ChapterNode) {
    const loaded = await loadSubChapters(id, parent.id)
    if (loaded) children.set(parent.id, loaded.lists)
    loading.delete(parent.id)
  }

  async function childrenOf(parent: ChapterNode) {
    if (!children.has(parent.id)) {
      if (!loading.has(parent.id)) loading.set(parent.id, loadChildren(parent))
      await loading.get(parent.id)
    }
    return children.get(parent.id)
  }

  /** Unfolds or folds a parent chapter. */
  async function toggle(parent: ChapterNode) {
    if (loading.has(parent.id) || open.delete(parent.id)) return
    if (await childrenOf(parent)) open.add(parent.id)
  }

  /**
   * To be called at each tap of the user. If an earlier tap still waits for chapters from the server, it then no longer
   * opens a question set, as the user now wants something else.
   */
  function touch() {
    taps++
  }

  /**
   * Returns the id of the question set to open: the chapter itself or, for a parent chapter, its first set. Undefined
   * if the parent has no set, or if the user has tapped something else meanwhile.
   */
  async function firstSet(chapter_id: number): Promise<number | undefined> {
    const mine = taps
    const chapter = chapters.value.find(({ id }) => id === chapter_id)
    if (!chapter || !isParent(chapter)) return chapter_id
    const sets = await childrenOf(chapter)
    if (mine !== taps) return undefined
    if (sets && !sets.length) msg('暂无章节')
    return sets?.[0]?.id
  }

  /** Finds a top chapter, or a chapter inside one, by its id. Undefined if the chapter isn't loaded yet. */
  const find = (chapter_id: number | '') =>
    [...chapters.value, ...[...children.values()].flat()].find(({ id }) => id === chapter_id)

  /** Finds the top chapter that has this id or contains the chapter with this id. Undefined if it isn't loaded yet. */
  const topOf = (chapter_id?: number | '') =>
    chapters.value.find(({ id }) => id === chapter_id || children.get(id)?.some(one => one.id === chapter_id))

  return reactive({ id, chapters, info, load, current, children, open, toggle, touch, firstSet, find, topOf })
}

export type ChapterTree = ReturnType<typeof useChapterTree>
