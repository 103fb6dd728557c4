import { onBeforeUnmount } from 'vue'
import { usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import type { Lesson, LessonGroup } from './lessons'

/** What the timetable's parts tell its page. */
interface LiveEvents {
  /** A lesson was tapped. */
  look: [lesson: Lesson, group: LessonGroup]
  /** The reminder of the group with this id was switched. */
  tixing: [id: number]
  /** Somebody who doesn't follow yet wants a reminder. */
  guanzhushow: []
}

const listeners = new Map<keyof LiveEvents, Set<(...values: any[]) => void>>()

export function $emit<Name extends keyof LiveEvents>(name: Name, ...values: LiveEvents[Name]) {
  for (const listener of [...(listeners.get(name) ?? [])]) listener(...values)
}

/** Hears of an event while the calling component's page is on screen. */
export function onLive<Name extends keyof LiveEvents>(
  name: Name,
  act: (...values: LiveEvents[Name]) => void,
) {
  const page = usePage()
  const listener = (...values: LiveEvents[Name]) => page === topPage() && act(...values)
  const known = listeners.get(name) ?? new Set()
  listeners.set(name, known.add(listener))
  onBeforeUnmount(() => known.delete(listener))
}
