/** A class, by its name and id. */
export interface Choice {
  label: string
  value: number | string
}

/** An exam subject with its classes. */
export interface SubjectNode extends Choice {
  children?: Choice[]
}

export const isSame = (one: unknown, other: unknown) => String(one) === String(other)
