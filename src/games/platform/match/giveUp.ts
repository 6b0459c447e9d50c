import { isRefusal } from '#/core/net/request/apiErrors'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { perUserMemory } from '#/core/storage/persistedStore'
import { SECOND } from '#/lib/time'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { gamesState } from '../hub/hubStore'
import type { ActiveMatch } from '../tables'
import { alertResignationPending } from './matchAlerts'
import { withTimeout } from './withTimeout'

const MAX_WAIT_MS = 5 * SECOND

/** The paths of all resignations in this run that the server hasn't refused. */
const resignedPaths = perUserMemory(() => new Set<string>())

const leaving = queuedWrite<string>('match.leave', {
  changes: ['games'],
  call: (path) => ({ path, json: {} }),
  dedupeKey: (path) => path,
  onSuccess: refreshHoldings,
  onRefused: (path) => resignedPaths().delete(path),
})

/** The matches that continue. A list that was requested before the server got a resignation still contains the resigned match. */
export function withoutGivenUp(matches: readonly ActiveMatch[]): ActiveMatch[] {
  const paths = [...resignedPaths(), ...leaving.pending().map(({ data }) => data)]
  return matches.filter(({ id }) => !paths.some((path) => path.includes(`/${id}/`)))
}

/**
 * Resigns a match: `sendRequest` tells the server. Without a response this fails soon, so that the user isn't held at the table. The user
 * is then told, and the resignation is sent later. `path`: the API path of the same call. `isLoss`: false before the match has begun.
 */
export async function giveUp<T>(path: string, sendRequest: () => Promise<T>, isLoss = true): Promise<T> {
  const resigned = resignedPaths().add(path)
  try {
    const left = await withTimeout(sendRequest(), MAX_WAIT_MS)
    refreshHoldings()
    return left
  } catch (error) {
    if (isRefusal(error)) resigned.delete(path)
    else {
      void leaving.enqueue(path)
      const { active, set } = gamesState()
      if (active) set({ active: withoutGivenUp(active) })
      if (isLoss) alertResignationPending()
    }
    throw error
  }
}
