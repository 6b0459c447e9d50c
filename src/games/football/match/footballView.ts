import { type GameMatch, isArranged, type MatchResult, ownSeat, type PresenceBySeat, presenceOf } from '../../platform/match/gameMatch'
import type { SayPhrase } from '../../platform/sayPhrases'
import { type FootballState, sideOfSeat } from '../rules/footballState'
import type { FootballSide, Spot } from '../rules/world'
import { type FootballGameMatch, type FootballPlayer, parsePitch } from './footballWire'

type PerSide<T> = Record<FootballSide, T>

/** The visible data of a match, except for its pitch. */
export interface FootballMatchView {
  version: number
  score: PerSide<number>
  turn: FootballSide | null
  /** End of the turn, in server time like all times here. */
  deadline: number | null
  startedAt: number | null
  endsAt: number | null
  result: MatchResult | null
  players: readonly FootballPlayer[]
  presence: PresenceBySeat
  state: GameMatch['state']
  phrases: readonly SayPhrase[]
  cup_id: string | null
  isArranged: boolean
  /** Coins for each goal. */
  coinPerGoal: number | null
}

const numberOrNull = (value: unknown): number | null => (typeof value === 'number' ? value : null)

/** In a finished match nobody may shoot, even if its last position names a side. */
export function footballStateOfMatch(match: GameMatch): FootballState {
  const state = parsePitch(match.pitch)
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
  isArranged: false,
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
    isArranged: isArranged(match),
    deadline: match.deadline_at,
    startedAt: numberOrNull(match.started_at),
    endsAt: numberOrNull(match.ends_at),
    presence: presenceOf(players),
    coinPerGoal: numberOrNull(match.coin_per_goal),
  }
}

export interface FootballMatchState {
  /** `gone`: the match doesn't exist or can't be reached. */
  phase: 'booting' | 'playing' | 'over' | 'gone'
  view: FootballMatchView
  /** The user only watches, even if it is their own match. */
  watching: boolean
  /** A shot is playing, or waits for the server's response. */
  busy: boolean
  /** Positions at rest. */
  bodies: readonly Spot[]
  /** Shots that were played, and missed turns. */
  shots: PerSide<number>
  timeouts: PerSide<number>
}

const isSettled = ({ state }: FootballMatchView) => state === 'done' || state === 'void'
/** No more shots are possible, although the result may still be missing. */
export const isFinished = ({ phase, view }: FootballMatchState): boolean => phase === 'over' || isSettled(view) || view.turn === null

export const playerOf = ({ players }: FootballMatchView, side: FootballSide): FootballPlayer | undefined =>
  players.find(({ seat }) => sideOfSeat(seat) === side)

/** The user's side; null for spectators. */
export function mySideIn({ watching, view }: Pick<FootballMatchState, 'watching' | 'view'>): FootballSide | null {
  const seat = ownSeat(view, watching)
  return seat === null ? null : sideOfSeat(seat)
}

/** Who may shoot now, and what else the screen of a match needs to know. */
export function turnOf(state: FootballMatchState) {
  const { phase, busy, view } = state
  const mySide = mySideIn(state)
  const finished = isFinished(state)
  const runs = phase === 'playing' && !finished
  const shooter = runs && !busy ? view.turn : null
  return {
    finished,
    runs,
    mySide,
    /** The side at the bottom of a portrait pitch. */
    own: mySide ?? 'a',
    /** Null while a shot is playing. */
    shooter,
    deadline: shooter && view.deadline,
    isMyTurn: shooter !== null && shooter === mySide,
  }
}
