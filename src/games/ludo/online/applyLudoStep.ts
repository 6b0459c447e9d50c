import { applyLudoRoll, type LudoEvent, type LudoResult, moveLudoPawn } from '../rules/ludoRules'
import type { LudoState } from '../rules/ludoState'

/** One step of an online game, as decided by the server. */
export interface LudoStep {
  /** Increases by one with each step. */
  version: number
  seat: number
  /** Null for a roll. */
  pawn: number | null
  /** `forfeit` if the player has resigned. */
  action: string
  events: LudoEvent[]
}

/**
 * Replays a server step. Returns null if the step contains no roll value, or moves a pawn that can't move here. The local board then
 * differs from the server's, and the whole match must be reloaded.
 */
export function applyLudoStep(state: LudoState, step: LudoStep): LudoResult | null {
  if (step.action === 'forfeit') return { state, events: [] }
  if (step.pawn === null) {
    const roll = step.events.find((event) => event.t === 'roll')
    return roll ? applyLudoRoll(state, roll.value) : null
  }
  const moved = moveLudoPawn(state, step.pawn)
  if (moved.events.length === 0) return null
  return { state: moved.state, events: moved.events.map((event) => withBounty(event, step.events)) }
}

function withBounty(event: LudoEvent, events: LudoEvent[]): LudoEvent {
  if (event.t !== 'capture') return event
  const same = events.find((other) => other.t === 'capture' && other.victim === event.victim && other.pawn === event.pawn)
  return same?.t === 'capture' && typeof same.coins === 'number' ? { ...event, coins: same.coins } : event
}
