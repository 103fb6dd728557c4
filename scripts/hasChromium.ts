import { findChromium } from './browser'

// The script ready.mjs runs this file and learns by the exit code whether Chromium is installed. It can't import
// `findChromium` itself, because that is TypeScript.
process.exit(findChromium() ? 0 : 1)
