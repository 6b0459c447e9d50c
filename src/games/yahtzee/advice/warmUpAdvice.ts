import { formatPercent } from '#/core/i18n/format'
import { whenIdle } from '#/lib/whenIdle'
import { diceSets } from './diceSets'
import { boxOdds, yahtzeeAdvice } from './yahtzeeAdvice'

const waitUntilIdle = () => new Promise<void>((resolve) => whenIdle(resolve))

/**
 * The first advice of a run builds tables and number formatters, and runs code that isn't compiled yet, which takes much longer than a
 * frame. Call this when a table opens. It does that work before the first throw, in idle moments of a few milliseconds each.
 */
export async function warmUpAdvice(): Promise<void> {
  await waitUntilIdle()
  diceSets()
  for (const digits of [0, 1]) {
    await waitUntilIdle()
    formatPercent(5, undefined, digits)
  }
  for (const throwsLeft of [0, 1, 2]) {
    for (const calculate of [boxOdds, yahtzeeAdvice]) {
      await waitUntilIdle()
      calculate({}, [1, 2, 3, 4, 6], throwsLeft)
    }
  }
}
