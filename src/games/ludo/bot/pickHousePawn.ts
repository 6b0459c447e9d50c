import { ludoRandom } from '../rules/ludoRandom'
import { movablePawns } from '../rules/ludoRules'
import type { LudoState } from '../rules/ludoState'

/**
 * The pawn that a built-in opponent moves, or that is moved for a player who has missed the turn. The same state always gives the same
 * pawn.
 */
export function pickHousePawn(state: LudoState): number | null {
  const pawns = movablePawns(state)
  const [fraction] = ludoRandom((state.rng ^ 0x5f356495) >>> 0)
  return pawns[Math.floor(fraction * pawns.length)] ?? null
}
