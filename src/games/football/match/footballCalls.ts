import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { askQueue, leaveQueue } from '../../platform/lobby/queue'
import type { MatchWord } from '../../platform/match/followMatch'
import { type GameMatch, type MatchChanges, type MatchStep, matchIn, type PresenceBySeat } from '../../platform/match/gameMatch'
import { leaveMatch, matchSince, playAction, setMatchAway, syncMatch } from '../../platform/match/matchCalls'
import { type FootballTurn, isPitch, readTurn } from './footballWire'

/**
 * Looks for an opponent, and asks again: the match, or null while nobody has come. A refusal is an `ApiError`, whose code begins
 * with `cup` where the cup isn't open to the person.
 */
export const joinFootballQueue = (cupId?: string | null): Promise<GameMatch | null> =>
  askQueue('football', cupId === null || cupId === undefined ? {} : { cup_id: cupId })
export const leaveFootballQueue = () => leaveQueue('football')

export { holdMatch as setFootballPreload, takeHeldMatch as takeFootballPreload } from '../../platform/match/heldMatch'

/** A turn with what was told with it. */
export interface FootballStep extends MatchStep {
  turn: FootballTurn
  news: TurnNews
}

/** A shot of one's own. `version`: the match that it was aimed at. */
export async function footballShot(id: number, disc: number, ix: number, iy: number, version: number): Promise<MatchWord<FootballStep>> {
  const reply = await playAction('football', id, 'shot', { disc, ix, iy, version })
  const [turn, { deadline_at: deadlineAt, ends_at, result }] = [readTurn(fieldsOf(reply).turn), matchIn(reply)]
  const news = { deadlineAt, endsAt: numberOf(ends_at) }
  return { steps: turn ? [{ version: turn.version, turn, news }] : [], deadlineAt, result }
}

/** The whole match. It throws for one without a pitch. */
export async function syncFootballMatch(id: number): Promise<GameMatch> {
  const match = await syncMatch(id)
  if (!isPitch(match.pitch)) throw new Error('the reply holds no pitch')
  return match
}

/** Gives the match up. */
export const leaveFootballMatch = (id: number): Promise<GameMatch> => leaveMatch('football', id)
export const setFootballAway = (id: number, away: boolean): Promise<void> => setMatchAway('football', id, away)

interface FootballChanges extends Omit<MatchChanges, 'events'> {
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
