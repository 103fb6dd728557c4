/**
 * A row of a ranking. It shows a person with `avatar` and `nickname` or, on the second tab, a hospital or school, which
 * has only a `name`.
 */
export interface RankingRow {
  avatar?: string
  nickname?: string
  name?: string
  /** number of questions answered correctly this week */
  correct_num: number
}

/** The user's own row in a ranking. */
export interface OwnStanding extends RankingRow {
  num: number | string
  /** 0: last week's reward is still to be taken; 1: it is taken, or there was none */
  status: number
  /** how many points last week's reward brings */
  score: number
}

/** The user's place in one of last week's rankings, and the points that it brings. */
export interface RewardLine {
  name: string
  num: number | string
  score: number
}
