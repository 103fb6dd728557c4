/*
 * Holds the app's fixed values and its tab bar, and derives from them a page's title and whether a
 * route is a tab.
 */
import type { RouteEntry } from './routes'

export const appConfig = {
  name: '岚川医考',
  entryPage: 'pages/index/index',
  resources: { name: '1.0.0', code: 100 },
  /** Time limit for every request and upload, in ms. */
  timeout: 60_000,
  window: { title: '岚川教育', reachBottom: 50 },
}

/**
 * An empty title is kept; the window's title stands in for a missing one.
 */
export const titleOf = (route: RouteEntry) => route.title ?? appConfig.window.title

interface TabBarEntry {
  route: string
  text: string
  icon: string
  selectedIcon: string
}

const icon = (n: string) => `/static/tabbar/newtab/tab-ico${n}.png`

export const tabBar: TabBarEntry[] = [
  { route: 'pages/index/index', text: '首页', icon: icon('-1'), selectedIcon: icon('') },
  { route: 'pages/members/members', text: '会员', icon: icon('-3'), selectedIcon: icon('-2') },
  { route: 'pages/tabbar/skill', text: '技能提升', icon: icon('-10'), selectedIcon: icon('-11') },
  { route: 'pages/study/study', text: '学习', icon: icon('-7'), selectedIcon: icon('-6') },
  { route: 'pages/me/me', text: '我的', icon: icon('-9'), selectedIcon: icon('-8') },
]

/**
 * Routes must match exactly: "/pages/me/me", with a slash in front, is no tab.
 */
export const isTab = (route: string) => tabBar.some(tab => tab.route === route)
