import { refreshGamesHub } from './hub/refreshHub'
import { installMatchEvents } from './match/matchEvents'

/** From now on the hub knows what is played around the person, and matches hear of their events. */
export function startGames(): Promise<boolean> {
  installMatchEvents()
  return refreshGamesHub()
}
