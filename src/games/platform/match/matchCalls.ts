import { apiRequest, hasFields, type WriteOptions } from '#/core/net/request/apiClient'
import { trackWrite } from '#/core/net/request/topics'
import { fieldsOf, itemsOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { gameOf } from '../games'
import { wireId } from '../wireId'
import { changesIn, type GameMatch, type MatchChanges, type MatchStep, matchIn } from './gameMatch'
import { giveUp } from './giveUp'
import { noteRecovery } from './netQuality'
import { sendMatchAction } from './transport'

/** Timeout of an action. The match itself then shows whether it was done. */
const ACTION_TIMEOUT_MS = 12 * SECOND

/** After the timeout, the action isn't repeated, because the user may have chosen another one. */
const postAction = (path: string, json: object, options: Partial<WriteOptions> & { fireAndForget?: true }) =>
  apiRequest(path, { method: 'POST', changes: [], json, signal: AbortSignal.timeout(ACTION_TIMEOUT_MS), ...options })

/** If a response could be cached, browsers delay a request until an identical earlier one has finished, and that one may hang. */
export const FRESH = { cache: 'no-store', reads: [] } as const

async function getMatch(id: number | string, since = -1): Promise<unknown> {
  const startedAt = performance.now()
  const response = await apiRequest(`/games/matches/${wireId(id)}${since >= 0 ? `?since=${since}` : ''}`, FRESH)
  noteRecovery(performance.now() - startedAt)
  return response
}

/** The id may come from a link. */
export const fetchMatch = async (id: number | string, since = -1): Promise<GameMatch> => matchIn(await getMatch(id, since))

export const syncMatch = async (id: number): Promise<GameMatch> =>
  matchIn(await sendMatchAction({ match_id: id, action: 'sync' }, () => getMatch(id)))

export const matchSince = async <Step extends MatchStep>(id: number, version: number): Promise<MatchChanges<Step>> =>
  changesIn<Step>(await sendMatchAction({ match_id: id, action: 'since', version }, () => getMatch(id, version)))

/** Reactions and phrases only make sense at that moment, so they aren't retried. */
const postReaction = (id: number, emoji: string) => postAction(`/games/matches/${wireId(id)}/react`, { emoji }, { fireAndForget: true })

/** `emoji`: the id of a reaction, or a phrase in the format of `toSayPhrase`. */
export const sendMatchReaction = (id: number, emoji: string): Promise<unknown> =>
  sendMatchAction({ match_id: id, action: 'react', emoji }, () => postReaction(id, emoji))

export const actionPath = (game: string, id: number, action: string) =>
  `/games/${gameOf(game)?.calls ?? game}/matches/${wireId(id)}/${action}`

/** Performs one of a game's own actions, such as chess's `play`, over the socket or the API. */
export const playAction = (game: string, id: number, action: string, fields: object = {}): Promise<unknown> =>
  trackWrite(
    () =>
      sendMatchAction({ ...fields, match_id: id, action }, () =>
        postAction(actionPath(game, id, action), fields, { isValidResponse: hasFields }),
      ),
    ['games'],
  )

/** Resigns the match. */
export const leaveMatch = (game: string, id: number): Promise<GameMatch> =>
  giveUp(actionPath(game, id, 'leave'), async () => matchIn(await playAction(game, id, 'leave')))

/** Tells the server whether the user is away from the table. `out`: they have left and mean to stay away. Failures are ignored. */
export async function setMatchAway(game: string, id: number, away = true, out?: boolean): Promise<void> {
  const fields = out === undefined ? { away } : { away, out }
  const overApi = () => postAction(actionPath(game, id, 'away'), fields, { fireAndForget: true, keepalive: true })
  await sendMatchAction({ ...fields, match_id: id, action: 'away' }, overApi).catch(() => {})
}

/** The response to a game's own action: the current match, and the steps that led there. */
export const stepsIn = <Step extends MatchStep>(response: unknown): { match: GameMatch; steps: Step[] } => {
  const { steps, row } = fieldsOf(response)
  return { match: matchIn(response), steps: (steps ? itemsOf(steps) : row ? [row] : []) as Step[] }
}
