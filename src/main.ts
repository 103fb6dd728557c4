import './utils/olderViews'
import { createApp } from 'vue'
import App from './App.vue'
import { app } from './app'
import { appConfig } from './config/appConfig'
import { type Edition, setEdition } from './config/edition'
import { shells } from './config/shells'
import { startSession } from './modules/session/webStart'
import { startSimulator } from './platform/host'
import { insideApp, joinApp } from './platform/webView'
import { openAddressed, startHistory } from './runtime/history'
import { startKeyboard } from './runtime/keyboard'
import { installPages, type PageCode, relaunch } from './runtime/stack'
import './styles/base.css'

// Parts that belong to one page lie beside it and begin with a capital letter.
const pages: PageCode = import.meta.glob('./pages/**/[a-z]*.vue')

/** The app shows some of the pages as web pages, in one and the same shell. */
function pagesOf(edition: Edition): PageCode {
  if (edition === 'web') return pages
  const shell = () => import('./modules/webpages/ShellPage.vue')
  const isShell = (file: string) => file.slice('./'.length, -'.vue'.length) in shells
  return Object.fromEntries(Object.entries(pages).map(([file, load]) => [file, isShell(file) ? shell : load]))
}

/** Starts an edition on the page that the address names, else on the home tab. The result ends the app. */
export async function start(edition: Edition, at: string | Element = '#app', code = pagesOf(edition)) {
  setEdition(edition)
  installPages(code)
  await startSimulator()
  if (edition === 'web') startSession()
  const hosted = insideApp()
  const stopHistory = startHistory({ inPlace: hosted })
  const stopKeyboard = startKeyboard()
  const leaveApp = hosted ? joinApp() : undefined
  if (!openAddressed()) relaunch(`/${appConfig.entryPage}`)
  const root = createApp(App)
  root.mount(at)
  const endApp = app.launch()
  return () => {
    endApp()
    root.unmount()
    leaveApp?.()
    stopKeyboard()
    stopHistory()
  }
}
