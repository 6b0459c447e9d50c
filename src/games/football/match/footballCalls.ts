import { apiRequest } from '#/core/net/apiClient'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { type GameMatch, type MatchChanges, matchIn, type PresenceBySeat, readMatch } from '../../platform/match/gameMatch'
import { leaveMatch, matchSince, playAction, setMatchAway, syncMatch } from '../../platform/match/matchCalls'
import { type FootballTurn, readTurn } from './footballWire'

/**
 * Looks for an opponent, and asks again: the match, or null while nobody has come. A refusal is an `ApiError`, whose code begins
 * with `cup` where the cup isn't open to the person.
 */
export async function joinFootballQueue(cupId?: number | string | null): Promise<GameMatch | null> {
  const json = cupId === null || cupId === undefined ? {} : { cup_id: cupId }
  const { status, data } = fieldsOf(await apiRequest('/games/football/queue', { method: 'POST', json }))
  return status === 'matched' ? readMatch(data) : null
}

export async function leaveFootballQueue(): Promise<void> {
  await apiRequest('/games/football/queue', { method: 'DELETE' }).catch(() => {})
}

let preloaded: GameMatch | null = null

/** Hands a match that was just found to the match screen, which can so show it at once. Call it right before navigating there. */
export function setFootballPreload(match: GameMatch | null): void {
  preloaded = match
}

/** Once. With an id: only that match. */
export function takeFootballPreload(id: number | null = null): GameMatch | null {
  const held = preloaded
  preloaded = null
  return held && (id === null || held.id === id) ? held : null
}

/** A shot of one's own. `version`: the match that it was aimed at. */
export async function footballShot(
  id: number,
  disc: number,
  ix: number,
  iy: number,
  version: number,
): Promise<{ turn: FootballTurn | null; match: GameMatch }> {
  const reply = await playAction('football', id, 'shot', { disc, ix, iy, version })
  return { turn: readTurn(fieldsOf(reply).turn), match: matchIn(reply) }
}

export const syncFootballMatch = (id: number): Promise<GameMatch> => syncMatch(id)
/** Gives the match up. */
export const leaveFootballMatch = (id: number): Promise<GameMatch> => leaveMatch('football', id)
export const setFootballAway = (id: number, away: boolean): Promise<void> => setMatchAway('football', id, away)

export interface FootballChanges extends Omit<MatchChanges, 'events'> {
  events: FootballTurn[]
  endsAt: number | null
  state: GameMatch['state']
}

/** The turns after a version, and the match as it stands. */
export async function footballSince(id: number, version: number): Promise<FootballChanges> {
  const changes = await matchSince(id, version)
  const { ends_at, state } = fieldsOf(changes)
  return {
    ...changes,
    events: changes.events.map(readTurn).filter((turn) => turn !== null),
    endsAt: numberOf(ends_at),
    state: state === 'done' || state === 'void' ? state : 'playing',
  }
}

/** What is told with a turn. Only what is told is there. */
export interface TurnNews {
  deadlineAt: number | null
  endsAt?: number | null
  presence?: PresenceBySeat
}

/** Turns of every football match that is followed: whoever listens looks for their own. Gives back what ends it. */
export const onFootballTurn = (listener: (matchId: number, turn: FootballTurn, news: TurnNews) => void): (() => void) =>
  onRealtimeEvent((_, event) => {
    if (event.name !== 'football.turn') return
    const turn = readTurn(event.turn)
    if (!turn) return
    listener(Number(event.match_id), turn, {
      deadlineAt: numberOf(event.deadline_at),
      endsAt: numberOf(event.ends_at),
      ...(event.presence ? { presence: event.presence as PresenceBySeat } : {}),
    })
  })
