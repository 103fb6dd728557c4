import { computed, reactive, ref } from 'vue'
import { onLoad, usePage } from '@/runtime/page'
import { type ChapterListInfo, type ChapterNode, isParent, loadChapters, loadSubChapters } from './chapters'

/** The chapters of a course in two levels; the lower one is loaded when its parent is first opened. */
export function useChapterTree() {
  const page = usePage()
  const { id } = page.query
  const lists = ref<ChapterNode[]>([])
  const info = ref<ChapterListInfo>()
  const isLoading = ref(true)
  const children = reactive(new Map<number, ChapterNode[]>())
  const open = reactive(new Set<number>())
  const loading = new Map<number, Promise<void>>()

  /** The chapter on the summary card. */
  const items = computed(
    () => lists.value.find(chapter => chapter.id === info.value?.chapter_id) ?? lists.value[0],
  )

  onLoad(async () => {
    const loaded = await loadChapters(page, id)
    isLoading.value = false
    if (!loaded) return
    lists.value = loaded.lists
    info.value = loaded.info
    page.setTitle(loaded.info.title)
  })

  async function load(parent: ChapterNode) {
    const loaded = await loadSubChapters(id, parent.id)
    if (loaded) children.set(parent.id, loaded.lists)
    loading.delete(parent.id)
  }

  async function childrenOf(parent: ChapterNode) {
    if (!children.has(parent.id)) {
      if (!loading.has(parent.id)) loading.set(parent.id, load(parent))
      await loading.get(parent.id)
    }
    return children.get(parent.id)
  }

  /** Opens or closes a parent. */
  async function toggle(parent: ChapterNode) {
    if (loading.has(parent.id) || open.delete(parent.id)) return
    if (await childrenOf(parent)) open.add(parent.id)
  }

  /** The question set that a chapter stands for: of a parent the first one; nothing: it has none. */
  async function firstSet(chapter_id: number): Promise<number | undefined> {
    const chapter = lists.value.find(({ id }) => id === chapter_id)
    return chapter && isParent(chapter) ? (await childrenOf(chapter))?.[0]?.id : chapter_id
  }

  /** A chapter of either level, once it is loaded. */
  const find = (chapter_id?: number) =>
    [...lists.value, ...[...children.values()].flat()].find(({ id }) => id === chapter_id)

  return reactive({ id, lists, info, isLoading, items, children, open, toggle, firstSet, find })
}

export type ChapterTree = ReturnType<typeof useChapterTree>
