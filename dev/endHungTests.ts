import { relative } from 'node:path'
import type { Plugin } from 'vite'
import type { TestModule } from 'vitest/node'
import { MINUTE } from '../src/lib/time.ts'

/** Much longer than the longest timeout of a test. */
const MAX_SILENCE_MS = 10 * MINUTE

const unfinishedTests = (module: TestModule) => [...module.children.allTests()].filter((test) => test.result().state === 'pending')

/**
 * Ends a test run in which no test has ended for a long time, and names the unfinished ones. Otherwise, the run would never end after an
 * endless loop, which also stops the timeout of its test, or after a page that failed to load Vitest's own scripts, for which Vitest waits
 * without a timeout.
 */
export const endHungTests: Plugin = {
  name: 'kivora-end-hung-tests',
  configureVitest({ vitest }) {
    // A long walk is a single test.
    if (vitest.config.watch || process.argv.includes('bench') || process.env.KIVORA_WALK) return
    let [left, since] = [-1, Date.now()]
    setInterval(() => {
      const open = vitest.state.getTestModules().filter((module) => ['queued', 'pending'].includes(module.state()))
      const now = open.reduce((sum, module) => sum + 1 + unfinishedTests(module).length, 0)
      if (now !== left) [left, since] = [now, Date.now()]
      if (Date.now() - since < MAX_SILENCE_MS) return
      const names = open.map((module) => [module.relativeModuleId, ...unfinishedTests(module).map(({ name }) => name)].join('\n  '))
      const begun = new Set(vitest.state.getTestModules().map(({ moduleId }) => moduleId))
      const others = vitest.state.getPaths().filter((path) => !begun.has(path))
      names.push(...others.map((path) => `${relative(vitest.config.root, path)} (not begun)`))
      console.error(`\nNo test has ended for ten minutes. Unfinished:\n${names.join('\n')}`)
      process.exit(1)
    }, MINUTE / 4).unref()
  },
}
