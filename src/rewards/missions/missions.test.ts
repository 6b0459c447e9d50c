import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { serverDayStart } from '#/core/clock/serverDay'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { missionsOf } from '../../../dev/server/routes/missions'
import { holdingsOf } from '../../../dev/server/routes/session'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import { flushAdEvents, recordAdEvent } from '../ads/adEvents'
import { BATCH_CARDS } from '../cardQuota'
import { pickDailyMissions } from './missions'

const server = standInForTests()
let user: User
// Payments are checked against these 100 coins: `radar.open` pays 30, so 130 means paid once, 160
// would mean twice, and 100 not at all.
beforeEach(() => {
  user = server.standIn.world.addUser({ me: { coins: 100, diamonds: 10 } })
})

/** Starts the app anew. Stored data persists. */
async function start() {
  server.stopApps()
  // Makes the imports below evaluate their modules again, so anything that lived only in memory is
  // gone. That is what makes a second call in one test a restart.
  vi.resetModules()
  await server.signIn(user)
  const api = await import('./missionsApi')
  const { useMissionsStore } = await import('./missionsStore')
  const { useWalletStore } = await import('../walletStore')
  // `missions` and `wallet` are the stores' getters, so each call reads the current state. They
  // stay correct after destructuring, unlike a state object taken once.
  return { ...api, missions: useMissionsStore.getState, wallet: useWalletStore.getState, ...(await import('../purchases')) }
}

/** Opens the radar on a day with that mission. */
async function withRadarDone() {
  const app = await start()
  // This is the server's own record, so editing `today` changes what it will answer. Replacing the
  // first entry keeps the number of missions the same.
  const day = missionsOf(server.standIn.world, user)
  // The day may already include this mission.
  if (!day.today.includes('radar.open')) day.today[0] = 'radar.open'
  await app.sendMissionEvent('radar.open')
  // The reward may not be listed right after the event, so this syncs again until it is. Callers
  // can rely on `radar.open` being claimable on the phone.
  await vi.waitFor(async () => {
    await app.syncMissions()
    expect(app.missions().claim).toContain('radar.open')
  })
  return app
}

// `board.buy` has no `weight`, and `pickDailyMissions` drops such missions from its pool. Sixty
// different day names give different seeds, so the check doesn't rest on one lucky rotation.
test('nobody has to buy anything for the daily chest', () => {
  const days = Array.from({ length: 60 }, (_, day) => pickDailyMissions(`day ${day}`, false, true))
  expect(days.flat().filter(({ id }) => id === 'board.buy')).toEqual([])
})

test('the daily chest needs no new people, no waiting messages and no video if there are none', async () => {
  const { world } = server.standIn
  await server.signIn(user)
  recordAdEvent('missions.ad.daily', 'no_fill')
  await flushAdEvents()
  const clock = world.dataOf('missions.clock', () => ({ ahead: 0 }))
  // Runs even if an expectation fails, so the shifted clock doesn't outlast this test.
  onTestFinished(() => {
    clock.ahead = 0
  })
  // The shift grows by one day before each read, which yields the selections of 30 successive
  // days.
  const days = Array.from({ length: 30 }, () => {
    clock.ahead += DAY
    return missionsOf(world, user).today
  })
  // Without the daily missions excluded below, six with a weight remain: `explore.browse`,
  // `quiz.play`, `ludo.finish`, `radar.open`, `wheel.spin` and `post.create`. That just fills a
  // day, so excluding one more would leave it short.
  expect(days.every(({ length }) => length === 6)).toBe(true)
  expect(days.flat().filter((id) => ['swipe.10', 'profile.open', 'reply.thread', 'ad.watch'].includes(id))).toEqual([])
})

test('a claim whose response was lost is paid once', async () => {
  const { claimMission, missions, wallet } = await withRadarDone()
  server.standIn.trouble({ on: 'POST /me/missions/:id/claim', drop: 'after' })
  expect(await claimMission('radar.open')).toBe('paid')
  expect(missions().claim).toEqual([])
  // Both sides are checked, because the phone's balance could be right while the server had paid
  // twice, or the reverse. The phone may catch up a little after the claim resolves.
  await vi.waitFor(() => expect(wallet().coins).toBe(130))
  expect(holdingsOf(user).coins).toBe(130)
})

