/** A row of a ranking: a person or, on the second tab, a hospital or school. Of these, only the `name` is known. */
export interface RankingRow {
  avatar?: string
  nickname?: string
  name?: string
  /** number of questions answered correctly */
  correct_num: number
}

/** The user's own row in a ranking. */
export interface OwnStanding extends RankingRow {
  num: number | string
  /** 0: last week's reward hasn't been taken yet */
  status: number
  /** the reward's points */
  score: number
}

/** The user's place in one of last week's rankings, and the points that it brings. */
export interface RewardLine {
  name: string
  num: number | string
  score: number
}
