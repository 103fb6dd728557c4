/** A user's exam result in the public ranking. */
export interface ScoreWallEntry {
  id: number
  nickname: string
  /** The professional title that the exam was for. */
  basic_name: string
  /** The score of each part of the exam, in order. */
  score_json: { score: number }[]
  like_num: number
  like_status: 0 | 1
  total_score: number
}

/**
 * An exam result with its place in the ranking by likes. For a user who hasn't published a result, the server sends the
 * place 0 and no scores.
 */
export interface PlacedEntry extends ScoreWallEntry {
  rank_num: number
}
