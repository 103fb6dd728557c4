import { computed, reactive, ref } from 'vue'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { type ChapterListInfo, type ChapterNode, isParent, loadChapters, loadSubChapters } from './chapters'

/** The chapters of a course in two levels; the lower one is loaded when its parent is first opened. */
export function useChapterTree() {
  const page = usePage()
  const { id } = page.query
  const chapters = ref<ChapterNode[]>([])
  const info = ref<ChapterListInfo>()
  const children = reactive(new Map<number, ChapterNode[]>())
  const open = reactive(new Set<number>())
  const loading = new Map<number, Promise<void>>()
  let taps = 0

  /** The chapter on the summary card. */
  const current = computed(
    () => chapters.value.find(chapter => chapter.id === info.value?.chapter_id) ?? chapters.value[0],
  )

  const load = useReload(
    async request => {
      // On the lower level, only the chapters that were loaded before are loaded again.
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

  /** Called at each tap of the user: an earlier tap that still waits for its chapters then opens nothing any more. */
  function touch() {
    taps++
  }

  /** The chapter itself if it is a question set, else its first set. Undefined if it has none, or after another tap. */
  async function firstSet(chapter_id: number): Promise<number | undefined> {
    const mine = taps
    const chapter = chapters.value.find(({ id }) => id === chapter_id)
    if (!chapter || !isParent(chapter)) return chapter_id
    const sets = await childrenOf(chapter)
    if (mine !== taps) return undefined
    if (sets && !sets.length) msg('暂无章节')
    return sets?.[0]?.id
  }

  /** A chapter of either level, once it is loaded. */
  const find = (chapter_id: number | '') =>
    [...chapters.value, ...[...children.values()].flat()].find(({ id }) => id === chapter_id)

  /** The top chapter that has this id or contains the chapter with this id, once both are loaded. */
  const topOf = (chapter_id?: number | '') =>
    chapters.value.find(({ id }) => id === chapter_id || children.get(id)?.some(one => one.id === chapter_id))

  return reactive({ id, chapters, info, load, current, children, open, toggle, touch, firstSet, find, topOf })
}

export type ChapterTree = ReturnType<typeof useChapterTree>
