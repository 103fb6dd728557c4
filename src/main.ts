import { createApp } from 'vue'
import App from './App.vue'
import { app } from './app'
import { appConfig } from './config/appConfig'
import { type Edition, setEdition } from './config/edition'
import { startSimulator } from './platform/host'
import { startHistory } from './runtime/history'
import { installPages, relaunch } from './runtime/stack'
import './styles/base.css'

// Parts that belong to one page lie beside it and begin with a capital letter.
installPages(import.meta.glob('./pages/**/[a-z]*.vue'))

/** Starts an edition on the page that the address names, else on the home tab. The result ends the app. */
export async function start(edition: Edition, at: string | Element = '#app') {
  setEdition(edition)
  await startSimulator()
  const stopHistory = startHistory()
  const address = location.hash.slice(1)
  if (!address || !relaunch(address)) relaunch(`/${appConfig.entryPage}`)
  const root = createApp(App)
  root.mount(at)
  const endApp = app.launch()
  return () => {
    endApp()
    root.unmount()
    stopHistory()
  }
}
