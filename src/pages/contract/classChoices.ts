/** A class, like "冲刺班" (final revision), that a teacher can choose for a student's agreement. `value` is its id. */
export interface ClassChoice {
  label: string
  value: number | string
}

export interface SubjectChoice extends ClassChoice {
  children?: ClassChoice[]
}

export const isSame = (one: unknown, other: unknown) => String(one) === String(other)
