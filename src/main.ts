import './utils/olderViews'
import { type Component, createApp } from 'vue'
import App from './App.vue'
import { launch } from './app'
import { appConfig } from './config/appConfig'
import { type Edition, edition, insideApp, isFramed, setEdition } from './config/edition'
import { shells } from './config/shells'
import { followOtherWindows, startSession } from './modules/session/webStart'
import { startSimulator } from './platform/host'
import { takeAnswer } from './platform/signIn'
import { joinApp, tellPages } from './platform/webView'
import { startTaps } from './request/blocked'
import { fetchCode, startStyles } from './runtime/code'
import { openAddressed, startHistory } from './runtime/history'
import { startKeyboard } from './runtime/keyboard'
import { installPages, relaunch } from './runtime/stack'
import { standAlone } from './runtime/storage'
import { startTapGuard } from './runtime/tapGuard'
import { startVisits } from './runtime/visits'
import './styles/base.css'

// iPhones apply `:active` styles, which show that a finger is on a control, only if the page listens to touches.
document.addEventListener('touchstart', () => {}, { passive: true })

async function loadPage(route: string): Promise<Component> {
  if (route === appConfig.entryPage) return (await import('./pages/index/index.vue')).default
  // The phone app doesn't draw these pages itself: this component shows the web edition's page in a frame.
  if (edition() === 'app' && route in shells)
    return (await import('./modules/webpages/ShellPage.vue')).default
  // The list of all pages is long, so it is loaded only when it is needed. The home tab opens without it.
  const { pageFiles } = await import('./pageFiles')
  return (await pageFiles[`./${route}.vue`]!()).default
}

/**
 * Starts the phone app or the web edition, on the page that the browser's address names, or else on the home tab.
 * Returns a function that ends everything again.
 */
export async function start(name: Edition, at: string | Element = '#app', load = loadPage) {
  setEdition(name)
  if (name === 'web') takeAnswer()
  installPages(route => fetchCode(() => load(route)))
  await startStyles()
  await startSimulator()
  if (name === 'web') await startSession()
  // Another site that shows the app in a frame could trick signed-in users into taps that they don't want. So in a
  // frame, the app doesn't read the stored account, and nobody is signed in.
  else if (isFramed()) standAlone(true)
  const hosted = insideApp()
  const endings = [
    followOtherWindows(),
    startHistory(hosted ? tellPages : undefined),
    startKeyboard(),
    startTapGuard(),
    startTaps(),
    startVisits(),
  ]
  if (hosted) endings.push(joinApp())
  if (!openAddressed()) relaunch(`/${appConfig.entryPage}`)
  const root = createApp(App)
  root.mount(at)
  endings.push(() => root.unmount(), launch())
  return () => {
    for (const end of endings.reverse()) end()
  }
}
