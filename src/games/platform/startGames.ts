import { refreshGamesHub } from './hub/refreshHub'
import { watchForMatches } from './lobby/matchBegun'
import { installMatchEvents } from './match/matchEvents'

/** From now on the hub knows what is played around the person, and matches hear of their events. */
export function startGames(): Promise<boolean> {
  installMatchEvents()
  watchForMatches()
  return refreshGamesHub()
}
