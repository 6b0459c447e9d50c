import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { useAccountStore } from '#/core/access/accountStore'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { noteServerTime, serverNow } from '#/core/clock/serverClock'
import { storeTokens } from '#/core/session/tokens'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { unsentTickets } from '#/safety/support/ticketsApi'
import { openMatch, playAction } from '../../../dev/server/matches/matches'
import { addEntrant, cupsIn, keepCup, openCup } from '../../../dev/server/routes/competitions'
import { holdingsOf } from '../../../dev/server/routes/session'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import { enterCup, syncCup, syncCups, syncLeagues } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import { syncCompetitions } from '../syncCompetitions'
import { type Cup, cupEntryFromWire, cupFromWire, cupMatchesLeft } from './cup'
import { appealCupPrize, joinCup, recordCupGame, settleLocalCups } from './cupActions'
import { cupBoard } from './cupBoard'
import { allCups, cupById, cupFromShape, eveningCup, upcomingCups, weeklyCup } from './cupSchedule'
import { useCupStore } from './cupStore'
import { hasCupGamesLeft } from './useCupRematch'

const server = standInForTests()
const HOUR = 3_600_000

beforeEach(() => {
  useCupStore.setState(useCupStore.getInitialState(), true)
  useCompetitions.setState(useCompetitions.getInitialState(), true)
})
afterEach(() => vi.useRealTimers())

const entries = () => useCupStore.getState().entries

