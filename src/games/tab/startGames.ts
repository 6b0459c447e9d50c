import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { watchForMatches } from '#/games/platform/lobby/announceMatch'
import { installMatchEvents } from '#/games/platform/match/matchEvents'

/** Starts listening to the events of matches, and loads the hub's data. */
export function startGames(): Promise<boolean> {
  installMatchEvents()
  watchForMatches()
  return refreshGamesHub()
}
