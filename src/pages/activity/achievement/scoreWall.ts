/** A score on the wall. */
export interface ScoreWallEntry {
  id: number
  nickname: string
  /** What the exam was for. */
  basic_name: string
  /** Of the exam's parts, in their order. */
  score_json: { score: number }[]
  like_num: number
  like_status: 0 | 1
  total_score: number
}

/** With its place by likes; 0: none. */
export interface PlacedEntry extends ScoreWallEntry {
  rank_num: number
}
