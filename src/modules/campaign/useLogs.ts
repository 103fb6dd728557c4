import { ref } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $http, $quiet, type Http, recordOf, type ServerAnswer } from '@/request/api'

interface LogPage<Row> {
  lists?: Row[]
  /** Whether another page follows. Some endpoints send the number of pages as `total_page` instead. */
  more?: number
  total_page?: number
}

type AskLog<Row> = (page: number, request: Http) => Promise<ServerAnswer<LogPage<Row>>>

/** A log of what users have got lately, the newest entry on top. */
export function useLog<Row>(ask: AskLog<Row>) {
  const list = usePagedList<Row>(
    async (page, request) => {
      const answer = recordOf(await ask(page, request))
      if (!answer) return undefined
      const { lists, more, total_page } = answer
      return { items: lists ?? [], last: total_page === undefined ? !more : page >= total_page }
    },
    { aside: true },
  )
  return {
    ...list,
    /**
     * Call this when the user reaches the end of the log. If the last page was empty although the server had announced
     * more rows, that page is requested again.
     */
    async lookFurther() {
      if (list.follows.value && list.state.value === 'end') await list.lookFurther($quiet)
    },
  }
}

/** Returns a listener for a box's `scroll` event. It calls `arrived` each time the user reaches the end of the box. */
export function whenAtEnd(arrived: () => void) {
  let isThere = false
  return ({ currentTarget }: Event) => {
    const { scrollHeight, clientHeight, scrollTop } = currentTarget as HTMLElement
    const wasThere = isThere
    isThere = scrollHeight - clientHeight - scrollTop < 30
    if (isThere && !wasThere) arrived()
  }
}

interface Logs<Row, Own> {
  everyone: AskLog<Row>
  /** Loads the user's own log. Only its first page is shown. */
  own: (request: Http) => Promise<ServerAnswer<LogPage<Own>>>
  /** Whether everybody's log loads again each time the user switches to it. The user's own log always does. */
  reloads?: boolean
  /** Resolves when no prize draw is running. The logs wait for this, so that they don't give away the result. */
  waitFor?: () => Promise<unknown>
}

export type LogsState<Row, Own> = ReturnType<typeof useLogs<Row, Own>>

/** Two logs: what everybody has got lately, and what the user has got. */
export function useLogs<Row, Own>({
  everyone: ask,
  own: askOwn,
  reloads = false,
  waitFor = async () => {},
}: Logs<Row, Own>) {
  async function askWhenIdle<T>(ask: () => Promise<T>) {
    await waitFor()
    const answer = await ask()
    // Another draw may have begun before the answer came, and the answer may already contain its result.
    await waitFor()
    return answer
  }

  const everyone = useLog<Row>((page, request) => askWhenIdle(() => ask(page, request)))
  const own = usePagedList<Own>(async (_, request) => {
    const answer = recordOf(await askWhenIdle(() => askOwn(request)))
    return answer && { items: answer.lists ?? [], last: true }
  })
  /** The log on screen. 0: everybody's; 1: the user's own */
  const current = ref(0)

  const load = (request = $http) => (current.value ? own : everyone).reset({ keep: true, request })

  /** Loads the log on screen again, in the background. */
  const renew = () => load($quiet)

  /** Call this when the user may have got something. If their own log is on screen, it loads again. */
  function renewOwn() {
    if (current.value) renew()
  }

  function choose(log: number) {
    if (log === current.value) return
    current.value = log
    if (log || reloads) load()
  }

  return { everyone, own, current, renew, renewOwn, choose }
}
