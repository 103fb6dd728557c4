import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { cloudPlayer } from './scripts/vite/cloudPlayer.ts'
import { endpointPaths } from './scripts/vite/endpointPaths.ts'
import { leanPdf } from './scripts/vite/leanPdf.ts'
import { longWords } from './scripts/vite/longWords.ts'
import { preloads } from './scripts/vite/preloads.ts'
import { startSign } from './scripts/vite/startSign.ts'
import { iconFont, vantStyles } from './scripts/vite/vantStyles.ts'
import { versionFile } from './scripts/vite/versionFile.ts'

// Newer versions of Node.js have a `localStorage` of their own, which would replace that of the tests' window. Older
// ones refuse this option.
const noStorage = '--no-experimental-webstorage'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig(({ mode }) => ({
  plugins: [
    startSign(at('./src/start.html')),
    vue(),
    vantStyles(),
    iconFont(),
    preloads({
      '/app/index.html': { files: [at('./src/pages/index/index.vue')] },
      '/index.html': {
        files: [at('./src/modules/lists/PagedList.vue')],
        pageList: at('./src/pageFiles.ts'),
      },
    }),
    endpointPaths(at('./src/request/endpoints.ts')),
    longWords(),
    leanPdf(),
    cloudPlayer(),
    versionFile(),
  ],
  resolve: { alias: { '@': at('./src') } },
  // Prepared when the development server starts. Otherwise the first visit of a page could reload it.
  optimizeDeps: {
    include: ['vue', 'vant', 'vue-advanced-cropper', 'weixin-js-sdk', 'qrcode'],
    noDiscovery: true,
  },
  build: {
    outDir: mode === 'sample' ? 'dist-sample' : 'dist',
    // The oldest web views, as the README names them.
    target: ['chrome88', 'safari15'],
    // Some parts are larger, but not needed at the start: the code for PDF files and the cloud video service's player.
    chunkSizeWarningLimit: 750,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      input: [at('./index.html'), at('./app/index.html'), at('./hybrid/html/web/viewer.html')],
      output: {
        // The name of a shared file lists all parts that share it. Only the first of them is kept.
        chunkFileNames: ({ name }) => `assets/${name.split('~')[0]}-[hash].js`,
        assetFileNames: ({ names }) => `assets/${names[0]!.split(/[~.]/)[0]}-[hash][extname]`,
        codeSplitting: {
          groups: [
            // Shared by the app and the PDF viewer, which runs without it: what older web views lack, and the bundler's
            // helpers.
            {
              name: 'runtime',
              test: /^\0|src\/(utils\/(olderViews|pictures)|config\/settings)/,
              priority: 5,
            },
            // In the build, paths take the place of endpoint names, so only a few files still need the whole table.
            { name: 'endpoints', test: /src\/request\/endpoints\.ts$/, priority: 4 },
            // Code for the start: one file for the app's frame, and one for its first page with all that this needs.
            { name: 'main', test: /^(?!.*(\.html|src\/viewer\/|\?worker))/, tags: ['$initial'], priority: 3 },
            { name: 'home', test: /src\/pages\/index\/index\.vue$/, priority: 2 },
            { name: 'player', test: /src\/platform\/player\.ts$/, priority: 2 },
            // Code that many pages need is in one file. The rest is grouped by the pages that share it.
            { name: 'common', test: /src\/(components|modules)\//, minShareCount: 8, priority: 1.5 },
            {
              name: 'shared',
              test: /src\/(components|modules)\//,
              minShareCount: 2,
              entriesAware: true,
              entriesAwareMergeThreshold: 8000,
              priority: 1,
            },
          ],
        },
      },
    },
  },
  test: {
    // The server's time zone. Phones may be in another one.
    env: { TZ: 'Asia/Shanghai' },
    // On a busy machine, pages and browsers need more time.
    expect: { poll: { timeout: 10_000 } },
    testTimeout: 180_000,
    hookTimeout: 180_000,
    // By default, one core is left free. On a machine with two, the test files would then run one after the other.
    maxWorkers: availableParallelism() > 2 ? undefined : 2,
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          environment: 'happy-dom',
          include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'tests/*.test.ts'],
          setupFiles: ['tests/setup.ts'],
          execArgv: process.allowedNodeEnvironmentFlags.has(noStorage) ? [noStorage] : [],
          env: { VITE_SIMULATOR: 'true', VITE_CAMPAIGN_SITES: 'https://act.example' },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: ['tests/browser/*.test.ts'],
          globalSetup: ['tests/browser/buildApp.ts'],
          // Runs after the other tests, as a browser needs all cores.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
}))