test('an answer that was given without an account is reviewed once there is one', async () => {
  vi.resetModules()
  const { submitMission, syncMissions } = await import('./missionsApi')
  const { useMissionsStore } = await import('./missionsStore')
  const { useSessionStore } = await import('#/core/session/sessionStore')
  useSessionStore.getState().enterAsGuest(null, null)
  expect(await submitMission('bazaar.review', 'Sara')).toMatchObject({ ok: true, status: 'pending' })
  // The modules aren't reset between the guest's answer and this sign-in, so the same store
  // carries the answer over to the account.
  await server.signIn(user)
  await syncMissions()
  expect(useMissionsStore.getState().sent['bazaar.review']?.status).toBe('pending')
  expect(missionsOf(server.standIn.world, user).sent.get('bazaar.review')?.status).toBe('pending')
})

test('without an account, this phone pays for missions, and for a video only once', async () => {
  vi.resetModules()
  const { sendMissionEvent, submitMission } = await import('./missionsApi')
  const { useWalletStore } = await import('../walletStore')
  const { missionById } = await import('./missions')
  const paid = () => useWalletStore.getState().coins
  // Counts coins only, so the 6 gems of `partner.code` don't matter. The expected balance is 60
  // after the video and 460 after the code.
  const worth = (id: string) => missionById(id)!.reward.reduce((sum, { kind, amount = 0 }) => sum + (kind === 'coin' ? amount : 0), 0)
  // The second call starts after the first has ended and finds the cooldown of 12 hours running,
  // so it returns an empty list and pays nothing.
  expect([await sendMissionEvent('ad.watch'), await sendMissionEvent('ad.watch')]).toEqual([['ad.watch'], []])
  expect(paid()).toBe(worth('ad.watch'))
  expect(await submitMission('partner.code', '12345')).toMatchObject({ ok: true, status: 'done' })
  expect(paid()).toBe(worth('ad.watch') + worth('partner.code'))
})

test('a chest from yesterday isn’t promised, and one from a time with Gold shows what it pays now', async () => {
  const { openMissionChest, syncMissions, missions } = await withRadarDone()
  const day = missionsOf(server.standIn.world, user)
  // With a single mission that is already done, the day is complete and the chest can be opened.
  day.today = ['radar.open']
  const { gold_until } = holdingsOf(user)
  // Gold is active only during the sync. A chest remembered from then would promise 750 coins, but
  // the one opened after Gold has ended must show 500.
  holdingsOf(user).gold_until = Date.now() + DAY
  await syncMissions()
  holdingsOf(user).gold_until = gold_until
  expect(await openMissionChest()).toMatchObject({ ok: true, rewards: [{ kind: 'coin', amount: 500 }, {}, {}] })

  // Only the server's record changes and nothing is synced, so the phone still has the chest as
  // opened today.
  Object.assign(day, { day: 'yesterday', chestOpen: false })
  expect(missions().chestOpen).toBe(true)
  expect(await openMissionChest()).toEqual({ ok: false, why: 'gone' })
})

test('a daily chest whose response was lost shows its rewards once the missions say that it is open', async () => {
  const { openMissionChest, wallet } = await withRadarDone()
  missionsOf(server.standIn.world, user).today = ['radar.open']
  server.standIn.trouble({ on: 'POST /me/missions/chest', drop: 'after', times: 3 })
  const outcome = await openMissionChest()
  expect(outcome).toMatchObject({ ok: true, rewards: [{ kind: 'coin' }, {}, {}] })
  // Compares with the server's balance instead of a fixed sum, so a payment counted on one side
  // only would show.
  await vi.waitFor(() => expect(wallet().coins).toBe(holdingsOf(user).coins))
})

