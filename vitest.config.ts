import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'

/** A busy machine is no fault. Where nobody watches, what fails is asked again, twice at most, and named in the report. */
const patience = {
  testTimeout: 120_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 15_000 } },
  retry: process.env.CI ? 2 : 0,
}

/** Tests have every text from their start. */
const alias = { './startAreas': './areas' }

export default defineConfig({
  test: {
    // Read here alone, not in a project.
    browser: { connectTimeout: 180_000 },
    benchmark: { reporters: ['./scripts/bench/reporter.mjs'] },
    projects: [
      {
        extends: './vite.config.ts',
        test: {
          name: 'unit',
          environment: 'node',
          alias,
          include: ['{src,dev}/**/*.test.ts'],
          benchmark: { include: ['src/**/*.bench.ts'] },
          ...patience,
        },
      },
      {
        extends: './vite.config.ts',
        optimizeDeps: { include: ['vitest-browser-react'] },
        test: {
          name: 'screen',
          alias,
          include: ['{src,dev}/**/*.test.tsx'],
          setupFiles: './dev/freshStorage.ts',
          ...patience,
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
          ...patience,
          // Each file has a server and a browser of its own. Some hold limits of time, so they come after all others, and not too many at once.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
