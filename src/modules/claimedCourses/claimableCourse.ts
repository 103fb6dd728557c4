/** A course that the server opens outside our checkout. */
export interface ClaimableCourse {
  id: number
  title: string
  cover_img: string
  /** 1: unlocked for the user */
  status: number
}

export const isOpened = ({ status }: ClaimableCourse) => status === 1
