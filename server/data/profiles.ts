import { remembered } from '../respond'
import { companions, regulars, sampleUser, type User } from '../users'
import { isDay } from './dates'

const named = (names: string[], firstId: number) => names.map((name, i) => ({ id: firstId + i, name }))

const combine = (places: string[], kinds: string[]) =>
  places.flatMap(place => kinds.map(kind => `${place}${kind}`))

export const hospitals = named(
  combine(
    ['江城市', '临海市', '云川市', '南屏市', '北塘市'],
    ['第一人民医院', '第二人民医院', '中医院', '儿童医院', '肿瘤医院'],
  ),
  301,
)

export const schools = named(
  combine(['江城', '临海', '云川', '南屏'], ['医学院', '护理职业学院', '卫生学校']),
  401,
)

export const departments = [
  { id: 1, name: '内科', children: named(['心血管内科', '呼吸内科', '消化内科'], 11) },
  { id: 2, name: '外科', children: named(['普外科', '骨科', '神经外科'], 21) },
]

interface Profile {
  unit_id: number
  department_id: number
  school_id: number
  birthday: string
}

/**
 * A user's hospital and school until the user changes them. Every third user shares the sample user's hospital, and
 * every third the school, so that there are colleagues and schoolmates to show.
 */
function firstPlaces(user: User) {
  const { id } = user
  if (user === sampleUser) return { unit_id: 301, school_id: 402 }
  // Members on trial and new users haven't entered their hospital or school yet.
  if (user.level === 4 || !(regulars.includes(user) || companions.includes(user)))
    return { unit_id: 0, school_id: 0 }
  return {
    unit_id: id % 3 === 0 ? 301 : 302 + (id % 24),
    school_id: id % 3 === 1 ? 402 : 403 + (id % 10),
  }
}

const profileOf = (user: User) =>
  remembered<Profile>(user, 'profile', () => ({ ...firstPlaces(user), department_id: 0, birthday: '' }))

const nameOf = (items: { id: number; name: string }[], id: number) =>
  items.find(item => item.id === id)?.name ?? ''

export const unitOf = (user: User) => nameOf(hospitals, profileOf(user).unit_id)
export const schoolOf = (user: User) => nameOf(schools, profileOf(user).school_id)

/**
 * The name of the user's hospital, or of the school if there is no hospital. The app shows it beside the user's name.
 */
export const placeNameOf = (user: User) => unitOf(user) || schoolOf(user)

/**
 * The ids of a user's hospital and school, for lists of people. An id is an empty text if the user hasn't chosen any.
 */
export const placesOf = (user: User) => {
  const { unit_id, school_id } = profileOf(user)
  return { unit_id: unit_id || '', school_id: school_id || '' }
}

export const areColleagues = (user: User, other: User) => !!unitOf(user) && unitOf(user) === unitOf(other)
export const areSchoolmates = (user: User, other: User) =>
  !!schoolOf(user) && schoolOf(user) === schoolOf(other)

const wards = departments.flatMap(({ children }) => children)

export function ownProfile(user: User) {
  const { birthday, ...ids } = profileOf(user)
  return {
    info: {
      ...ids,
      unit_name: nameOf(hospitals, ids.unit_id),
      department_name: nameOf(wards, ids.department_id),
      school_name: nameOf(schools, ids.school_id),
      percentage: 25 * [birthday, ...Object.values(ids)].filter(Boolean).length,
    },
    birthday,
  }
}

/**
 * Saves changes of a user's profile. If there is no such hospital, department, school or date, nothing is saved and the
 * result is false.
 */
export function changeProfile(user: User, { birthday, unit_id, department_id, school_id }: Partial<Profile>) {
  const isKnown =
    (!unit_id || nameOf(hospitals, unit_id)) &&
    (!department_id || nameOf(wards, department_id)) &&
    (!school_id || nameOf(schools, school_id)) &&
    (!birthday || isDay(birthday))
  if (!isKnown) return false
  const profile = profileOf(user)
  Object.assign(profile, {
    birthday: birthday || profile.birthday,
    unit_id: unit_id || profile.unit_id,
    department_id: department_id || profile.department_id,
    school_id: school_id || profile.school_id,
  })
  return true
}
