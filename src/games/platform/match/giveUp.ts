import { isRefusal } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { ownMemory } from '#/lib/keptStore'
import { DAY, SECOND } from '#/lib/time'
import { readHoldings } from '#/rewards/readHoldings'
import { gamesState } from '../hub/hubStore'
import type { ActiveMatch } from '../tables'
import { inTime } from './inTime'
import { sayLeftLater } from './sayOfMatch'

const LONGEST_WAIT_MS = 5 * SECOND

const leaving = deedKind<string>('match.leave', {
  call: (path) => ({ path, json: {} }),
  about: (path) => path,
  done: readHoldings,
  life: DAY,
})

/** What the server is being told at this moment. */
const asked = ownMemory(() => new Set<string>())

/** Those that go on: the server may name one that was given up until it has heard of that. */
export function withoutGivenUp(matches: readonly ActiveMatch[]): ActiveMatch[] {
  const paths = [...asked(), ...leaving.waiting().map(({ data }) => data)]
  return matches.filter(({ id }) => !paths.some((path) => path.includes(`/${id}/`)))
}

/**
 * Gives a match up: `ask` says so to the server. Where no answer comes this fails soon, so that nobody is kept at a table; the person is
 * told, and the server hears of it later. `path`: of the same call over the API.
 */
export async function giveUp<T>(path: string, ask: () => Promise<T>): Promise<T> {
  const now = asked().add(path)
  try {
    const left = await inTime(ask(), LONGEST_WAIT_MS)
    readHoldings()
    return left
  } catch (error) {
    if (!isRefusal(error)) {
      void leaving.tell(path)
      const { active, set } = gamesState()
      if (active) set({ active: withoutGivenUp(active) })
      sayLeftLater()
    }
    throw error
  } finally {
    now.delete(path)
  }
}
