import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { watchForMatches } from '#/games/platform/lobby/matchBegun'
import { installMatchEvents } from '#/games/platform/match/matchEvents'

/** From now on the hub knows what is played around the person, and matches hear of their events. */
export function startGames(): Promise<boolean> {
  installMatchEvents()
  watchForMatches()
  return refreshGamesHub()
}
