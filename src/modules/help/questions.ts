export interface HelpQuestion {
  id: number
  name: string
  /** Above 0: a question that users ask often. */
  hot_status: number
}

export interface HelpCategory {
  id: number
  icon: string
  title: string
  items: HelpQuestion[]
}
