import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { isUnknownEndpoint } from '#/core/net/request/failure'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { joinQueue } from '#/games/platform/lobby/queue'
import { type GameMatch, type MatchStep, parseMatch } from '#/games/platform/match/gameMatch'
import { giveUp } from '#/games/platform/match/giveUp'
import { actionPath, FRESH, playAction } from '#/games/platform/match/matchCalls'
import { wireId } from '#/games/platform/wireId'
import { type Fields, fieldsOf, itemsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { NardPair, NardSide } from '../rules/nardBoard'
import type { NardEvent, NardState } from '../rules/nardMatch'
import type { NardStep } from '../rules/nardMoves'
import type { NardStats } from '../rules/nardStats'

/** `next`: the board was set up for another game. */
export type NardTurnEvent = NardEvent | { t: 'next' }

/** An action of a side, or of the server on its behalf. */
export interface NardTurnRow {
  /** Increases by one with each row. */
  version: number
  seat: NardSide
  /** `open`: the match begins. `auto`: the server played because the time was up. */
  action: string
  events: NardTurnEvent[]
}

export interface NardMatch extends GameMatch {
  nard: NardState
  stats: NardStats
  /** The rows after the requested version. */
  rows: NardTurnRow[]
}

const readSide = (value: unknown): NardSide => (value === 1 ? 1 : 0)

/** Null if the state can't be shown on a board. */
function readState(value: unknown): NardState | null {
  const state = fieldsOf(value)
  const board = fieldsOf(state.board)
  const match = fieldsOf(state.match)
  const lies = [board.pts, board.bar, board.off, match.score].every((list) => itemsOf(list).length)
  const runs = textOf(state.phase) && numberOf(fieldsOf(state.cube).value) !== null
  if (!lies || !runs || itemsOf(board.pts).length !== 24) return null
  return {
    ...(value as NardState),
    dice: optionalList(state.dice, 'number'),
    offer: state.offer == null ? null : readSide(state.offer),
    last: (state.last as NardState['last'] | undefined) ?? null,
  }
}

const readRow = (row: Fields): NardTurnRow => ({
  version: numberOf(row.version) ?? 0,
  seat: readSide(row.seat),
  action: textOf(row.action) ?? '',
  events: optionalList<NardTurnEvent>(row.events, 'object'),
})

const readPair = (value: unknown): NardPair => {
  const [light, dark] = optionalList<number>(value, 'number')
  return [light ?? 0, dark ?? 0]
}

function matchIn(reply: unknown): NardMatch {
  const data = fieldsOf(fieldsOf(reply).data)
  const [match, nard] = [parseMatch({ game: 'nard', ...data }), readState(data.nard)]
  if (!match || !nard) throw new Error('the reply holds no match of nard')
  const stats = fieldsOf(data.stats)
  return {
    ...match,
    nard,
    stats: { hits: readPair(stats.hits), doubles: readPair(stats.doubles), turns: readPair(stats.turns) },
    rows: optionalList<Fields>(data.events, 'object').map(readRow),
  }
}

export const fetchNardMatch = async (id: number, since = -1): Promise<NardMatch> =>
  matchIn(await apiRequest(`/games/nard/matches/${wireId(id)}${since >= 0 ? `?since=${since}` : ''}`, FRESH))

export interface NardReply {
  match: NardMatch
  /** The events caused by this call. */
  events: NardTurnEvent[]
}

/** A retry after a lost response has the same idempotency key, so it has no second effect. */
async function sendNardAction(id: number, action: string, json: object): Promise<NardReply> {
  const call = { method: 'POST', changes: ['games'], json, once: true, isValidResponse: hasFields } as const
  const reply = await apiRequest(`/games/nard/matches/${wireId(id)}/${action}`, call)
  return { match: matchIn(reply), events: optionalList<NardTurnEvent>(fieldsOf(reply).events, 'object') }
}

export const rollNard = (id: number, version: number) => sendNardAction(id, 'roll', { version })
export const playNard = (id: number, version: number, steps: readonly NardStep[]) =>
  sendNardAction(id, 'play', { version, steps: steps.map(({ from, to, die }) => ({ from, to, die })) })
export const cubeNard = (id: number, version: number, what: 'double' | 'take' | 'drop') => sendNardAction(id, 'cube', { version, what })

/** Resigns the match. */
export const leaveNardMatch = (id: number): Promise<NardMatch> =>
  giveUp(actionPath('nard', id, 'leave'), async () => matchIn(await playAction('nard', id, 'leave')))

/** Searches for an opponent. Each call continues the search, and returns the match once there is one. */
export const joinNardQueue = (to: number): Promise<GameMatch | null> => joinQueue('nard', { to })

/** Sets the match length for the user's own tables. Null if that has failed. A server without this call decides the length itself. */
export function saveNardLength(to: string): Promise<string | null> {
  const json = { to: Number(to) }
  const call = { method: 'PUT', changes: [], json } as const
  return apiRequest('/games/nard/settings', call).then(
    () => to,
    (error) => (isUnknownEndpoint(error) ? to : null),
  )
}

/** A row and the state after it. */
export interface NardTurn extends MatchStep {
  row: NardTurnRow
  state: NardState
  deadlineAt: number | null
}

export const onNardTurn = (listener: (matchId: number, turn: NardTurn) => void): (() => void) =>
  onRealtimeEvent((_, { name, match_id, version: rawVersion, row: made, state, deadline_at }) => {
    if (name !== 'nard.turn' || typeof match_id !== 'number' || !made) return
    const [now, version] = [readState(state), Number(rawVersion)]
    const row = { ...readRow(fieldsOf(made)), version }
    if (now) listener(match_id, { version, row, state: now, deadlineAt: numberOf(deadline_at) })
  })