describe('signed-in users', () => {
  let me: User
  beforeEach(async () => {
    me = await server.signIn()
    cupsIn(server.standIn.world).clear()
    await syncWallet()
  })
  const loadCup = async (id: string): Promise<Cup> => {
    await syncCups()
    return cupById(id)!
  }

  test.each(['before', 'after'] as const)('an entry whose connection was lost %s the server is charged once', async (drop) => {
    const cup = await loadCup(openCup(server.standIn.world, { entryCoins: 200 }).id)
    const coins = holdingsOf(me).coins
    server.standIn.trouble({ on: 'POST /cups/:id/enter', drop, times: 3 })
    expect(await joinCup(cup, '')).toEqual({ ok: false, why: 'unsure' })
    expect(await joinCup(cup, '')).toEqual({ ok: true })
    expect(holdingsOf(me).coins).toBe(coins - 200)
    expect(entries()[cup.id]).toMatchObject({ state: 'active', matches: [] })
    await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins - 200))
  })

  test('a double tap enters once', async () => {
    const cup = await loadCup(openCup(server.standIn.world).id)
    const coins = holdingsOf(me).coins
    expect(await Promise.all([joinCup(cup, ''), joinCup(cup, '')])).toEqual([{ ok: true }, { ok: true }])
    expect(holdingsOf(me).coins).toBe(coins - cup.entryCoins)
  })

  test('a user who is barred from games pays for no cup', async () => {
    const cup = await loadCup(openCup(server.standIn.world).id)
    const { coins } = holdingsOf(me)
    const sanction = { id: 7, scope: 'game', reason: 'cheating', startsAt: Date.now(), endsAt: null }
    useAccountStore.getState().hydrate({ sanctions: [sanction] })
    onTestFinished(() => useAccountStore.getState().hydrate({ sanctions: [] }))
    expect(await joinCup(cup, '')).toEqual({ ok: false, why: 'left' })
    expect([holdingsOf(me).coins, useSanctionSheet.getState().sanction]).toEqual([coins, sanction])
  })

  test('the reasons why a user can’t enter', async () => {
    const { world } = server.standIn
    const [dear, over, entered] = [
      openCup(world, { entryCoins: 1_000_000 }),
      openCup(world, { startsAt: Date.now() - HOUR, endsAt: Date.now() - 1 }),
      openCup(world),
    ]
    addEntrant(entered, me)
    expect(await Promise.all([dear, over, entered].map(({ id }) => enterCup(id)))).toEqual([
      { ok: false, why: 'short' },
      { ok: false, why: 'closed' },
      { ok: false, why: 'device' },
    ])
    // After the refusal, the entry that the server already has is loaded.
    await vi.waitFor(() => expect(entries()[entered.id]).toBeDefined())
  })

  test('a list requested before entering doesn’t remove the entry', async () => {
    const cup = await loadCup(openCup(server.standIn.world).id)
    const send = fetch
    let arrive = () => {}
    const arrival = new Promise<void>((resolve) => {
      arrive = resolve
    })
    vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
      const response = await send(...call)
      vi.stubGlobal('fetch', send)
      await arrival
      return response
    })
    const late = syncCups()
    await vi.waitFor(() => expect(fetch).toBe(send))
    await joinCup(cup, '')
    arrive()
    await late
    expect(entries()[cup.id]).toBeDefined()
  })

  test('the server counts the matches, and a prize is paid once', async () => {
    const { standIn } = server
    const cup = openCup(standIn.world)
    const rival = standIn.world.addUser({ name: 'Reza' })
    addEntrant(cup, me, undefined, cup.startsAt)
    addEntrant(cup, rival, undefined, cup.startsAt)
    const match = openMatch(standIn, 'monch2', [me, rival], cup.id)
    playAction(standIn, rival, match.id, 'leave', {})
    await syncCups()
    const entry = entries()[cup.id]!
    expect(entry).toMatchObject({ matches: [{ won: true, points: 200, place: 1, seats: 2 }] })
    expect(hasCupGamesLeft(cup.id)).toBe(true)
    useCupStore.getState().put({ ...entry, matches: Array.from({ length: cup.maxMatches }, () => entry.matches[0]!) })
    expect(hasCupGamesLeft(cup.id)).toBe(false)

    const gems = holdingsOf(me).diamonds
    Object.assign(cup, { startsAt: cup.startsAt - 9 * HOUR, endsAt: Date.now() - 3 * HOUR })
    keepCup(standIn, cup)
    await Promise.all([syncCups(), syncCup(cup.id)])
    expect(entries()[cup.id]).toMatchObject({ state: 'paid', rank: 1, prize: 120 })
    expect(holdingsOf(me).diamonds).toBe(gems + 120)
    expect(cupBoard(cupById(cup.id)!, Date.now())).toMatchObject([{ userId: me.id, points: 200, matches: 1 }, { userId: rival.id }])
  })

  test('an appeal that didn’t arrive can be sent again', async () => {
    const cup = openCup(server.standIn.world)
    Object.assign(addEntrant(cup, me), { state: 'held', prize: 60 })
    server.standIn.trouble({ on: 'POST /cups/:id/appeal', drop: 'before', times: 3 })
    expect(await appealCupPrize(cup.id, 'cup', 'My thumb is quick')).toBe(false)
    expect(useCupStore.getState().appealed).toEqual({})
    expect(await appealCupPrize(cup.id, 'cup', 'My thumb is quick')).toBe(true)
    expect(cup.entrants.get(me.id)?.appeal).toBe('My thumb is quick')
  })

  test('without a response nothing changes, and no sample cup is shown', async () => {
    expect(allCups(Date.now())).toEqual([])
    const { id } = openCup(server.standIn.world)
    await syncCups()
    server.standIn.trouble({ on: 'GET /cups', status: 503 })
    expect(await syncCompetitions()).toBe(false)
    expect(cupById(id)).toBeDefined()
  })

  test('a finished cup that was opened by its link stays when the list lacks it', async () => {
    const cup = openCup(server.standIn.world, { startsAt: Date.now() - 2 * HOUR, endsAt: Date.now() - HOUR })
    addEntrant(cup, me)
    await syncCup(cup.id)
    server.standIn.trouble({ on: 'GET /cups', status: 200, body: { data: [] } })
    await syncCups()
    expect([cupById(cup.id), entries()[cup.id]]).toMatchObject([{ id: cup.id }, { cupId: cup.id }])
  })

  test('a failure to load the cups is reported even if other data arrives', async () => {
    server.standIn.trouble({ on: 'GET /cups', status: 503 })
    await syncCups()
    expect(await syncLeagues()).toBe(true)
    expect(useCompetitions.getState()).toMatchObject({ cups: null, cupsLost: true })
    await syncCups()
    expect(useCompetitions.getState().cupsLost).toBe(false)
  })
})

