import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'

export default defineConfig({
  test: {
    projects: [
      {
        extends: './vite.config.ts',
        test: {
          name: 'unit',
          environment: 'node',
          include: ['{src,dev}/**/*.test.ts'],
          benchmark: { include: ['src/**/*.bench.ts'] },
          // A busy machine is no fault.
          testTimeout: 30_000,
        },
      },
      {
        extends: './vite.config.ts',
        optimizeDeps: { include: ['vitest-browser-react'] },
        test: {
          name: 'screen',
          include: ['src/**/*.test.tsx'],
          testTimeout: 30_000,
          benchmark: { include: ['src/**/*.bench.tsx'] },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium(), args: ['--disable-background-networking'] } }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: './vite.config.ts',
        test: {
          name: 'flow',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          globalSetup: './tests/build.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          fileParallelism: false,
        },
      },
    ],
  },
})
