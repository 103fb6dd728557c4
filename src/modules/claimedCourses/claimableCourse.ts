/** A course that the user gets without buying it in this app, like one bought on another platform. */
export interface ClaimableCourse {
  id: number
  title: string
  cover_img: string
  /** Whether the user already has access to the course. 1: yes, any other number: not yet */
  status: number
}

export const isOpened = ({ status }: ClaimableCourse) => status === 1