describe('for signed-out users, the phone generates the cups', () => {
  beforeEach(async () => {
    await storeTokens()
    useWalletStore.setState({ coins: 150, diamonds: 0 })
    useLedgerStore.getState().clear()
  })
  const inTehran = (time: string) => Date.parse(`${time}+03:30`)
  const setTehranTime = (time: string) => vi.useFakeTimers({ now: inTehran(time), toFake: ['Date'] })

  test.each([
    ['2026-03-14T20:00', '2026-03-14T18:00', '2026-03-14T23:00'],
    ['2026-03-14T10:00', '2026-03-14T09:00', '2026-03-14T14:00'],
    ['2026-03-14T13:59', '2026-03-14T09:00', '2026-03-14T14:00'],
    ['2026-03-14T23:00', '2026-03-14T23:00', '2026-03-15T04:00'],
    ['2026-03-15T00:30', '2026-03-14T23:00', '2026-03-15T04:00'],
  ])('at %s the evening cup runs from %s to %s', (now, from, to) => {
    const { startsAt, endsAt } = eveningCup(inTehran(now))
    expect([startsAt, endsAt]).toEqual([inTehran(from), inTehran(to)])
  })

  test('the weekly cup begins on Thursday, and stays until it ends on Friday evening', () => {
    const begins = (time: string) => weeklyCup(inTehran(`2026-03-${time}`)).startsAt
    expect(['11T12:00', '12T12:00', '13T22:59', '13T23:00'].map(begins)).toEqual(
      ['12', '12', '12', '19'].map((day) => inTehran(`2026-03-${day}T18:00`)),
    )
    expect(() => cupFromShape('football', 'evening', 0, 0, 1)).toThrow('no cup shape for football/evening')
  })

  test.each([
    ['evening', '2026-03-14T10:00'],
    ['weekly', '2026-03-12T20:00'],
  ])('the winner of an %s cup gets the prize days later, once', async (kind, entered) => {
    setTehranTime(entered)
    const cup = upcomingCups(Date.now()).find((coming) => coming.kind === kind && coming.game === 'quiz')!
    useWalletStore.setState({ coins: cup.entryCoins })
    await joinCup(cup, '')
    const matches = Array.from({ length: 6 }, (_, k) => ({ id: `${k}`, at: 0, won: true, points: 1000, flags: [] }))
    useCupStore.getState().put({ ...entries()[cup.id]!, matches })
    setTehranTime('2026-03-17T12:00')
    expect(cupById(cup.id)).toMatchObject({ startsAt: cup.startsAt, endsAt: cup.endsAt })
    settleLocalCups(Date.now())
    settleLocalCups(Date.now())
    expect(entries()[cup.id]).toMatchObject({ state: 'paid', rank: 1 })
    expect(useWalletStore.getState().diamonds).toBe(cup.bands[0]!.gems)
  })

  test('who entered a cup without an account and played nothing gets no prize', async () => {
    setTehranTime('2026-03-14T20:00')
    const cup = upcomingCups(Date.now()).find(({ game }) => game === 'quiz')!
    useWalletStore.setState({ coins: cup.entryCoins })
    await joinCup(cup, '')
    setTehranTime('2026-03-17T12:00')
    settleLocalCups(Date.now())
    expect([entries()[cup.id], useWalletStore.getState().diamonds]).toMatchObject([{ state: 'closed', prize: 0 }, 0])
  })

  test('the price is charged once, and only if the user has enough', async () => {
    setTehranTime('2026-03-14T20:00')
    const [quiz, ludo] = upcomingCups(Date.now())
    useWalletStore.setState({ coins: 300 })
    expect(await joinCup({ ...ludo!, entryCoins: 301 }, '')).toEqual({ ok: false, why: 'short' })
    expect(await joinCup({ ...ludo!, endsAt: Date.now() }, '')).toEqual({ ok: false, why: 'closed' })
    await joinCup(quiz!, 'Cup entry')
    await joinCup(quiz!, 'Cup entry')
    expect(useWalletStore.getState().coins).toBe(150)
    expect(useLedgerStore.getState().entries).toMatchObject([{ amount: -150, currency: 'coin', note: 'Cup entry' }])
  })

  test('an appeal waits for an account, and a second tap doesn’t send another', async () => {
    expect(await appealCupPrize('cup', 'cup', 'My thumb is quick')).toBe(true)
    expect(await appealCupPrize('cup', 'cup', 'My thumb is quick')).toBe(true)
    expect(unsentTickets.count()).toBe(1)
  })

  test('a match is scored by its answers, and only the allowed number of matches counts', async () => {
    setTehranTime('2026-03-14T20:00')
    const cup = upcomingCups(Date.now()).find(({ game }) => game === 'quiz')!
    await joinCup(cup, '')
    const right = Array(6).fill(true)
    const quiz = { game: 'quiz', correct: right, ms: right.map(() => 0), away: [], won: true } as const
    expect(recordCupGame(cup.id, { game: 'ludo', place: 1, seats: 2, pawnsHome: 4, away: false })).toBeNull()
    expect(recordCupGame(cup.id, quiz)).toMatchObject({ points: 1000, correct: 6, flags: ['fast'] })
    for (let game = 2; game <= cup.maxMatches; game++) expect(recordCupGame(cup.id, quiz)).not.toBeNull()
    expect(recordCupGame(cup.id, quiz)).toBeNull()
  })

  test('on a phone whose clock is wrong by a day, matches count for the cup that is shown', async () => {
    setTehranTime('2026-03-14T20:00')
    noteServerTime(Date.now() + 24 * HOUR, 0)
    onTestFinished(() => {
      vi.setSystemTime(Date.now() + HOUR)
      noteServerTime(Date.now(), 0)
    })
    const cup = upcomingCups(serverNow()).find(({ game }) => game === 'monch2')!
    useWalletStore.setState({ coins: cup.entryCoins })
    await joinCup(cup, '')
    expect(recordCupGame(cup.id, { game: 'ludo', place: 1, seats: 2, pawnsHome: 4, away: false })).toMatchObject({ points: 260 })
  })

  test.each([
    ['a prize without suspicious matches is paid', [], false, 'paid', 120],
    ['a prize with three suspiciously fast matches is held back for a check', ['fast', 'fast', 'away', 'fast'], false, 'held', 0],
    ['a prize that was won on an emulator is held back for a check', [], true, 'held', 0],
  ] as const)('%s, once', (_, flags, virtual, state, gems) => {
    useCupStore.setState({ virtual })
    setTehranTime('2026-03-14T20:00')
    const cup = cupFromShape('quiz', 'evening', Date.now(), Date.now() - 12 * HOUR, Date.now() - 7 * HOUR)
    useCompetitions.setState({ cups: { [cup.id]: cup } })
    const matches = Array.from({ length: 5 }, (_, k) => ({ id: `${k}`, at: 0, won: true, points: 1000, flags: flags[k] ? [flags[k]] : [] }))
    useCupStore.getState().put({ cupId: cup.id, joinedAt: 0, matches, state: 'active' })
    settleLocalCups(Date.now())
    settleLocalCups(Date.now())
    expect(entries()[cup.id]).toMatchObject({ state, rank: 1, prize: 120 })
    expect(useWalletStore.getState().diamonds).toBe(gems)
  })
})

