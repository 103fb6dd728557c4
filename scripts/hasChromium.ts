import { findChromium } from './browser'

// Tells ready.mjs by the exit code whether Chromium is installed: that script can't import TypeScript.
process.exit(findChromium() ? 0 : 1)
