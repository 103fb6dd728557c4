/** A course that the user gets without buying it in this app, like one bought on another platform. */
export interface ClaimableCourse {
  id: number
  title: string
  cover_img: string
  /** 1: unlocked for the user */
  status: number
}

export const isOpened = ({ status }: ClaimableCourse) => status === 1
