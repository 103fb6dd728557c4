import { answer, success } from '../answers'

answer('page/part_view', () => success(), 'guest')
