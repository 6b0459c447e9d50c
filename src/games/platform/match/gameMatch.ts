import { isMe } from '#/account/ownIdentity'
import { serverMsUntil } from '#/core/clock/serverClock'
import { hasFields } from '#/core/net/request/apiClient'
import { type Fields, fieldsOf, idOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { HOUR } from '#/lib/time'
import type { ApiUser } from '#/people/person'
import { gameIdOf } from '../games'
import { gamesState } from '../hub/hubStore'
import { parsePhrase, type SayPhrase } from '../sayPhrases'

/** `auto`: the server plays for them. `out`: they have left the match for now. `gone`: there is no sign of them. */
export type MatchPresence = 'here' | 'auto' | 'away' | 'out' | 'gone'
/** By seat number. */
export type PresenceBySeat = Record<string, MatchPresence>

/** The fields of a player that all games share. Each game declares its further fields itself, and the stand-in server has to send them. */
export interface MatchPlayer {
  seat: number
  /** Empty if the built-in opponent plays. */
  user?: ApiUser | null
  presence?: MatchPresence
  /** The built-in opponent plays in their place. */
  bot?: boolean
}

/** The fields of a player's result that all games share. Each game declares its further fields itself. */
export interface MatchOutcome {
  user_id: number
  coins: number
  xp: number
}

export interface MatchResult {
  players: MatchOutcome[]
  /** The match doesn't count for anyone. */
  void: boolean
}

/** A step of a match. The version increases by one with each step. Each game adds its own fields. */
export interface MatchStep {
  version: number
}

/** A match in the server's format. Each game reads `board`, `pitch`, `me`, `opponent` and its own further fields itself. */
export interface GameMatch {
  id: number
  game: string
  state: 'waiting' | 'playing' | 'done' | 'void'
  version: number
  players: MatchPlayer[]
  /** When the turn ends, in server time. */
  deadline_at: number | null
  started_at?: number | null
  ends_at?: number | null
  result: MatchResult | null
  phrases: SayPhrase[]
  cup_id: string | null
  board?: unknown
  pitch?: unknown
  me?: Fields | null
  opponent?: Fields | null
  /** The code of the table where the match began. */
  code?: unknown
}

export const isMatchOver = ({ state, result }: Pick<GameMatch, 'state' | 'result'>): boolean =>
  state === 'done' || state === 'void' || result !== null

/**
 * Whether the match began at a friend's table or through an invitation. If it was called off, a friend can be asked again. A stranger from
 * the search or a public table can't, because they never came.
 */
export function isArranged({ id, code }: Pick<GameMatch, 'id' | 'code'>): boolean {
  const table = Object.values(gamesState().roomsWire).find(({ match_id }) => match_id === id)
  return idOf(code) !== null && table?.private !== false
}

/** A match that was called off counts for nobody, even if it has no result. */
export const resultOf = ({ state, result }: GameMatch): MatchResult | null =>
  result ?? (state === 'void' ? { players: [], void: true } : null)

/**
 * Whether each move may take a day. Such a match can wait, so nothing else ends for it. In the last hour of a move, only chess matches can
 * be recognised, by their time control.
 */
export const isDailyMatch = ({ deadline_at, board }: Partial<GameMatch>): boolean =>
  serverMsUntil(deadline_at) > HOUR || fieldsOf(board).tc === 'daily'

/** Whether the user has nothing left to play. The others may continue after the user has resigned or finished. */
export const isOverForMe = (match: GameMatch): boolean => isMatchOver(match) || (match.me?.state ?? 'playing') !== 'playing'

/** The user's seat; null for spectators, who may be watching their own match. Without a seat, the user can't act, win or lose. */
export function ownSeat({ players, me }: { players: readonly MatchPlayer[]; me?: Fields | null }, watching: boolean): number | null {
  if (watching) return null
  return players.find(({ user }) => user && isMe(user.id))?.seat ?? numberOf(me?.seat)
}

export const presenceOf = (players: readonly MatchPlayer[]): PresenceBySeat =>
  Object.fromEntries(players.flatMap(({ seat, presence }) => (presence ? [[seat, presence]] : [])))

/** The changes to a match after a version. */
export interface MatchChanges<Step extends MatchStep = MatchStep> {
  /** The match's current version. It is higher than that of every step if the match has ended in a way that only the match itself shows. */
  version: number
  deadline_at: number | null
  result: MatchResult | null
  events: Step[]
  board?: unknown
}

export function parseMatchResult(value: unknown): MatchResult | null {
  if (!hasFields(value)) return null
  const result = fieldsOf(value)
  return { ...result, players: optionalList<MatchOutcome>(result.players, 'object'), void: result.void === true }
}

const STATES = ['waiting', 'playing', 'done', 'void'] as const

/** Null if the value isn't a match. */
export function parseMatch(value: unknown): GameMatch | null {
  const match = fieldsOf(value)
  const [id, game] = [numberOf(match.id), textOf(match.game)]
  if (id === null || !game) return null
  return {
    ...match,
    id,
    game: gameIdOf(game),
    state: STATES.find((state) => state === match.state) ?? 'playing',
    version: numberOf(match.version) ?? 0,
    players: optionalList<MatchPlayer>(match.players, 'object'),
    deadline_at: numberOf(match.deadline_at),
    result: parseMatchResult(match.result),
    phrases: optionalList(match.phrases, parsePhrase),
    cup_id: idOf(match.cup_id),
  }
}

/** The match in a response. Throws if there is none. */
export function matchIn(response: unknown): GameMatch {
  const match = parseMatch(fieldsOf(response).data)
  if (!match) throw new Error('the reply holds no match')
  return match
}

export function changesIn<Step extends MatchStep>(response: unknown): MatchChanges<Step> {
  const data = fieldsOf(fieldsOf(response).data)
  const version = numberOf(data.version)
  if (version === null) throw new Error('the reply holds no changes')
  const result = parseMatchResult(data.result)
  const isOver = data.state === 'done' || data.state === 'void'
  return {
    ...data,
    version: isOver && !result ? Number.POSITIVE_INFINITY : version,
    deadline_at: numberOf(data.deadline_at),
    result,
    events: optionalList<Step>(data.events, 'object'),
  }
}