test('a claim made offline is paid after the next start', async () => {
  const before = await withRadarDone()
  server.standIn.trouble({ on: 'POST /me/missions/:id/claim', drop: 'before', times: 99 })
  before.missions().taken('radar.open')
  // Not awaited, because the requests keep failing and the result may not come during this test.
  void before.claimMission('radar.open')
  // The server still lists the reward, but the app doesn't offer it again.
  await before.syncMissions()
  expect(before.missions().claim).toEqual([])

  // The claim has to survive in storage, since the restart discards the modules that made it.
  // Troubles end only afterwards, so the payment can't have happened before.
  const after = await start()
  server.standIn.endTroubles()
  await after.sendPurchases()
  await vi.waitFor(() => expect(holdingsOf(user).coins).toBe(130))
  await after.syncMissions()
  expect(after.missions().claim).toEqual([])
})

test('a refused claim can be made again', async () => {
  const { claimMission, missions, wallet } = await withRadarDone()
  server.standIn.trouble({ on: 'POST /me/missions/:id/claim', status: 409, body: { error: 'mission_not_ready' } })
  expect(await claimMission('radar.open')).toBe('failed')
  // A refusal puts the reward back on the list. The outcome `gone` in the next test differs: there
  // the reward stays removed.
  expect(missions().claim).toEqual(['radar.open'])
  expect(wallet().coins).toBe(100)
})

test('a reward that another phone has claimed brings nothing here, and isn’t offered again', async () => {
  const { claimMission, missions, wallet } = await withRadarDone()
  // Marks the reward as taken without touching the balance, so any coins that appear would come
  // from this phone's claim.
  missionsOf(server.standIn.world, user).taken.add('radar.open')
  expect(await claimMission('radar.open')).toBe('gone')
  expect(missions().claim).toEqual([])
  expect(wallet().coins).toBe(100)
})

test('a watched video isn’t offered again while the server hasn’t counted it, unless it refuses', async () => {
  const { sendMissionEvent, syncMissions, missions } = await start()
  const { cooldownLeft } = await import('./missionsStore')
  const isOffered = () => cooldownLeft({ id: 'ad.watch' }, missions()) === 0
  const letGo = server.standIn.hold('POST /me/missions/events', { status: 409, body: { error: 'refused' } })
  // Awaiting this here would block the test, because the response is held until `letGo` is called.
  const finished = sendMissionEvent('ad.watch')
  await letGo.reached
  expect(isOffered()).toBe(false)
  await syncMissions()
  expect(isOffered()).toBe(false)
  letGo()
  expect(await finished).toBeNull()
  await vi.waitFor(() => expect(isOffered()).toBe(true))
})

test('a video counts all day, also once the next one is ready', async () => {
  const [{ isDoneToday }, { missionById }] = await Promise.all([import('./missionsStore'), import('./missions')])
  const video = missionById('ad.watch')!
  // In hours since the day began, it is 22. A video watched at 9 is ready again at 21 and still
  // counts. One watched at 23 the day before is ready at 11 today and doesn't count, although its
  // progress is also at the target.
  const evening = serverDayStart(Date.now()) + 22 * HOUR
  const isDone = (watchedAt: number) => {
    const ready = { [video.id]: watchedAt + video.cooldownMs! }
    return isDoneToday(video, { progress: { [video.id]: video.target }, sent: {}, ready }, evening)
  }
  expect([isDone(evening - 13 * HOUR), isDone(evening - 23 * HOUR)]).toEqual([true, false])
})

test('new missions appear when the server’s day has ended', async () => {
  const { missions, syncMissions } = await withRadarDone()
  const [{ onNewDay }, { noteServerTime }] = await Promise.all([import('#/core/clock/newDay'), import('#/core/clock/serverClock')])
  const clock = server.standIn.world.dataOf('missions.clock', () => ({ ahead: 0 }))
  const day = missions().key
  // Puts the server half a minute before the end of its day, so the minute added below crosses
  // into the next one.
  clock.ahead = serverDayStart(Date.now()) + DAY - Date.now() - MINUTE / 2
  await syncMissions()
  onTestFinished(onNewDay(syncMissions))
  clock.ahead += MINUTE
  noteServerTime(Date.now() + MINUTE, 0)
  await vi.waitFor(() => expect(missions().key).not.toBe(day))
  expect(missions().progress['radar.open'] ?? 0).toBe(0)
  clock.ahead = 0
})

