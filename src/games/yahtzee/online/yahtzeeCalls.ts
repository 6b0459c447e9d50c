import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { type GameMatch, matchIn, parseMatch } from '#/games/platform/match/gameMatch'
import { giveUp } from '#/games/platform/match/giveUp'
import { actionPath, fetchMatch } from '#/games/platform/match/matchCalls'
import { wireId } from '#/games/platform/wireId'
import { numberOf, textOf } from '#/lib/readFields'
import type { YahtzeeBox } from '../rules/yahtzeeScore'

async function sendYahtzeeAction(id: number, action: string, json?: object, idempotencyKey?: string): Promise<GameMatch> {
  const call = { method: 'POST', changes: ['games'], json, once: true, isValidResponse: hasFields, idempotencyKey } as const
  return matchIn(await apiRequest(`/games/yahtzee/matches/${wireId(id)}/${action}`, call))
}

/** The same `key` always returns the same throw, even if the first response was lost. */
export const yahtzeeRoll = (id: number, round: number, held: readonly boolean[], key?: string) =>
  sendYahtzeeAction(id, 'roll', { round, held }, key)
export const yahtzeeScore = (id: number, round: number, box: YahtzeeBox, key?: string) =>
  sendYahtzeeAction(id, 'score', { round, box }, key)
export const leaveYahtzeeMatch = (id: number) => giveUp(actionPath('yahtzee', id, 'leave'), () => sendYahtzeeAction(id, 'leave'))
export const fetchYahtzeeMatch = (id: number | string): Promise<GameMatch> => fetchMatch(id)

interface YahtzeeEvent {
  /** `lapsed`: the time was up, and the server has filled a box. */
  what: string
  /** The player that the event is about. */
  seat: number
  version: number
  match: GameMatch
}

/** Listens to the events of a match. Returns a function that stops this. */
export const onYahtzeeEvent = (matchId: number, listener: (event: YahtzeeEvent) => void): (() => void) =>
  onRealtimeEvent((_, event) => {
    if (event.name !== 'match.yahtzee' || event.match_id !== matchId) return
    const match = parseMatch(event.match)
    if (match)
      listener({ what: textOf(event.what) ?? 'rolled', seat: numberOf(event.seat) ?? -1, version: numberOf(event.version) ?? 0, match })
  })
