import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { joinQueue } from '../../platform/lobby/queue'
import type { MatchUpdate } from '../../platform/match/followMatch'
import { type GameMatch, type MatchChanges, type MatchStep, matchIn, type PresenceBySeat } from '../../platform/match/gameMatch'
import { leaveMatch, matchSince, playAction, syncMatch } from '../../platform/match/matchCalls'
import { type FootballTurn, isPitch, parseTurn } from './footballWire'

/**
 * Looks for an opponent. Returns the match, or null if there is no opponent yet and the caller must try again. A refusal is an `ApiError`,
 * whose code begins with `cup` if the user can't play in this cup.
 */
export const joinFootballQueue = (cupId?: string | null): Promise<GameMatch | null> =>
  joinQueue('football', cupId === null || cupId === undefined ? {} : { cup_id: cupId })

/** A turn with the changes that the server sent with it. */
export interface FootballStep extends MatchStep {
  turn: FootballTurn
  updates: TurnUpdates
}

/** Sends the user's shot. `version`: the match version at which it was aimed. */
export async function footballShot(id: number, disc: number, ix: number, iy: number, version: number): Promise<MatchUpdate<FootballStep>> {
  const reply = await playAction('football', id, 'shot', { disc, ix, iy, version })
  const [turn, { deadline_at: deadlineAt, ends_at, result }] = [parseTurn(fieldsOf(reply).turn), matchIn(reply)]
  const updates = { deadlineAt, endsAt: numberOf(ends_at) }
  return { steps: turn ? [{ version: turn.version, turn, updates }] : [], deadlineAt, result }
}

/** Loads the whole match. Throws if the response contains no pitch. */
export async function syncFootballMatch(id: number): Promise<GameMatch> {
  const match = await syncMatch(id)
  if (!isPitch(match.pitch)) throw new Error('the reply holds no pitch')
  return match
}

/** Resigns. */
export const leaveFootballMatch = (id: number): Promise<GameMatch> => leaveMatch('football', id)

interface FootballChanges extends Omit<MatchChanges, 'events'> {
  events: FootballTurn[]
  endsAt: number | null
  state: GameMatch['state']
}

/** Loads the turns after a version, and the current state of the match. */
export async function footballSince(id: number, version: number): Promise<FootballChanges> {
  const changes = await matchSince(id, version)
  const { ends_at, state } = fieldsOf(changes)
  return {
    ...changes,
    events: changes.events.map(parseTurn).filter((turn) => turn !== null),
    endsAt: numberOf(ends_at),
    state: state === 'done' || state === 'void' ? state : 'playing',
  }
}

/** Changes that the server sent with a turn. Missing fields haven't changed. */
export interface TurnUpdates {
  deadlineAt: number | null
  endsAt?: number | null
  presence?: PresenceBySeat
}

/**
 * Called for turns in every football match that the app follows, so listeners must check the match id. Returns a function that removes the
 * listener.
 */
export const onFootballTurn = (listener: (matchId: number, turn: FootballTurn, updates: TurnUpdates) => void): (() => void) =>
  onRealtimeEvent((_, event) => {
    if (event.name !== 'football.turn') return
    const turn = parseTurn(event.turn)
    if (!turn) return
    listener(Number(event.match_id), turn, {
      deadlineAt: numberOf(event.deadline_at),
      endsAt: numberOf(event.ends_at),
      ...(event.presence ? { presence: event.presence as PresenceBySeat } : {}),
    })
  })
