import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeTokens } from '#/core/session/tokens'
import { useWalletStore } from '#/rewards/walletStore'
import { openMatch, playAction } from '../../../dev/server/matches/matches'
import { leagueOf } from '../../../dev/server/routes/competitions'
import { holdingsOf } from '../../../dev/server/routes/session'
import { standInForTests } from '../../../dev/server/standInForTests'
import { syncLeagues } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import { findUnseenResult, leagueField, markSeasonSeen, recordLeagueGame, settleLocalLeagues } from './leagueActions'
import { useLeagueStore } from './leagueStore'
import { dayStreak, leagueSeason } from './seasons'

const server = standInForTests()
const DAY = 86_400_000

beforeEach(() => {
  useLeagueStore.setState(useLeagueStore.getInitialState(), true)
  useCompetitions.setState(useCompetitions.getInitialState(), true)
})
afterEach(() => vi.useRealTimers())

const rows = () => Object.values(useLeagueStore.getState().rows)
const settled = () => useLeagueStore.getState().settled

test('consecutive days', () => {
  const days = ['2026-02-27', '2026-02-28', '2026-03-01']
  expect(['2026-03-01', '2026-03-02', '2026-03-03', '2026-02-27'].map((day) => dayStreak(days, day))).toEqual([3, 4, 1, 1])
})

test('without an account, the phone counts the week, finishes it once and pays it', async () => {
  await storeTokens()
  useWalletStore.setState({ diamonds: 0 })
  const saturday = Date.parse('2026-03-14T00:00+03:30')
  recordLeagueGame('monch2', true, saturday - 60_000)
  expect(rows()).toMatchObject([{ game: 'monch', points: 30 }])
  const games = [true, false, true].map((won, day) => ({ won, at: saturday + day * DAY + 60_000 }))
  for (const { won, at } of games) recordLeagueGame('quiz', won, at)
  // A win, the next day's match with its streak bonus, and the third day's win.
  expect(rows()).toMatchObject([{ game: 'quiz', points: 30 + 15 + 40, played: 3 }])

  for (let more = 0; more < 20; more++) recordLeagueGame('quiz', true, saturday + 5 * DAY)
  const season = leagueSeason('quiz', saturday)
  settleLocalLeagues(season.endsAt - 1)
  expect(rows()).toMatchObject([{ game: 'quiz' }])
  settleLocalLeagues(season.endsAt)
  settleLocalLeagues(season.endsAt)
  expect(rows()).toEqual([])
  expect(settled()[season.id]).toMatchObject({ rank: 1, from: 'bronze', to: 'silver', gems: 45, seen: false })
  const won = Object.values(settled()).reduce((sum, { gems }) => sum + gems, 0)
  expect(useWalletStore.getState().diamonds).toBe(won)

  markSeasonSeen(season.id)
  expect(settled()[season.id]?.seen).toBe(true)
})

test('without an account, the winner of a higher league also gets the days of Gold, and plays the next week one league higher', async () => {
  await storeTokens()
  useWalletStore.setState({ gold: false, goldUntil: null })
  useLeagueStore.setState({ tier: { quiz: 'gold', monch: 'bronze' } })
  const { startsAt, endsAt } = leagueSeason('quiz', Date.now())
  for (let game = 0; game < 40; game++) recordLeagueGame('quiz', true, startsAt + DAY)
  recordLeagueGame('quiz', true, endsAt)
  expect(Object.values(settled())).toMatchObject([{ rank: 1, to: 'emerald', goldDays: 1 }])
  expect(rows()).toMatchObject([{ tier: 'emerald', played: 1 }])
  expect(useWalletStore.getState().gold).toBe(true)
})

test('the same week always has the same rivals, whose points grow', async () => {
  await storeTokens()
  const season = leagueSeason('quiz', Date.now())
  const [early, late] = [season.startsAt + DAY, season.endsAt].map((at) => leagueField(season, 'gold', at))
  expect(leagueField(season, 'gold', season.endsAt)).toEqual(late)
  expect(early!.every(({ points }, k) => points <= late![k]!.points)).toBe(true)
})

test('with an account, the server finishes the week, and a seen result doesn’t reappear even if marking it as seen failed', async () => {
  const { standIn } = server
  const me = await server.signIn()
  const rival = standIn.world.addUser({ name: 'Reza' })
  const match = openMatch(standIn, 'monch2', [me, rival])
  match.hasBegun = true
  playAction(standIn, rival, match.id, 'leave', {})
  recordLeagueGame('quiz', true, Date.now())
  await syncLeagues()
  expect(rows()).toMatchObject([{ game: 'monch', tier: 'bronze', points: 30, played: 1 }])
  expect(leagueField(leagueSeason('monch', Date.now()), 'bronze', Date.now())).toMatchObject([{ userId: me.id }, { userId: rival.id }])

  match.endedAt! -= 7 * DAY
  const gems = holdingsOf(me).diamonds
  await syncLeagues()
  await syncLeagues()
  expect(holdingsOf(me).diamonds).toBe(gems + 45)
  const [[key, result]] = Object.entries(settled()) as [[string, object]]
  expect(result).toMatchObject({ game: 'monch', rank: 1, to: 'silver', seen: false })
  expect(useLeagueStore.getState().tier.monch).toBe('silver')

  standIn.trouble({ on: 'POST /leagues/settlements/:id/ack', drop: 'before' })
  const letGo = standIn.hold('GET /leagues')
  const earlierRead = syncLeagues()
  await letGo.reached
  markSeasonSeen(key)
  await syncLeagues()
  expect(settled()[key]?.seen).toBe(true)
  await vi.waitFor(() => expect(leagueOf(standIn.world, me, 'monch').settlements).toMatchObject([{ seen: true }]))
  letGo()
  await earlierRead
  expect(settled()[key]?.seen).toBe(true)
})

test('only the latest result of a game is shown, unless the user has seen it on another phone', async () => {
  await server.signIn()
  const createResponse = (id: number, seen = false) => {
    const settlement = { id, rank: 1, from: 'bronze', to: 'silver', gems: 45, gold_days: 0, at: Date.now() + id, seen }
    const league = { game: 'quiz', tier: 'silver', season: { starts_at: Date.now() }, settlement }
    server.standIn.trouble({ on: 'GET /leagues', status: 200, body: { data: [league] } })
    return syncLeagues()
  }
  await createResponse(1)
  expect(findUnseenResult(settled())).toBe('srv:1')
  await createResponse(2)
  expect(findUnseenResult(settled())).toBe('srv:2')
  await createResponse(2, true)
  expect(findUnseenResult(settled())).toBeUndefined()
})
