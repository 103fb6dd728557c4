import { type Component, nextTick } from 'vue'
import { type Edition, hostedFrame, setEdition } from '@/config/edition'
import { routes } from '@/config/routes'
import { start } from '@/main'
import { clearKeepers } from '@/modules/answering/answerKeeper'
import { clearPayment } from '@/modules/checkout/payment'
import type { AppUser, HostSignal } from '@/platform/webView'
import { clearLoading, dialogs, hideToast, shownLoading, shownToast } from '@/runtime/feedback'
import { pages, topPage } from '@/runtime/stack'
import { standAlone, storage } from '@/runtime/storage'
import { emptyAsNull } from '../server/respond'

type PageFiles = Record<string, () => Promise<unknown>>

export interface SentRequest {
  /** The path without the server's address: "mobile/version/index" */
  path: string
  method: string
  fields: Record<string, any>
  headers: Record<string, string>
}

/**
 * What the server answers to requests for a path in a test: the `data` of a successful answer, a whole answer with
 * `code`, or a function of the request that returns one of these.
 */
type Canned = unknown

export interface PageOptions {
  edition?: Edition
  /** The signed-in user. By default, this is a sample user. null: a guest. */
  user?: Record<string, unknown> | null
  storage?: Record<string, unknown>
  /**
   * The server's answers by path, without "mobile/" or "api/" at its start: "every/calendar". "offline": the request
   * fails as it does without a network.
   */
  answers?: Record<string, Canned>
  /** Answers all requests for which `answers` has nothing, for example with the sample server. */
  server?: (request: Request) => Response | Promise<Response>
  /** With `edition: 'web'`: opens the page as if inside the app. `posted` returns what it sends by `postToHost`. */
  insideApp?: true
  /**
   * What the app answers when the web page inside it asks who is signed in. By default, it names `user`. null: the app
   * doesn't answer.
   */
  appUser?: AppUser | null
  /** All pages that the app has in this test, in place of its own ones. */
  pages?: PageFiles
}

/** An empty page for each route, for tests that only check which page opens. */
export const emptyPages: PageFiles = Object.fromEntries(
  routes.map(({ route }) => [`./${route}.vue`, async () => ({ default: { render: () => null } })]),
)

const loaderOf = (files: PageFiles) => async (route: string) =>
  ((await files[`./${route}.vue`]!()) as { default: Component }).default

const sampleUser = {
  id: 10001,
  token: 'sample-user',
  nickname: '小林同学',
  avatar: '/a.png',
  mobile: '13800138000',
}

const isSame = (one: SentRequest, other: SentRequest) =>
  one.path === other.path && JSON.stringify(one.fields) === JSON.stringify(other.fields)

/**
 * Whether the server accepts only POST requests to a path, because they change something. `center/privacy_action` also
 * answers GET requests, with the user's earlier choice.
 */
const doesSomething = (name: string) => name.endsWith('_action') && name !== 'center/privacy_action'

const isEnvelope = (answer: unknown): answer is { code: number } =>
  typeof answer === 'object' && answer !== null && 'code' in answer

let end = () => {}

export async function closePage() {
  const last = end
  end = () => {}
  last()
}

