import { serverNow } from '#/core/clock/serverClock'
import { useLoad } from '#/core/net/reading/useLoad'
import { cupStatus } from '#/core/rules/cups'
import { seekPath } from '#/games/platform/gamePaths'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { syncCup } from '../competitionApi'
import { cupMatchesLeft } from './cup'
import { cupById } from './cupSchedule'
import { useCupStore } from './cupStore'

export const cupPath = (id: string): string => `/cup/${encodeURIComponent(id)}`

/** Whether another match of the user would count for the cup. */
export function hasCupGamesLeft(id: string): boolean {
  const cup = cupById(id)
  const entry = useCupStore.getState().entries[id]
  return !cup || (cupStatus(cup, serverNow()) === 'open' && cupMatchesLeft(cup, entry ?? { matches: [] }) > 0)
}

/** "Play again" after a match of a cup: the next opponent, or the cup's page if no other match would count. Undefined without a cup. */
export function useCupRematch(game: string, id: string | null): (() => void) | undefined {
  const navigate = useNavigate()
  useLoad(id !== null && (() => syncCup(id)), [id])
  if (id === null) return undefined
  return () => navigate(hasCupGamesLeft(id) ? seekPath(game, id) : cupPath(id), { replace: true })
}
