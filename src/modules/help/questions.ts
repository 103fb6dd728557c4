export interface HelpQuestion {
  id: number
  name: string
  /** above 0: asked often */
  hot_status: number
}

export interface HelpCategory {
  id: number
  icon: string
  title: string
  items: HelpQuestion[]
}
