/*
 * Serves the Double Twelve page, which doesn't depend on the user.
 */
import { doubleTwelvePage } from '../../data/festivalSales'
import { answer, success } from '../../respond'

answer('act/twelve/index', () => success(doubleTwelvePage()))
