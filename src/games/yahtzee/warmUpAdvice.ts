import { diceSets } from './diceSets'
import { boxOdds, yahtzeeAdvice } from './yahtzeeAdvice'

const idle = () =>
  new Promise<unknown>((resolve) => ('requestIdleCallback' in globalThis ? requestIdleCallback(resolve) : setTimeout(resolve, 50)))

/**
 * A session's first advice builds the tables and runs code that isn't compiled yet: some 30 ms on a slow phone.
 * Call this when a table opens: it has done that in idle moments, a few milliseconds each, before the first throw.
 */
export async function warmUpAdvice(): Promise<void> {
  await idle()
  diceSets()
  for (const throwsLeft of [0, 1, 2]) {
    for (const ask of [boxOdds, yahtzeeAdvice]) {
      await idle()
      ask({}, [1, 2, 3, 4, 6], throwsLeft)
    }
  }
}
