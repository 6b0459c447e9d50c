import { availableParallelism, loadavg } from 'node:os'
import { playwright } from '@vitest/browser-playwright'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { parseCLI } from 'vitest/node'
import { endHungTests } from './dev/endHungTests.ts'
import { TIMEOUT_MS } from './dev/timeoutMs.ts'
import { findBareChromium } from './scripts/chromium.mjs'

const CORES = availableParallelism()

/** Tests wait more than they compute. */
const WORKERS = Math.min(12, 2 * CORES)

/** The timeouts are long, because a busy machine isn't an error. Tests set their own timeouts only for a reason. */
const patience = {
  testTimeout: 240_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: TIMEOUT_MS } },
  provide: { waitMs: TIMEOUT_MS },
}

const { filter } = parseCLI(['vitest', ...process.argv.slice(2)], { allowUnknownOptions: true })
const isSingleFile = filter.length === 1 && filter[0]!.includes('.test.')
/** Whoever runs a single file soon sees a failure, unless the machine is busy. The files of a whole folder keep it busy themselves. */
const waitMs = isSingleFile ? Math.min(TIMEOUT_MS, 8000 * Math.max(1, loadavg()[0]! / CORES)) : TIMEOUT_MS
const unitPatience = { ...patience, expect: { poll: { timeout: waitMs } }, provide: { waitMs } }

/**
 * Files don't change during a test run. So pages request each file only once, and not again for every test file. They don't get the source
 * maps, which are most of a file: Vitest itself finds the lines of an error.
 */
const askedOnce: Plugin = {
  name: 'kivora-asked-once',
  // Before Vitest's own plugin, which sets the headers of packages.
  enforce: 'pre',
  configureServer({ middlewares }) {
    if (!process.argv.includes('run')) return
    middlewares.use((_, response, next) => {
      const set = response.setHeader.bind(response)
      response.setHeader = (name, value) => set(name, name === 'Cache-Control' && value === 'no-cache' ? 'max-age=3600' : value)
      const end = response.end.bind(response) as (body?: unknown, ...rest: unknown[]) => typeof response
      response.end = (body?: unknown, ...rest: unknown[]) => {
        const map = typeof body === 'string' ? body.lastIndexOf('\n//# sourceMappingURL=data:') : -1
        return end(map < 0 ? body : (body as string).slice(0, map), ...rest)
      }
      next()
    })
  },
}

/** In tests, all texts are available from the start. */
const alias = { './startAreas': 'virtual:texts/all' }
/** In unit tests, changes are also repeated sooner. On a busy machine, a browser's connection may need the real pauses. */
const unitAlias = { ...alias, './repeatPauses': './repeatPauses.testing' }

/** The flows of `npm test`. All others are long. */
const FIRST_FLOWS = ['tests/firstDay.test.ts', 'tests/publish.test.ts']

/** Each file of flows has its own server and browser. */
const flows = {
  environment: 'node',
  setupFiles: ['./dev/patience.ts', './tests/whenBuilt.ts'],
  globalSetup: './tests/build.ts',
}

/** These start a Vite server, which needs a process of its own. */
const WITH_VITE = ['build/assets.test.ts', 'dev/server/plugin.test.ts', 'dev/shell/backButton.test.ts']

export default defineConfig({
  test: {
    maxWorkers: WORKERS,
    // Vitest reads this only here, not in a project.
    browser: { connectTimeout: 180_000 },
    benchmark: { reporters: ['./scripts/bench/reporter.mjs'] },
    projects: [
      {
        extends: './vite.config.ts',
        plugins: [endHungTests],
        test: {
          name: 'unit',
          environment: 'node',
          alias: unitAlias,
          include: ['{src,dev,build}/**/*.test.ts'],
          exclude: WITH_VITE,
          pool: 'threads',
          // Browsers don't limit the number of listeners.
          execArgv: ['--disable-warning=MaxListenersExceededWarning'],
          setupFiles: './dev/patience.ts',
          benchmark: { include: ['src/**/*.bench.ts'] },
          ...unitPatience,
        },
      },
      {
        extends: './vite.config.ts',
        plugins: [endHungTests],
        test: { name: 'vite', environment: 'node', include: WITH_VITE, setupFiles: './dev/patience.ts', ...patience },
      },
      {
        extends: './vite.config.ts',
        optimizeDeps: { include: ['vitest-browser-react', 'vitest-browser-react/pure'] },
        plugins: [askedOnce, endHungTests],
        test: {
          name: 'screen',
          alias,
          include: ['{src,dev}/**/*.test.tsx'],
          setupFiles: ['./dev/patience.ts', './dev/freshStorage.ts', './dev/ownCalls.ts'],
          ...unitPatience,
          // Vitest reads the number of pages only here.
          maxWorkers: WORKERS,
          benchmark: { include: ['src/**/*.bench.tsx'] },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              actionTimeout: waitMs,
              launchOptions: { executablePath: findBareChromium(), args: ['--disable-background-networking'] },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: './vite.config.ts',
        plugins: [endHungTests],
        test: { name: 'first', include: FIRST_FLOWS, ...flows, ...patience },
      },
      {
        extends: './vite.config.ts',
        plugins: [endHungTests],
        test: {
          name: 'flow',
          include: ['tests/**/*.test.ts'],
          exclude: FIRST_FLOWS,
          ...flows,
          ...patience,
          // Each file needs a core or more for its browser.
          maxWorkers: Math.min(6, CORES),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
