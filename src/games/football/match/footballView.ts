import { type GameMatch, type MatchResult, ownSeat, type PresenceBySeat, presenceOf } from '../../platform/match/gameMatch'
import type { SayPhrase } from '../../platform/sayPhrases'
import { type FootballState, sideOfSeat } from '../footballState'
import type { FootballSide, Spot } from '../world'
import { type FootballGameMatch, type FootballPlayer, readPitch } from './footballWire'

type PerSide<T> = Record<FootballSide, T>

/** What the screen shows of a match besides its pitch. */
export interface FootballMatchView {
  version: number
  score: PerSide<number>
  turn: FootballSide | null
  /** When the turn ends, by the server's clock like all the times here. */
  deadline: number | null
  startedAt: number | null
  endsAt: number | null
  result: MatchResult | null
  players: readonly FootballPlayer[]
  presence: PresenceBySeat
  state: GameMatch['state']
  phrases: readonly SayPhrase[]
  cup_id: string | null
  /** What a goal earns. */
  coinPerGoal: number | null
}

const optional = (value: unknown): number | null => (typeof value === 'number' ? value : null)

/** Once a match is over nobody may shoot, whatever its last position says. */
export function footballStateOfMatch(match: GameMatch): FootballState {
  const state = readPitch(match.pitch)
  return match.state === 'playing' ? state : { ...state, turn: null, phase: 'finished' }
}

const NO_VIEW: FootballMatchView = {
  version: 0,
  score: { a: 0, b: 0 },
  turn: null,
  deadline: null,
  startedAt: null,
  endsAt: null,
  result: null,
  players: [],
  presence: {},
  state: 'playing',
  phrases: [],
  cup_id: null,
  coinPerGoal: null,
}

export function matchViewOf(match: FootballGameMatch | null): FootballMatchView {
  if (!match) return NO_VIEW
  const { score, turn } = footballStateOfMatch(match)
  const { version, players, state, result, phrases, cup_id } = match
  return {
    version,
    score,
    turn,
    players,
    state,
    result,
    phrases,
    cup_id,
    deadline: match.deadline_at,
    startedAt: optional(match.started_at),
    endsAt: optional(match.ends_at),
    presence: presenceOf(players),
    coinPerGoal: optional(match.coin_per_goal),
  }
}

export interface FootballMatchState {
  /** `gone`: there is no such match, or no way to it. */
  phase: 'booting' | 'playing' | 'over' | 'gone'
  view: FootballMatchView
  /** They look on, even at a match of their own. */
  watching: boolean
  /** A shot is being shown, or waits for its answer. */
  busy: boolean
  /** Where everything stands at rest. */
  bodies: readonly Spot[]
  /** Shots that were seen, and turns that ran out. */
  shots: PerSide<number>
  timeouts: PerSide<number>
}

const isSettled = ({ state }: FootballMatchView) => state === 'done' || state === 'void'
/** Nobody will shoot any more, though what came of it may still be on its way. */
export const isFinished = ({ phase, view }: FootballMatchState): boolean => phase === 'over' || isSettled(view) || view.turn === null

export const playerOf = ({ players }: FootballMatchView, side: FootballSide): FootballPlayer | undefined =>
  players.find(({ seat }) => sideOfSeat(seat) === side)

/** Where the person plays; null for who looks on. */
export function mySideIn({ watching, view }: Pick<FootballMatchState, 'watching' | 'view'>): FootballSide | null {
  const seat = ownSeat(view, watching)
  return seat === null ? null : sideOfSeat(seat)
}
