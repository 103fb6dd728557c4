/*
 * Checks entries 3, 7, 11 and so on of the joint list.
 */
import { testShare } from './everyPage'

testShare(3)
