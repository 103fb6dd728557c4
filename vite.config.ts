import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { vantStyles } from './scripts/vantStyles.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig(({ mode }) => ({
  plugins: [vue(), vantStyles()],
  resolve: { alias: { '@': at('./src') } },
  // Found ahead of time, so that the first visit of a page doesn't reload it.
  optimizeDeps: { include: ['vue', 'vant', 'vue-advanced-cropper'], noDiscovery: true },
  build: {
    outDir: mode === 'sample' ? 'dist-sample' : 'dist',
    target: 'es2020',
    rolldownOptions: { input: [at('./index.html'), at('./app/index.html')] },
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          testTimeout: 20_000,
          environment: 'happy-dom',
          include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
          setupFiles: ['tests/setup.ts'],
          env: { VITE_SIMULATOR: 'true' },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: ['tests/browser/*.test.ts'],
          globalSetup: ['tests/browser/serve.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
}))
