import { type Fields, fieldsOf, itemsOf, numberOf } from '#/lib/readFields'
import type { GameMatch, MatchOutcome, MatchPlayer, MatchStep } from '../../platform/match/gameMatch'
import type { FootballKit } from '../kitCatalogue'
import type { FootballState } from '../rules/footballState'
import { normalizeFormation } from '../rules/formations'
import { type FootballSide, kickoffWorld, type Spot, worldPositions } from '../rules/world'

type PerSide<T> = Record<FootballSide, T>

/** The state after a turn, without the fields that turns never change. */
type AfterTurn = Omit<FootballState, 'engine' | 'formations'>

/** A finished turn. A shot is sent as its disc and two integers, from which every phone calculates the rest. */
export interface FootballTurn extends MatchStep {
  seat: number
  kind: 'shot' | 'timeout' | 'end' | 'forfeit'
  disc: number | null
  ix: number | null
  iy: number | null
  /** The side that has scored. */
  goal: FootballSide | null
  after: AfterTurn
}

export interface FootballPlayer extends MatchPlayer {
  side?: FootballSide
  kit?: Partial<FootballKit> | null
}

export interface FootballGameMatch extends GameMatch {
  coin_per_goal?: number
}

/** The result of one player. */
export interface FootballResultRow extends MatchOutcome {
  outcome?: 'win' | 'lose' | 'draw'
  /** The player has left, or missed three turns. */
  forfeit?: boolean
  /** The built-in opponent played for them. */
  bot?: boolean
}

const readSide = (value: unknown): FootballSide | null => (value === 'a' || value === 'b' ? value : null)

const readCounts = (value: unknown): PerSide<number> => {
  const { a, b } = fieldsOf(value)
  return { a: numberOf(a) ?? 0, b: numberOf(b) ?? 0 }
}

/** Reads the positions of all bodies. Returns null if any is missing. */
function readBodies(value: unknown): Spot[] | null {
  const bodies = itemsOf(value).flatMap((spot): Spot[] => {
    const [x, y] = itemsOf(spot).map(numberOf)
    return x == null || y == null ? [] : [[x, y]]
  })
  return bodies.length === 11 ? bodies : null
}
export const isPitch = (value: unknown): boolean => readBodies(fieldsOf(value).bodies) !== null

function readAfter(after: Fields): AfterTurn {
  return {
    bodies: readBodies(after.bodies) ?? worldPositions(kickoffWorld()),
    score: readCounts(after.score),
    turn: readSide(after.turn),
    phase: after.phase === 'finished' ? 'finished' : 'aiming',
    kickoff: readSide(after.kickoff) ?? 'a',
    turns: numberOf(after.turns) ?? 0,
    timeouts: readCounts(after.timeouts),
    misses: readCounts(after.misses),
  }
}

/** Reads the `pitch` field of a match. */
export function parsePitch(value: unknown): FootballState {
  const pitch = fieldsOf(value)
  const { a, b } = fieldsOf(pitch.formations)
  return {
    engine: numberOf(pitch.engine) ?? 1,
    ...readAfter(pitch),
    ...(pitch.formations ? { formations: { a: normalizeFormation(a), b: normalizeFormation(b) } } : {}),
  }
}

const KINDS = ['shot', 'timeout', 'end', 'forfeit'] as const

/** Returns null for an invalid turn. */
export function parseTurn(value: unknown): FootballTurn | null {
  const turn = fieldsOf(value)
  const [version, seat] = [numberOf(turn.version), numberOf(turn.seat)]
  const kind = KINDS.find((known) => known === turn.kind)
  if (version === null || seat === null || !kind || !turn.after) return null
  return {
    version,
    seat,
    kind,
    goal: readSide(turn.goal),
    after: readAfter(fieldsOf(turn.after)),
    disc: numberOf(turn.disc),
    ix: numberOf(turn.ix),
    iy: numberOf(turn.iy),
  }
}