test.each([
  ['another match may raise the score', [260, 260, 245], 3, 1],
  ['the score is the highest possible', [260, 260, 260], 3, 0],
  ['the server gives more points than this version knows', [300, 260, 220], 3, 1],
  ['the cup doesn’t say how many matches count', [260], 0, 3],
])('matches left when %s', (_, points, counted, left) => {
  const cup = { ...cupFromWire({ id: 7, starts_at: 1, ends_at: 2, game: 'monch2', max_matches: 4 })!, counted }
  const matches = points.map((each, k) => ({ id: `${k}`, at: 0, won: true, points: each, flags: [] }))
  expect(cupMatchesLeft(cup, { matches })).toBe(left)
})

test('an invalid response produces an empty cup, or none', () => {
  expect(cupFromWire({ id: 7, starts_at: 1, ends_at: 2, kind: 'new', bands: [null, { from: 1 }], top3: ['x'] })).toMatchObject({
    id: '7',
    kind: 'weekly',
    bands: [],
    top3: [],
    entryCoins: 0,
  })
  for (const odd of [null, 'cup', {}, { id: '1' }, { id: '1', starts_at: '1', ends_at: 2 }]) expect(cupFromWire(odd)).toBeNull()
  expect(cupEntryFromWire({ cup_id: 7, rank: null, prize: null, matches: [{ id: 3, place: null, goals: 2 }] })).toEqual({
    cupId: '7',
    joinedAt: 0,
    state: 'active',
    matches: [{ id: '3', at: 0, won: false, points: 0, flags: [], goals: 2 }],
  })
})
