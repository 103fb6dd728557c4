/*
 * Prints where Chromium is, or exits with code 1.
 */
import { findChromium } from './browser'

const path = findChromium()
if (path) console.log(path)
else process.exit(1)
