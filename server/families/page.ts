/*
 * Acknowledges a request to a single path and sends no data back.
 */
import { answer, success } from '../respond'

answer('page/part_view', () => success(), 'guest')