/** Starts the real app on a page. `answers` and `server` in `options` answer its requests, not a real server. */
export async function openPage(url: string, options: PageOptions = {}) {
  await closePage()
  const { edition = 'app', user = sampleUser, answers = {} } = options
  const requests: SentRequest[] = []

  const posted: any[] = []
  const { parent } = window
  const tellPage = (data: HostSignal) =>
    dispatchEvent(new MessageEvent('message', { data, source: window.parent, origin: location.origin }))
  const { appUser = { user: user ?? undefined } as AppUser } = options
  function postMessage(data: any) {
    posted.push(data)
    if (data.signal === 'user' && appUser) tellPage({ signal: 'user', ...appUser })
  }
  if (options.insideApp) Object.assign(window, { name: hostedFrame, parent: { postMessage } })

  setEdition(edition)
  if (user) storage.set('user', user)
  for (const [key, value] of Object.entries(options.storage ?? {})) storage.set(key, value)

  const realFetch = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    const address = new URL(String(input), location.origin)
    const path = decodeURIComponent(address.pathname).replace(/^\//, '')
    const body = init?.body
    const request: SentRequest = {
      path,
      method: init?.method ?? 'GET',
      headers: { ...(init?.headers as Record<string, string>) },
      fields:
        typeof body === 'string'
          ? JSON.parse(body)
          : Object.fromEntries(body instanceof FormData ? body : address.searchParams),
    }
    requests.push(request)
    // Leaves a request unanswered after 50 equal ones. Otherwise a list that loads the same page again and again would
    // keep the test running for ever, and it would never fail.
    if (requests.length > 50 && requests.slice(-50).every(one => isSame(one, request)))
      return new Promise(() => {})
    const name = path.replace(/^(second\/)?(mobile|api)\//, '')
    if (request.method === 'GET' && doesSomething(name)) return new Response('', { status: 405 })
    let answer = answers[name]
    if (typeof answer === 'function') answer = await answer(request)
    if (answer === undefined && options.server)
      return options.server(new Request(address, { ...init, signal: undefined }))
    if (answer === 'offline') throw new TypeError('Failed to fetch')
    const envelope = isEnvelope(answer)
      ? { msg: '', data: null, ...answer }
      : { code: 1, msg: '', data: answer ?? null }
    return new Response(JSON.stringify(envelope, emptyAsNull))
  }

  const root = document.createElement('div')
  root.id = 'app'
  document.body.append(root)
  location.hash = url
  // Removes the state of the history entry, as if the user had typed the address into a browser.
  history.replaceState(null, '')
  const endApp = await start(edition, root, options.pages && loaderOf(options.pages))
  end = () => {
    endApp()
    root.remove()
    globalThis.fetch = realFetch
    Object.assign(window, { name: '', parent })
    dialogs.length = 0
    hideToast()
    clearLoading()
    clearPayment()
    clearKeepers()
    standAlone(false)
  }

  /** Waits until the server's answers have arrived and the screen shows them. Fake timers don't move on meanwhile. */
  async function settle() {
    await topPage()?.loadCode()
    for (let i = 0; i < 30; i++) {
      await Promise.resolve()
      await nextTick()
    }
  }

  const frame = () => root.querySelector<HTMLElement>('section.frame:not([style*="display: none"])')!

  /** Finds an element by its selector, or the innermost element whose whole text is `target`. */
  function find(target: string): HTMLElement | undefined {
    if (/^[.#[]|^(button|img|input|textarea|a)\b/.test(target))
      return root.querySelector<HTMLElement>(target) ?? undefined
    const shown = [...document.querySelectorAll<HTMLElement>('#app *')].filter(
      element => element.textContent?.trim() === target && !element.closest('[style*="display: none"]'),
    )
    return shown.at(-1)
  }

  const page = {
    root,
    requests,
    storage,
    settle,
    /** What a web page has sent to the app by `postToHost`, with the fields as text. */
    posted: () => posted.flatMap(({ data }) => data?.msg ?? []),
    /** Sends the web page a message from the app around it. */
    async hearApp(data: HostSignal) {
      tellPage(data)
      await page.settle()
    },
    /** The text of the page on top. */
    text: () => frame()?.textContent ?? '',
    toast: () => shownToast.value?.text,
    loading: () => shownLoading.value?.title,
    dialog: () => dialogs[0],
    /** The requests whose path ends with `path`, the newest last. */
    sent: (path: string) => requests.filter(request => request.path.endsWith(path)),
    /** Addresses of the open pages, the one on screen last. */
    stack: () => pages().map(entry => entry.url),
    top: () => topPage()!,
    /** The address of the page on top. If that shows a web page in a frame, the address of the web page. */
    opened: () =>
      topPage()?.route === 'pages/webview/index'
        ? storage.get<string>('jump_url')!.replace(location.origin, '')
        : topPage()?.url,
    find,
    async tap(target: string) {
      const element = find(target)
      if (!element) throw new Error(`"${target}" is not on screen:\n${root.textContent}`)
      element.click()
      await settle()
    },
    async type(selector: string, text: string) {
      const field = root.querySelector<HTMLInputElement>(selector)
      if (!field) throw new Error(`no field ${selector}`)
      field.value = text
      field.dispatchEvent(new Event('input'))
      await settle()
    },
    /** Chooses pictures in the page's file field. A field without `multiple` gets only one. */
    async pick(count = 1) {
      const field = root.querySelector<HTMLInputElement>('input[type=file]')!
      Object.defineProperty(field, 'files', {
        configurable: true,
        value: Array.from(
          { length: field.multiple ? count : 1 },
          () => new File(['x'], 'x.png', { type: 'image/png' }),
        ),
      })
      field.dispatchEvent(new Event('change'))
      await settle()
    },
  }
  await settle()
  return page
}
