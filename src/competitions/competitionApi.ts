import { serverNow } from '#/core/clock/serverClock'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf } from '#/core/net/request/failure'
import type { Topic } from '#/core/net/request/topics'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { currentSessionId, hasSession } from '#/core/session/tokens'
import { gamesState } from '#/games/platform/hub/hubStore'
import { fieldsOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { buy, type NotBought } from '#/rewards/buy'
import { requestPayment } from '#/rewards/walletStore'
import { diffBoardNews, keepBoardNews } from './boardNews'
import { useCompetitions } from './competitionsStore'
import { cupBoardFromWire, cupEntryFromWire, cupFromWire } from './cups/cup'
import { useCupStore } from './cups/cupStore'
import { leagueFromWire } from './leagues/league'
import { useLeagueStore } from './leagues/leagueStore'
import { parseUser } from './parseUser'
import { useChallengesStore } from './paths/challengesStore'
import { awardsFromWire, monthsFromWire, type RankPeriod, rankingFromWire } from './rankingBoard'

const readRows = (response: unknown) => readList<object>(fieldsOf(response).data, 'object')

/** Loads a path into the stores. Returns false without a session or a response, and changes nothing then. */
async function loadInto(path: string, reads: readonly Topic[], into: (response: unknown) => void): Promise<boolean> {
  try {
    into(await apiRequest(path, { reads }))
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

/**
 * The same, and also tells the games' screens whether the server can be reached. Without an account, the phone has competitions of its own,
 * and there is nothing to load.
 */
async function loadAndReportStatus(path: string, reads: readonly Topic[], into: (response: unknown) => void): Promise<boolean> {
  const hasLoaded = await loadInto(path, reads, into)
  if (!hasSession()) return true
  gamesState().set(hasLoaded ? { online: true, failed: false } : { failed: true })
  return hasLoaded
}

const byId = <T>(list: readonly (readonly [string, T] | null)[]): Record<string, T> =>
  Object.fromEntries(list.filter((entry) => entry !== null))

const cupBoards = () => useCompetitions.getState().cupBoards

/** Loads all cups and the user's entries. */
export async function syncCups(): Promise<boolean> {
  const sessionId = currentSessionId()
  const hasLoaded = await loadAndReportStatus('/cups', ['cups'], (response) => {
    const rows = readRows(response).map(fieldsOf)
    const cups = rows.map(cupFromWire).filter((cup) => cup !== null)
    const podiums = rows.map(({ id, podium }) => (podium ? ([String(id), optionalList(podium, parseUser)] as const) : null))
    const entries = rows.map(({ entry }) => cupEntryFromWire(entry)).filter((entry) => entry !== null)
    // A finished cup that was opened by its link may be missing in the list.
    const opened = Object.values(useCompetitions.getState().cups ?? {}).filter(
      ({ id, endsAt }) => id in cupBoards() && endsAt <= serverNow(),
    )
    useCompetitions.setState(({ cupPodiums }) => ({
      cups: byId([...opened, ...cups].map((cup) => [cup.id, cup])),
      cupPodiums: { ...cupPodiums, ...byId(podiums) },
      cupsLost: false,
    }))
    useCupStore.setState(({ entries: known }) => ({
      entries: byId([...opened.flatMap(({ id }) => known[id] ?? []), ...entries].map((entry) => [entry.cupId, entry])),
    }))
  })
  if (!hasLoaded && sessionId === currentSessionId()) useCompetitions.setState(({ cupsLost }) => ({ cupsLost: cupsLost ?? true }))
  return hasLoaded
}

const cupPath = (id: string, action = '') => `/cups/${encodeURIComponent(id)}${action}`

type CupReading = 'read' | 'gone' | 'lost'

/** Loads one cup with its standings. `gone`: the server doesn't have it, or doesn't show it to this user. */
export async function fetchCup(id: string): Promise<CupReading> {
  try {
    const { data, board } = fieldsOf(await apiRequest(cupPath(id), { reads: ['cups'] }))
    const cup = cupFromWire(data)
    if (!cup) throw new InvalidResponseError('the reply holds no cup')
    useCompetitions.setState(({ cups, cupBoards }) => ({
      cups: { ...cups, [id]: cup },
      cupBoards: { ...cupBoards, [id]: cupBoardFromWire(board) },
    }))
    const entry = cupEntryFromWire(fieldsOf(data).entry)
    if (entry) useCupStore.getState().put(entry)
    return 'read'
  } catch (error) {
    return isRefusal(error) || failureOf(error) === 'account' ? 'gone' : 'lost'
  }
}

export const syncCup = async (id: string): Promise<boolean> => (await fetchCup(id)) === 'read'

const REFUSALS = { cup_already_entered: 'device', cup_not_open: 'closed' } as const
/** The reasons of `buy` are explained there. */
export type CupRefusal = (typeof REFUSALS)[keyof typeof REFUSALS] | NotBought['why']
export type EnterOutcome = { ok: true } | { ok: false; why: CupRefusal }

/** Enters a cup. After a refusal, the cups are loaded again. */
export async function enterCup(id: string): Promise<EnterOutcome> {
  const readEntry = (response: unknown) => cupEntryFromWire(fieldsOf(response).data)
  const price = useCompetitions.getState().cups?.[id]?.entryCoins ?? 0
  const bought = await buy({
    price,
    currency: 'coin',
    path: cupPath(id, '/enter'),
    changes: ['cups'],
    isValidResponse: (response) => !!readEntry(response),
  })
  if (bought.ok) {
    useCupStore.getState().put(readEntry(bought.response)!)
  }
  void syncCups()
  if (bought.ok) return { ok: true }
  const { why, error } = bought
  return { ok: false, why: (error instanceof ApiError && REFUSALS[error.code as keyof typeof REFUSALS]) || why }
}

/** Asks for a review of a held prize. */
export async function appealCup(id: string, text: string): Promise<boolean> {
  try {
    const entry = cupEntryFromWire(
      fieldsOf(
        await apiRequest(cupPath(id, '/appeal'), {
          method: 'POST',
          changes: ['cups'],
          json: { text },
          once: true,
          isValidResponse: hasFields,
        }),
      ).data,
    )
    if (entry) useCupStore.getState().put(entry)
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

const SERVER_KEY = /^srv:(.+)$/

const acks = queuedWrite<{ id: string }>('league.seen', {
  changes: ['leagues'],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/leagues/settlements/${encodeURIComponent(id)}/ack` }),
  onRefused: null,
})

/** Loads the user's leagues, and the results of recent weeks. */
export const syncLeagues = (): Promise<boolean> =>
  loadAndReportStatus('/leagues', ['leagues'], (response) => {
    const leagues = readRows(response)
      .map(leagueFromWire)
      .filter((league) => league !== null)
    useCompetitions.setState(({ leagueFields }) => ({
      leagues: byId(leagues.map((league) => [league.game, league])),
      leagueFields: { ...leagueFields, ...byId(leagues.map(({ row, group }) => [`${row.seasonId}:${row.tier}`, group])) },
    }))
    useLeagueStore.setState(({ tier, rows, settled }) => ({
      tier: { ...tier, ...byId(leagues.map(({ game, row }) => [game, row.tier])) },
      rows: { ...rows, ...byId(leagues.map(({ row }) => [row.seasonId, row])) },
      settled: {
        ...settled,
        ...byId(
          leagues.map(({ settlement }) => {
            if (!settlement) return null
            const { id, ...record } = settlement
            return [`srv:${id}`, { ...record, seen: record.seen || acks.pending().some(({ data }) => data.id === id) }]
          }),
        ),
      },
    }))
  })

/** Reports that the user has seen a week's result. Results that were computed on this phone aren't reported. */
export async function ackSettlement(key: string): Promise<void> {
  const id = SERVER_KEY.exec(key)?.[1]
  if (id) await acks.enqueue({ id })
}

/** Loads one leaderboard, and records the changes on it. */
export const syncRanking = (game: string, period: RankPeriod): Promise<boolean> =>
  loadAndReportStatus(`/rankings/${encodeURIComponent(game)}?period=${period}`, [], (response) => {
    const board = rankingFromWire(response)
    const key = `${game}:${period}`
    const now = serverNow()
    useCompetitions.setState(({ rankings, boardNews }) => {
      // Each week starts from zero, so its first reading reports no changes.
      const isSamePeriod = rankings[key]?.key === board.key
      const changes = isSamePeriod ? diffBoardNews(rankings[key]!.rows, board.rows, now, key) : []
      const known = isSamePeriod ? (boardNews[key] ?? []) : []
      return { rankings: { ...rankings, [key]: board }, boardNews: { ...boardNews, [key]: keepBoardNews(known, changes, now) } }
    })
  })

/** Loads the user's prizes of finished periods. */
export const syncAwards = (): Promise<boolean> =>
  loadAndReportStatus('/rankings/awards', ['awards'], (response) =>
    useCompetitions.setState({ awards: awardsFromWire(readRows(response)) }),
  )

/** Loads the winners of a game's past months. */
export const syncMonths = (game: string): Promise<boolean> =>
  loadAndReportStatus(`/rankings/${encodeURIComponent(game)}/months`, [], (response) => {
    const months = monthsFromWire(readRows(response))
    useCompetitions.setState((all) => ({ months: { ...all.months, [game]: months } }))
  })

/** Loads the claimed steps of the challenge paths, and the progress of the others. */
export function loadChallenges(): Promise<boolean> {
  const { counts: known } = useBadgeStore.getState()
  return loadInto('/games/challenges', ['awards'], (response) => {
    const steps = readRows(response)
      .flatMap((path) => optionalList(fieldsOf(path).steps, 'object'))
      .map(fieldsOf)
    const { counts, setAt } = useBadgeStore.getState()
    const reached: Record<string, number> = {}
    for (const { metric, at } of steps) {
      const [name, value] = [textOf(metric), numberOf(at)]
      if (name && value !== null) reached[name] = Math.max(value, reached[name] ?? 0)
    }
    // The server pays only for games that it has counted, so a lower count replaces the phone's, unless a game has ended since the request.
    for (const [metric, value] of Object.entries(reached)) if (counts[metric] === known[metric]) setAt(metric, value)
    const claimedSteps = steps.map(({ id, claimed_at }) => (claimed_at ? ([String(id), numberOf(claimed_at) ?? 1] as const) : null))
    useChallengesStore.setState({ claimed: byId(claimedSteps) })
  })
}

type ClaimOutcome = { ok: true } | { ok: false; why: 'not_ready' | 'claimed' | 'unsure' | Failure }

const CLAIM_REFUSALS = { step_not_ready: 'not_ready', step_claimed: 'claimed' } as const

/** Claims a step's reward. The server pays once, however often the request is repeated. After a refusal, the paths are loaded again. */
export async function claimChallengeStep(id: string): Promise<ClaimOutcome> {
  const isValidResponse = (response: unknown) => numberOf(fieldsOf(response).coins) !== null
  try {
    const path = `/games/challenges/${encodeURIComponent(id)}/claim`
    await requestPayment(path, { method: 'POST', changes: ['awards', 'wallet'], once: true, isValidResponse })
    return { ok: true }
  } catch (error) {
    rethrowBug(error)
    if (!isRefusal(error)) return { ok: false, why: 'unsure' }
    void loadChallenges()
    const { code } = error
    return { ok: false, why: CLAIM_REFUSALS[code as keyof typeof CLAIM_REFUSALS] ?? failureOf(error) }
  }
}
