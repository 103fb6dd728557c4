/** A hospital, school or department. */
export interface Named {
  id: number
  name: string
}

export interface DepartmentNode extends Named {
  children: Named[]
}

export interface PersonalProfile {
  unit_id: number
  unit_name: string
  department_id: number
  department_name: string
  school_id: number
  school_name: string
  /** How complete the profile is, in percent. */
  percentage: number
}