test('offline, yesterday’s missions and chest end with the server’s day', async () => {
  const { missions } = await withRadarDone()
  const { useMissionsStore } = await import('./missionsStore')
  expect(missions().claim).toEqual(['radar.open'])
  // The phone's copy of the day ended a millisecond ago. No sync follows, so the phone itself must
  // clear it.
  useMissionsStore.setState(({ server }) => ({ chestOpen: true, server: server && { ...server, resetsAt: Date.now() - 1 } }))
  await vi.waitFor(() => expect(missions()).toMatchObject({ chestOpen: false, claim: [], server: { today: null } }))
  expect(missions().progress['radar.open']).toBeUndefined()
})

test.each([
  ['a game for four, even if a match of another game is running', 'chess', '/ludo/lobby'],
  ['a game for two if one is already running', 'monch2', '/ludo/lobby?seats=2'],
])('the ludo mission leads to %s', async (_, running, place) => {
  // The session matters: without one, `goToMission` skips the list of games and opens the
  // mission's own `/ludo`.
  await start()
  const [{ goToMission }, { toActiveMatch }, { gamesState }, { missionById }] = await Promise.all([
    import('./missionPlace'),
    import('#/games/platform/hub/refreshHub'),
    import('#/games/platform/hub/hubStore'),
    import('./missions'),
  ])
  gamesState().set({ active: [toActiveMatch({ id: 7, game: running, opponent: { id: 8, name: 'Reza' } })!] })
  const go = vi.fn()
  goToMission(missionById('ludo.finish')!, go)
  expect(go).toHaveBeenCalledExactlyOnceWith(place)
})

test.each([
  ['the cards', 0, '/'],
  ['posts once all cards are used', BATCH_CARDS, '/explore'],
])('the mission to read profiles leads to %s', async (_, used, place) => {
  await start()
  const [{ goToMission }, { missionById }, { useWalletStore }] = await Promise.all([
    import('./missionPlace'),
    import('./missions'),
    import('../walletStore'),
  ])
  // Only `used` differs between the cases. A full batch leaves no cards, so the mission's own path
  // `/` gives way to `/explore`.
  useWalletStore.setState({ quota: null, used })
  const go = vi.fn()
  goToMission(missionById('profile.open')!, go)
  expect(go).toHaveBeenCalledExactlyOnceWith(place)
})

test('a claim that still waits from yesterday doesn’t block the mission today', async () => {
  const { cardOf } = await import('./missionCards')
  const { missionById } = await import('./missions')
  const { useMissionsStore } = await import('./missionsStore')
  const claimAfter = (progress: number) =>
    cardOf(
      missionById('radar.open')!,
      { ...useMissionsStore.getInitialState(), progress: { 'radar.open': progress } },
      { level: 1, now: Date.now(), online: true, isClaimPending: () => true },
    ).claim
  // The target is 1. With progress 0 the mission isn't done, so the waiting claim is ignored; with
  // 1 it is done and shows as being sent.
  expect([claimAfter(0), claimAfter(1)]).toEqual([null, 'sending'])
})

test('a reward that was claimed while the list was on its way isn’t offered again', async () => {
  const { claimMission, missions, syncMissions } = await withRadarDone()
  const letGo = server.standIn.hold('GET /me/missions')
  const read = syncMissions()
  await letGo.reached
  expect(await claimMission('radar.open')).toBe('paid')
  // Later reads fail, so a newer list can't cover up a reward that the held one brought back.
  server.standIn.trouble({ on: 'GET /me/missions', drop: 'before', times: 9 })
  await letGo()
  await read
  expect(missions().claim).toEqual([])
})

test('an e-mail that was requested while the missions were on their way isn’t offered again at once', async () => {
  // Set before the app starts, because `mail.inbox` is only for accounts with an e-mail address.
  user.email = 'sara@example.com'
  const { syncMissions, mailMission, missions } = await start()
  await syncMissions()
  const letGo = server.standIn.hold('GET /me/missions')
  const read = syncMissions()
  await letGo.reached
  expect(await mailMission('mail.inbox')).toEqual({ ok: true })
  // Remembers the entry before the older list arrives. If that list replaced it, the e-mail would
  // be offered again.
  const { mailed } = missions()
  letGo()
  await read
  expect(missions().mailed).toEqual(mailed)
})
