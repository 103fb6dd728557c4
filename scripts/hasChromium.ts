import { findChromium } from './browser'

// Answers by its exit code, for ready.mjs, which can't import TypeScript.
process.exit(findChromium() ? 0 : 1)
