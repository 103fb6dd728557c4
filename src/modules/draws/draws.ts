/** What can be drawn, as it stands on the wheel or grid. */
export interface Award {
  id: string | number
  name: string
  icon?: string
}

/** Who has won what, as the list of winners tells it. */
export interface Win {
  nickname: string
  lottery_name: string
  create_time: string
}
