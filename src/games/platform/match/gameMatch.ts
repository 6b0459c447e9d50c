import { type Fields, fieldsOf, idOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { isMe } from '#/people/ownIdentity'
import type { ApiUser } from '#/people/person'
import { gameIdOf } from '../games'
import { readPhrase, type SayPhrase } from '../sayPhrases'

/** `auto`: the server plays for them; `out`: they stepped out; `gone`: nothing is heard of them. */
export type MatchPresence = 'here' | 'auto' | 'away' | 'out' | 'gone'
/** By seat number. */
export type PresenceBySeat = Record<string, MatchPresence>

/** What every game tells of a player. What one tells besides, it names itself, and its stand-in has to send it. */
export interface MatchPlayer {
  seat: number
  /** Nobody: the house plays. */
  user?: ApiUser | null
  presence?: MatchPresence
  /** The house plays in their place. */
  bot?: boolean
}

/** What every game tells of how a match ended for a player. The rest is the game's, in the same way. */
export interface MatchOutcome {
  user_id: number
  coins: number
  xp: number
}

export interface MatchResult {
  players: MatchOutcome[]
  /** The match counts for nobody. */
  void: boolean
}

/** A step of a match: each has the next whole number as its version. The rest is the game's. */
export interface MatchStep {
  version: number
}

/** A match as the server sends it. `board`, `pitch`, `me` and `opponent` are read by the game itself, like what it names besides. */
export interface GameMatch {
  id: number
  game: string
  state: 'waiting' | 'playing' | 'done' | 'void'
  version: number
  players: MatchPlayer[]
  /** When the turn ends, by the server's clock. */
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
  /** Of the table at which it began. */
  code?: unknown
}

export const isMatchOver = ({ state, result }: Pick<GameMatch, 'state' | 'result'>): boolean =>
  state === 'done' || state === 'void' || result !== null

/** Whether there is nothing left for the person to play. The others may go on without who has given up, or has finished before them. */
export const isOverForMe = (match: GameMatch): boolean => isMatchOver(match) || (match.me?.state ?? 'playing') !== 'playing'

/**
 * Where the person plays; null for who looks on, which may be at a match of their own. Nothing of a match without such a seat is theirs
 * to do, to win or to lose.
 */
export function ownSeat({ players, me }: { players: readonly MatchPlayer[]; me?: Fields | null }, watching: boolean): number | null {
  if (watching) return null
  return players.find(({ user }) => user && isMe(user.id))?.seat ?? numberOf(me?.seat)
}

export const presenceOf = (players: readonly MatchPlayer[]): PresenceBySeat =>
  Object.fromEntries(players.flatMap(({ seat, presence }) => (presence ? [[seat, presence]] : [])))

/** What has happened after a version. */
export interface MatchChanges<Step extends MatchStep = MatchStep> {
  /** How far the match is; beyond every step when it has ended in a way that only the match itself tells. */
  version: number
  deadline_at: number | null
  result: MatchResult | null
  events: Step[]
  board?: unknown
}

export function readResult(value: unknown): MatchResult | null {
  if (!value || typeof value !== 'object') return null
  const result = fieldsOf(value)
  return { ...result, players: optionalList<MatchOutcome>(result.players, 'object'), void: result.void === true }
}

const STATES = ['waiting', 'playing', 'done', 'void'] as const

/** Null for what is no match. */
export function readMatch(value: unknown): GameMatch | null {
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
    result: readResult(match.result),
    phrases: optionalList(match.phrases, readPhrase),
    cup_id: idOf(match.cup_id),
  }
}

/** The match in a reply. A reply without one has failed. */
export function matchIn(reply: unknown): GameMatch {
  const match = readMatch(fieldsOf(reply).data)
  if (!match) throw new Error('the reply holds no match')
  return match
}

export function changesIn<Step extends MatchStep>(reply: unknown): MatchChanges<Step> {
  const data = fieldsOf(fieldsOf(reply).data)
  const version = numberOf(data.version)
  if (version === null) throw new Error('the reply holds no changes')
  const result = readResult(data.result)
  const isOver = data.state === 'done' || data.state === 'void'
  return {
    ...data,
    version: isOver && !result ? Number.POSITIVE_INFINITY : version,
    deadline_at: numberOf(data.deadline_at),
    result,
    events: optionalList<Step>(data.events, 'object'),
  }
}
