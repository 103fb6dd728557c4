import { answer, success } from '../../answers'
import { doubleTwelvePage } from '../../data/festivalSales'

answer('act/twelve/index', () => success(doubleTwelvePage()))
