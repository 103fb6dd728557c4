import { ref } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $http, $quiet, type Http, recordOf, type ServerAnswer } from '@/request/api'

interface LogPage<Row> {
  lists?: Row[]
  /** Some logs tell whether a page follows, others how many there are. */
  more?: number
  total_page?: number
}

type AskLog<Row> = (page: number, request: Http) => Promise<ServerAnswer<LogPage<Row>>>

/** What was got lately, the newest on top. */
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
    /** For a reader at the end: a page that was empty may have rows by now. */
    async lookFurther() {
      if (list.follows.value && list.state.value === 'end') await list.lookFurther($quiet)
    },
  }
}

/** For the scrolling of a box: tells of each arrival at its end. */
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
  /** The user's own. Its first page is all there is to see. */
  own: (request: Http) => Promise<ServerAnswer<LogPage<Own>>>
  /** Everybody's log loads anew at each switch to it, as the user's own always does. */
  reloads?: boolean
  /** Resolves at the end of what is under way, like a draw: the logs tell nothing of it before. */
  waitFor?: () => Promise<unknown>
}

export type LogsState<Row, Own> = ReturnType<typeof useLogs<Row, Own>>

/** What everybody has got lately, and what the user has. */
export function useLogs<Row, Own>({
  everyone: ask,
  own: askOwn,
  reloads = false,
  waitFor = async () => {},
}: Logs<Row, Own>) {
  async function askWhenIdle<T>(ask: () => Promise<T>) {
    await waitFor()
    const answer = await ask()
    // Another one may have begun since.
    await waitFor()
    return answer
  }

  const everyone = useLog<Row>((page, request) => askWhenIdle(() => ask(page, request)))
  const own = usePagedList<Own>(async (_, request) => {
    const answer = recordOf(await askWhenIdle(() => askOwn(request)))
    return answer && { items: answer.lists ?? [], last: true }
  })
  /** 0 everybody's, 1 the user's own. */
  const current = ref(0)

  const load = (request = $http) => (current.value ? own : everyone).reset({ keep: true, request })

  /** What is on show may have changed. */
  const renew = () => load($quiet)

  /** The user has got something, or may have. */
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
