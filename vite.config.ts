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
  // Found ahead of time, so that the first visit of a page doesn't reload it.
  optimizeDeps: {
    include: ['vue', 'vant', 'vue-advanced-cropper', 'weixin-js-sdk', 'qrcode'],
    noDiscovery: true,
  },
  build: {
    outDir: mode === 'sample' ? 'dist-sample' : 'dist',
    // The oldest web views, as the README names them.
    target: ['chrome88', 'safari15'],
    // Larger than others, and with time to come: what reads and writes PDF files, and the cloud video service's player.
    chunkSizeWarningLimit: 750,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      input: [at('./index.html'), at('./app/index.html'), at('./hybrid/html/web/viewer.html')],
      output: {
        // Groups are named after all that share them.
        chunkFileNames: ({ name }) => `assets/${name.split('~')[0]}-[hash].js`,
        assetFileNames: ({ names }) => `assets/${names[0]!.split(/[~.]/)[0]}-[hash][extname]`,
        codeSplitting: {
          groups: [
            // The PDF viewer stands without the app: they share what older web views lack, and the bundler's own helpers.
            {
              name: 'runtime',
              test: /^\0|src\/(utils\/(olderViews|pictures)|config\/settings)/,
              priority: 5,
            },
            // Few still need the whole table, once paths stand in the place of names.
            { name: 'endpoints', test: /src\/request\/endpoints\.ts$/, priority: 4 },
            // The start: one file for the frame of the app, one for its first page with all that it needs.
            { name: 'main', test: /^(?!.*(\.html|src\/viewer\/|\?worker))/, tags: ['$initial'], priority: 3 },
            { name: 'home', test: /src\/pages\/index\/index\.vue$/, priority: 2 },
            { name: 'player', test: /src\/platform\/player\.ts$/, priority: 2 },
            // What many pages need comes at once; the rest together with what the same pages need.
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
    // As the server's; phones may be elsewhere.
    env: { TZ: 'Asia/Shanghai' },
    // On a busy machine, pages and browsers take their time.
    expect: { poll: { timeout: 10_000 } },
    testTimeout: 180_000,
    hookTimeout: 180_000,
    // By itself it leaves one core free: on two, one file would wait for the other.
    maxWorkers: availableParallelism() > 2 ? undefined : 2,
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          environment: 'happy-dom',
          include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'tests/*.test.ts'],
          setupFiles: ['tests/setup.ts'],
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
          // After the others: a browser wants the cores for itself.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
}))
