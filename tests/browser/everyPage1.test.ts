/*
 * Checks entries 1, 5, 9 and so on of the joint list.
 */
import { testShare } from './everyPage'

testShare(1)
