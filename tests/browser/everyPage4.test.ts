/*
 * Checks entries 4, 8, 12 and so on of the joint list.
 */
import { testShare } from './everyPage'

testShare(4)
