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

/** A list of the prizes or payouts that users have got in a campaign, the newest on top. */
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
     * Call this when the user has scrolled to the end of the list. If its last page was empty although the server had
     * announced more rows, that page is requested again.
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
  /** Loads the log of what this user has got in the campaign. Only its first page is shown. */
  own: (request: Http) => Promise<ServerAnswer<LogPage<Own>>>
  /** Whether the list of all users' prizes loads again each time it is chosen. The user's own list always does. */
  reloads?: boolean
  /**
   * Resolves when no prize draw is running. The lists of prizes that users have won wait for this, so that they don't
   * give away the result of the draw.
   */
  waitFor?: () => Promise<unknown>
}

export type LogsState<Row, Own> = ReturnType<typeof useLogs<Row, Own>>

/**
 * Two logs on a campaign page: the gifts and prizes that all users have got lately, and those that this user has got.
 */
export function useLogs<Row, Own>({
  everyone: ask,
  own: askOwn,
  reloads = false,
  waitFor = async () => {},
}: Logs<Row, Own>) {
  async function askWhenIdle<T>(ask: () => Promise<T>) {
    await waitFor()
    const answer = await ask()
    // While the server was answering, the user may have started a prize draw, and the list that it sent may already
    // contain the prize. So the list isn't shown until that draw has ended.
    await waitFor()
    return answer
  }

  const everyone = useLog<Row>((page, request) => askWhenIdle(() => ask(page, request)))
  const own = usePagedList<Own>(async (_, request) => {
    const answer = recordOf(await askWhenIdle(() => askOwn(request)))
    return answer && { items: answer.lists ?? [], last: true }
  })
  /** Whose prizes are listed on screen. 0: everybody's, 1: the user's own. */
  const current = ref(0)

  const load = (request = $http) => (current.value ? own : everyone).reset({ keep: true, request })

  /** Loads the list on screen again. If this fails, the old list stays, and no dialog opens. */
  const renew = () => load($quiet)

  /** Call this when the user may have got a gift or prize. If the list of their own gifts is on screen, it reloads. */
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
