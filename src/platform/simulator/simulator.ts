import { appConfig } from '@/config/appConfig'
import type { PhoneHost } from '../host'
import { choose } from './choose'

const installed = { name: appConfig.resources.version, code: appConfig.resources.code }

/** Stand-ins for the phone's services: each shows itself and lets the user decide how it ends. */
export const simulatedPhone: PhoneHost = {
  async versions() {
    return { app: installed, resources: installed }
  },

  async download(url, { onState }) {
    onState?.('started', 0)
    const response = await fetch(url)
    onState?.('connected', 0)
    const size = (await response.blob()).size
    onState?.('receiving', size ? 1 : 0)
    onState?.('finished', 1)
    return { status: response.status, file: url }
  },

  async installPackage() {
    return (await choose('安装应用', ['安装', '安装失败'])) === '安装'
  },

  async installResources() {
    return true
  },

  restart: () => location.reload(),

  openStore(address) {
    choose('应用商店', ['返回'], address)
  },
}
