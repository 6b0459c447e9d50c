import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'

/** A busy machine is no fault. */
const PATIENCE = 60_000
const expectation = { poll: { timeout: 15_000 } }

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
          testTimeout: PATIENCE,
          expect: expectation,
        },
      },
      {
        extends: './vite.config.ts',
        optimizeDeps: { include: ['vitest-browser-react'] },
        test: {
          name: 'screen',
          include: ['src/**/*.test.tsx'],
          setupFiles: './dev/freshStorage.ts',
          testTimeout: PATIENCE,
          expect: expectation,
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
          testTimeout: PATIENCE,
          expect: expectation,
          hookTimeout: PATIENCE,
          fileParallelism: false,
        },
      },
    ],
  },
})
