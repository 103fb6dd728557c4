/** A field on the wheel or grid of a prize draw: a prize, or a thank-you if the user wins nothing. */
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
