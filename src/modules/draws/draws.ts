/** A prize on the wheel or grid. */
export interface Award {
  id: string | number
  name: string
  icon?: string
}

/** An entry in the list of winners. */
export interface Win {
  nickname: string
  lottery_name: string
  create_time: string
}
