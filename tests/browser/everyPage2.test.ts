/*
 * Checks entries 2, 6, 10 and so on of the joint list.
 */
import { testShare } from './everyPage'

testShare(2)
