import { serverNow } from '#/core/clock/serverClock'
import { subscribeLocale } from '#/core/i18n/locale'
import { pick } from '#/core/i18n/translate'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { type Fields, fieldsOf, itemsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { DAY, SECOND } from '#/lib/time'
import { type ApiUser, EMPTY_PERSON, type Person, toPeople } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import type { CatalogueRow } from '../gameCatalogue'
import { gameIdOf } from '../games'
import { serverRowId, useHistoryStore } from '../historyStore'
import { withoutGivenUp } from '../match/giveUp'
import { withTimeout } from '../match/withTimeout'
import type { NearbyScope } from '../nearbyPlayers'
import type { ActiveMatch, Pip } from '../tables'
import { applyOwnedItems } from './applyOwnedItems'
import { withoutDeclined } from './declines'
import { type GameHistoryRow, type GameInvite, gamesState } from './hubStore'
import { parseRooms, roomsFrom } from './rooms'

/** What the user does in games changes these. */
const fetchOwn = (path: string) => apiRequest(path, { reads: ['games'] })

const rowsOf = <Row = Fields>(response: unknown): Row[] => {
  const rows = listOf<Row>(fieldsOf(response).data, 'object')
  if (!rows) throw new Error('the reply holds no list')
  return rows
}

/** The opponent in a match that the others have left. */
const computerOpponent = (): Person => ({ ...EMPTY_PERSON, id: 0, name: pick({ fa: 'کامپیوتر', en: 'Computer' }) })
subscribeLocale(() => {
  const { active, set } = gamesState()
  if (active) set({ active: active.map((match) => (match.opponent.id === 0 ? { ...match, opponent: computerOpponent() } : match)) })
})

export function toActiveMatch(row: Fields): ActiveMatch {
  const pips = itemsOf(row.pips).map((pip): Pip => (pip === 'hit' || pip === 'wrong' ? pip : 'open'))
  return {
    id: String(row.id),
    opponent: toPersonCached(row.opponent as ApiUser | null) ?? computerOpponent(),
    game: gameIdOf(String(row.game)),
    expiresAt: numberOf(row.expires_at) ?? serverNow() + DAY,
    ...(pips.length > 0 && { pips }),
    ...(typeof row.my_turn === 'boolean' && { myTurn: row.my_turn }),
  }
}

const OUTCOMES = ['win', 'lose', 'draw'] as const

export function toHistoryRow(row: Fields): GameHistoryRow {
  const opponent = toPersonCached(row.opponent as ApiUser | null)
  const optionalNumber = (name: string) => {
    const value = numberOf(row[name])
    return value === null ? {} : { [name]: value }
  }
  return {
    id: serverRowId(row.id),
    game: gameIdOf(String(row.game)),
    at: numberOf(row.at) ?? 0,
    outcome: OUTCOMES.find((outcome) => outcome === row.outcome) ?? 'draw',
    ...optionalNumber('place'),
    ...optionalNumber('seats'),
    ...optionalNumber('mine'),
    ...optionalNumber('theirs'),
    opponent: opponent?.name ?? '',
    ...(opponent && { who: opponent.id }),
    photo: opponent?.photos[0] ?? '',
    fallback: opponent?.fallback ?? '',
    coins: numberOf(row.coins) ?? 0,
    xp: numberOf(row.xp) ?? 0,
  }
}

/** A quiz without its opponent can't be shown. */
const canOpenMatch = ({ game, opponent }: ActiveMatch) => game !== 'quiz' || opponent.id !== 0

type News = Partial<ReturnType<typeof gamesState>>

/** Reads data into the hub's store. On failure the old data stays, and nothing is stored if the user has signed out in the meantime. */
async function refreshHubData(fetchUpdates: () => Promise<News>, onFailure: News = { failed: true }): Promise<boolean> {
  const sessionId = currentSessionId()
  try {
    const updates = await fetchUpdates()
    if (sessionId !== currentSessionId()) return false
    gamesState().set({ ...updates, online: true, failed: false })
    return true
  } catch (error) {
    rethrowBug(error)
    // Without an account, nothing has failed, and samples are shown.
    if (hasSession() && sessionId === currentSessionId()) gamesState().set(onFailure)
    return false
  }
}

async function readRooms(): Promise<News> {
  const response = await fetchOwn('/games/rooms')
  return roomsFrom(parseRooms(rowsOf(response)), requestTimeOf(response))
}

async function readInvites(): Promise<GameInvite[]> {
  return withoutDeclined(rowsOf<GameInvite>(await fetchOwn('/games/invites'))).map((invite) => ({ ...invite, game: gameIdOf(invite.game) }))
}

/**
 * Stores each response when it arrives, because later it might undo what the user has done since. Only the running matches come last: once
 * they are known, the rest is too.
 */
async function readHub(): Promise<News> {
  const { set } = gamesState()
  const [active] = await Promise.all([
    fetchOwn('/games/active'),
    fetchOwn('/games/me').then((about) => {
      const me = fieldsOf(about)
      set({ me })
      applyOwnedItems(me)
    }),
    readRooms().then(set),
    readInvites().then((invites) => set({ invites })),
  ])
  return { active: withoutGivenUp(rowsOf(active).map(toActiveMatch).filter(canOpenMatch)) }
}

/** Reads the user's own data about games. Simultaneous callers share one request. */
export const refreshGamesHub = dedupe(() => refreshHubData(readHub))

const MAX_CHECK_MS = 3 * SECOND

/** Whether it is no longer the user's turn, because they have moved on another phone. False if the server doesn't respond soon. */
export async function hasMovedElsewhere(matchId: string): Promise<boolean> {
  await withTimeout(refreshGamesHub.runAgain(), MAX_CHECK_MS).catch(() => {})
  return gamesState().active?.find(({ id }) => id === matchId)?.myTurn === false
}

/** Whether an invitation to a game can no longer be answered. False if the server doesn't respond soon. */
export async function isInviteOver(inviteId: string): Promise<boolean> {
  const isRead = await withTimeout(refreshGamesHub.runAgain(), MAX_CHECK_MS).catch(() => false)
  return isRead && !gamesState().invites.some(({ id }) => String(id) === inviteId)
}

export const refreshRooms = () => refreshHubData(readRooms, {})

/** A game without ratings has no average. */
function toCatalogueRow(row: CatalogueRow): CatalogueRow {
  const { avg, count } = fieldsOf(row.rating)
  const stars = numberOf(avg)
  return { ...row, rating: stars ? { avg: stars, count: numberOf(count) ?? 0 } : null }
}

export const refreshCatalogue = dedupe(() =>
  refreshHubData(async () => {
    const catalogueRows = rowsOf<CatalogueRow>(await apiRequest('/games', { reads: [] })).map(toCatalogueRow)
    return { catalogueRows, catalogue: Object.fromEntries(catalogueRows.map(({ id, players }) => [id, players ?? 0])) }
  }),
)

const SCOPES: NearbyScope[] = ['near', 'city', 'everywhere']

export const refreshNearbyPlayers = () =>
  refreshHubData(
    async () => {
      const response = await apiRequest('/around?limit=8&scope=near&peek=1', { reads: [] })
      const scope = textOf(fieldsOf(fieldsOf(response).meta).scope)
      return { nearby: toPeople(rowsOf(response)), nearbyScope: SCOPES.find((known) => known === scope) ?? 'everywhere', nearbyLost: false }
    },
    { failed: true, nearbyLost: true },
  )

/**
 * A match that ended without this phone may have brought coins or XP, so the balances are read again. Those read at startup already include
 * older matches.
 */
function refreshHoldingsIfPaid(before: GameHistoryRow[] | null, history: GameHistoryRow[]): void {
  const since = before ? (before[0]?.at ?? 0) : serverNow() - performance.now()
  const knownIds = new Set(useHistoryStore.getState().entries.map(({ id }) => id))
  if (history.some(({ id, at, coins, xp }) => at > since && coins + xp > 0 && !knownIds.has(id))) refreshHoldings()
}

export const refreshGameHistory = () =>
  refreshHubData(async () => {
    const history = rowsOf(await fetchOwn('/games/history?limit=50')).map(toHistoryRow)
    // An unchanged list stays the same object, so that listeners for finished games aren't called.
    const { history: before } = gamesState()
    refreshHoldingsIfPaid(before, history)
    return { history: JSON.stringify(before) === JSON.stringify(history) ? before : history }
  })
