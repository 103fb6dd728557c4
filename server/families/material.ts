import { answer, success } from '../answers'
import { categories } from '../data/materials'

answer('material/category', () => success({ lists: categories.filter(({ id }) => id) }), 'guest')
