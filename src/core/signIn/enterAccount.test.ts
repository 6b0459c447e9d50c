import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { create } from 'zustand'
import { sampleId } from '#/core/net/request/sampleIds'
import { giveLocalStorage } from '../../../dev/localStorage'
import { accountOf } from '../../../dev/server/routes/auth'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const entries = giveLocalStorage()
vi.stubGlobal('sessionStorage', { clear() {} })
beforeEach(() => {
  entries.clear()
  server.standIn.endTroubles()
  vi.resetModules()
})

async function start() {
  const { buildSettings } = await import('#/core/build/buildSettings')
  buildSettings.apiRoot = `${server.origin}/v1`
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const { getAccessToken } = await import('#/core/session/tokens')
  return {
    session: useSessionStore,
    ...(await import('./signInApi')),
    ...(await import('#/core/net/request/apiClient')),
    ...(await import('#/core/session/sessionChange')),
    passes: (await import('#/people/passesStore')).usePassesStore,
    pending: (await import('#/discovery/pendingActionStore')).usePendingActionStore,
    settings: (await import('#/account/settingsStore')).useSettingsStore,
    profile: (await import('#/account/profileStore')).useProfileStore,
    /** The id of the user whose token is stored. */
    getTokenOwner: async () => String(server.standIn.world.userOf((await getAccessToken()) ?? undefined)?.id ?? null),
  }
}
const byMail = (value: string) => ({ channel: 'email', value }) as const
const pass = { id: 7, name: 'Reza', age: 30, fallback: '', at: 1 }

test('a slow guest request doesn’t affect a user who has signed in meanwhile', async () => {
  const { session, signInGuest, requestOtp, verifyOtp, getTokenOwner } = await start()
  const sara = byMail('sara@example.com')
  const letGo = server.standIn.hold('POST /auth/guest')
  const late = signInGuest()
  await requestOtp(sara)
  expect(await verifyOtp(sara, '12345')).toMatchObject({ ok: true })
  expect(await late).toEqual({ ok: false })
  letGo()
  expect(session.getState()).toMatchObject({ userId: await getTokenOwner(), identity: sara, guestAt: null })
})

test('checking a code times out after twenty seconds, and the code still works', async () => {
  const { requestOtp, verifyOtp } = await start()
  const nima = byMail('nima@example.com')
  await requestOtp(nima)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  server.standIn.trouble({ on: 'POST /auth/otp/verify', delayMs: 600_000 })
  server.standIn.calls.length = 0
  const answer = verifyOtp(nima, '12345')
  await vi.waitFor(() => expect(server.standIn.calls).toHaveLength(1))
  vi.advanceTimersByTime(20_000)
  expect(await answer).toEqual({ ok: false, why: 'offline' })
  vi.useRealTimers()
  expect(await verifyOtp(nima, '12345')).toMatchObject({ ok: true })
})

test('a cancelled sign-in doesn’t complete', async () => {
  const { session, requestOtp, verifyOtp, cancelSignIn, getTokenOwner } = await start()
  const omid = byMail('omid@example.com')
  await requestOtp(omid)
  const letGo = server.standIn.hold('POST /auth/otp/verify')
  const left = verifyOtp(omid, '12345')
  await letGo.reached
  cancelSignIn()
  letGo()
  expect(await left).toEqual({ ok: false, why: 'offline' })
  expect([session.getState().userId, await getTokenOwner()]).toEqual([null, 'null'])
})

test('a guest who signs in to an older account is asked first, even if no unsent data would be lost', async () => {
  const { session, signInGuest, requestOtp, verifyOtp } = await start()
  const { provideUnsentData, useLeaveQuestion } = await import('#/core/session/leaving')
  const drafts = { called: 'leave.drafts', n: 2 } as const
  let left = [drafts]
  provideUnsentData(async () => left.map(({ called, n }) => ({ called, count: () => n })))
  const { getAccessToken } = await import('#/core/session/tokens')
  const old = byMail('owner@example.com')
  const owner = server.standIn.world.addUser({ name: 'Old', email: old.value })
  await signInGuest()
  const guest = session.getState().userId
  for (const goes of [false, true]) {
    await requestOtp(old)
    const entered = verifyOtp(old, '12345')
    await vi.waitFor(() => expect(useLeaveQuestion.getState().question).toMatchObject({ next: 'Old', left, leavesGuest: true }))
    expect(session.getState().userId).toBe(guest)
    useLeaveQuestion.getState().question!.answer(goes)
    expect((await entered).ok).toBe(goes)
    // A user who stays leaves no unused session behind.
    await vi.waitFor(() => expect(accountOf(server.standIn.world, owner).devices.size).toBe(goes ? 1 : 0))
    left = []
  }
  expect(server.standIn.world.userOf((await getAccessToken()) ?? undefined)).toBe(owner)
  expect(session.getState().userId).toBe(String(owner.id))
})

test('a guest who gets another account is told what can’t be transferred', async () => {
  const { session, signInGuest, requestOtp, verifyOtp } = await start()
  const { provideUnsentData, useLeaveQuestion } = await import('#/core/session/leaving')
  await import('#/messages/draftsStore')
  provideUnsentData(async () => [
    { called: 'leave.drafts', count: () => 1, joins: true },
    { called: 'leave.profile', count: () => 1, keeps: ['kv.profile'] },
    { called: 'leave.chats', count: () => 1, keeps: ['kv.chat.drafts'] },
  ])
  await signInGuest()
  const guest = session.getState().userId
  const fresh = byMail('fresh@example.com')
  await requestOtp(fresh)
  server.standIn.world.isOdd = true
  const entered = verifyOtp(fresh, '12345')
  await vi.waitFor(() =>
    expect(useLeaveQuestion.getState().question).toMatchObject({ isGuest: true, left: [{ called: 'leave.chats', n: 1 }] }),
  )
  useLeaveQuestion.getState().question!.answer(true)
  expect(await entered).toMatchObject({ ok: true, isNew: true })
  server.standIn.world.isOdd = false
  expect(session.getState().userId).not.toBe(guest)
})

test('data in memory is removed with its user', async () => {
  await start()
  const { resetPerUser } = await import('#/core/storage/persistedStore')
  const list = create(() => ({ people: [] as number[] }))
  resetPerUser(list)
  await server.signIn(server.standIn.world.addUser())
  list.setState({ people: [7] })
  await server.signIn(server.standIn.world.addUser())
  expect(list.getState().people).toEqual([])
})

test('another user’s persisted data is removed even if its store isn’t loaded', async () => {
  await start()
  await server.signIn(server.standIn.world.addUser())
  for (const name of ['kv.later', 'kv.wallet', 'kv.bundle']) entries.set(name, '{"state":{},"version":1}')
  entries.set('kv.install.stamp', 'abc123')
  entries.set('kv.gift.thanked', '7,8')
  entries.set(
    'kv.marks',
    JSON.stringify({ ...JSON.parse(entries.get('kv.marks')!), 'kv.bundle': ['phone'], 'kv.install.stamp': ['phone'] }),
  )
  vi.resetModules()
  await start()
  await server.signIn(server.standIn.world.addUser())
  const left = ['kv.later', 'kv.wallet', 'kv.gift.thanked', 'kv.bundle', 'kv.install.stamp'].filter((name) => entries.has(name))
  expect(left).toEqual(['kv.bundle', 'kv.install.stamp'])
})

test.each([
  [
    'with a new address keeps their account',
    'new',
    false,
    { route: '/post/5', passed: [pass], name: 'Sara', paid: ['name'], account: 'same' },
  ],
  [
    'and gets a new account keeps their profile',
    'other',
    true,
    { route: '/post/5', passed: [], name: 'Sara', paid: [], account: 'another' },
  ],
  ['to an existing account finds it unchanged', 'old', false, { route: null, passed: [], name: '', paid: [], account: 'another' }],
])('a guest who signs in %s', async (_, address, isOdd, expected) => {
  const { signInGuest, requestOtp, verifyOtp, passes, pending, settings, profile, session } = await start()
  server.standIn.world.addUser({ email: 'old@example.com' })
  server.standIn.world.isOdd = isOdd
  await signInGuest()
  const guest = session.getState().userId
  passes.getState().record(pass)
  pending.getState().park('/post/5')
  settings.getState().setSound(false)
  profile.getState().setName('Sara')
  const { useQuickStartStore } = await import('#/account/quickStartStore')
  useQuickStartStore.setState({ paid: ['name'] })
  const identity = byMail(`${address}@example.com`)
  const { useLeaveQuestion } = await import('#/core/session/leaving')
  useLeaveQuestion.subscribe(({ question }) => question?.answer(true))
  await requestOtp(identity)
  await verifyOtp(identity, '12345')
  server.standIn.world.isOdd = false
  expect({
    route: pending.getState().route,
    passed: passes.getState().people,
    name: profile.getState().name,
    paid: useQuickStartStore.getState().paid,
    account: session.getState().userId === guest ? 'same' : 'another',
  }).toEqual(expected)
  expect(settings.getState().sound).toBe(false)
})

test.each([
  ['then gets a guest account', false],
  ['then signs up', true],
])('a guest who started offline and %s keeps their name, games and codes, but not what concerns samples', async (_, signsUp) => {
  const { signInGuest, requestOtp, verifyOtp, passes, profile, session } = await start()
  const { useBlocksStore } = await import('#/people/blocksStore')
  const { useHiddenPosts } = await import('#/posts/hiddenPosts')
  const { useBirthdayStore } = await import('#/profile/me/birthdayStore')
  const { useChessStore } = await import('#/games/chess/table/chessSettingsStore')
  const { useReferralStore } = await import('#/rewards/invites/referralStore')
  session.getState().enterAsGuest(null, null)
  passes.getState().record(pass)
  useHiddenPosts.getState().hide(5)
  useBlocksStore.getState().block(sampleId(7))
  useBirthdayStore.getState().claim(2026)
  useChessStore.getState().beat(4)
  useReferralStore.getState().capture('REZA77', 'link')
  profile.getState().setName('Sara')
  const identity = byMail('newcomer@example.com')
  await (signsUp ? requestOtp(identity).then(() => verifyOtp(identity, '12345')) : signInGuest())
  expect(session.getState().userId).not.toBeNull()
  useBlocksStore.getState().addLists({ block: [], mute: [], requestedAt: performance.now() })
  expect([passes.getState().people, useBlocksStore.getState().ids, profile.getState().name]).toEqual([[], [], 'Sara'])
  expect([useChessStore.getState().beaten, useReferralStore.getState().code]).toEqual([4, 'REZA77'])
  // The phone has paid it in coins that the account doesn't have, so the account may take it again.
  expect(useBirthdayStore.getState().claimedYear).toBeNull()
  expect([...useHiddenPosts.getState().ids, entries.get('kv.posts.hidden') ?? '']).toEqual([expect.not.stringContaining('5')])
})

test('a forced sign-out keeps the user’s data for them, and says why', async () => {
  const first = await start()
  const mina = server.standIn.world.addUser({ email: 'mina@example.com' })
  await server.signIn(mina)
  first.passes.getState().record(pass)
  server.standIn.world.revoke(({ userId }) => userId === mina.id)
  await expect(first.apiRequest('/me')).rejects.toMatchObject({ status: 401 })
  expect(first.session.getState()).toMatchObject({ userId: null, endedAt: expect.any(Number) })

  vi.resetModules()
  const next = await start()
  await next.requestOtp(byMail('mina@example.com'))
  await next.verifyOtp(byMail('mina@example.com'), '12345')
  expect(next.session.getState()).toMatchObject({ userId: String(mina.id), endedAt: null })
  expect(next.passes.getState().people).toEqual([pass])
})

test('a guest whose session has ended is offered their account, and asked before another one replaces it', async () => {
  const { apiRequest, requestOtp, session, signInGuest, verifyOtp } = await start()
  const { useLeaveQuestion } = await import('#/core/session/leaving')
  await signInGuest()
  const { username } = session.getState()
  server.standIn.world.revoke(() => true)
  await expect(apiRequest('/me')).rejects.toMatchObject({ status: 401 })
  expect(session.getState()).toMatchObject({ userId: null, known: { guest: true, masked: username, identity: null } })
  const other = byMail('after-guest@example.com')
  await requestOtp(other)
  const entered = verifyOtp(other, '12345')
  await vi.waitFor(() => expect(useLeaveQuestion.getState().question).toMatchObject({ leavesGuest: true }))
  useLeaveQuestion.getState().question!.answer(false)
  expect(await entered).toMatchObject({ ok: false })
})

test('a link and a code opened after the session has ended are for whoever signs in next, but not the page that was open', async () => {
  const { pending, session, requestOtp, verifyOtp, apiRequest } = await start()
  const { useReferralStore } = await import('#/rewards/invites/referralStore')
  const codeOf = () => useReferralStore.getState().code
  await server.signIn(server.standIn.world.addUser())
  for (const isLink of [true, false]) {
    server.standIn.world.revoke(() => true)
    await expect(apiRequest('/me')).rejects.toMatchObject({ status: 401 })
    expect(session.getState().userId).toBeNull()
    pending.getState().park('/post/5', isLink)
    if (isLink) useReferralStore.getState().capture('REZA77', 'link')
    const next = byMail(`next${isLink}@example.com`)
    await requestOtp(next)
    await verifyOtp(next, '12345')
    expect([pending.getState().route, codeOf()]).toEqual(isLink ? ['/post/5', 'REZA77'] : [null, null])
  }
})

test('a remembered address that has no account any more leads into no empty one', async () => {
  const { session, requestOtp, verifyOtp, getTokenOwner } = await start()
  const moved = byMail('moved@example.com')
  for (const returns of [true, false]) {
    await requestOtp(moved)
    server.standIn.calls.length = 0
    expect(await verifyOtp(moved, '12345', { returns })).toMatchObject(returns ? { ok: false, why: 'moved' } : { ok: true })
    expect(session.getState().userId === null).toBe(returns)
    await vi.waitFor(() => expect(server.standIn.calls.some(({ method }) => method === 'DELETE')).toBe(returns))
  }
  expect(await getTokenOwner()).toBe(session.getState().userId)
})

test('a merger whose response was lost is completed by the next sign-in, without a question about unsent data', async () => {
  const { session, requestOtp, verifyOtp } = await start()
  const { requestChannelCode, verifyChannelCode } = await import('#/profile/settings/account/channelApi')
  const { provideUnsentData } = await import('#/core/session/leaving')
  const { world } = server.standIn
  provideUnsentData(async () => [{ called: 'leave.chats', count: () => 1 }])
  const owner = world.addUser({ email: 'joined@example.com' })
  const former = await server.signIn(world.addUser())
  const address = byMail('joined@example.com')
  await requestChannelCode(address)
  server.standIn.trouble({ on: 'POST /me/channel/verify', drop: 'after' })
  server.standIn.trouble({ on: 'POST /me/channel/verify', status: 401, body: { error: 'unauthenticated' } })
  server.standIn.trouble({ on: 'POST /auth/refresh', status: 401, body: { error: 'unauthenticated' } })
  await verifyChannelCode(address, '12345')
  expect(session.getState()).toMatchObject({ userId: null, known: { identity: address } })
  await requestOtp(address)
  expect(await verifyOtp(address, '12345')).toMatchObject({ ok: true, userId: String(owner.id) })
  // Its unpublished posts are stored under the former name.
  expect(session.getState().formerly).toContain(String(former.id))
})

test('after a sign-out, progress and settings that no server has stay for the same user only', async () => {
  for (const returns of [true, false]) {
    entries.clear()
    vi.resetModules()
    await start()
    const first = server.standIn.world.addUser()
    await server.signIn(first)
    const { useChessStore } = await import('#/games/chess/table/chessSettingsStore')
    useChessStore.getState().beat(4)
    ;(await import('#/games/yahtzee/lobby/yahtzeeBest')).saveYahtzeeBest(300)
    ;(await import('#/posts/feed/exploreSettings')).useExploreSettings.getState().setAutoplay(false)
    ;(await import('#/notifications/notificationsStore')).useNotificationsStore.getState().setQuiet({ quietOn: false })
    ;(await import('#/rewards/ads/adGapStore')).useAdGapStore.getState().mark()
    ;(await import('#/core/session/wipe')).wipeLocalData(true)
    vi.resetModules()
    await start()
    await server.signIn(returns ? first : server.standIn.world.addUser())
    const next = await import('#/games/chess/table/chessSettingsStore')
    expect(next.useChessStore.getState().beaten).toBe(returns ? 4 : 0)
    expect((await import('#/games/yahtzee/lobby/yahtzeeBest')).readYahtzeeBest()).toBe(returns ? 300 : null)
    expect((await import('#/posts/feed/exploreSettings')).useExploreSettings.getState().autoplay).toBe(!returns)
    expect((await import('#/notifications/notificationsStore')).useNotificationsStore.getState().quietOn).toBe(!returns)
    expect((await import('#/rewards/ads/adGapStore')).useAdGapStore.getState().today).toBe(returns ? 1 : 0)
  }
})

test('the next guest gets nothing that a guest without an account has left behind', async () => {
  const { session } = await start()
  session.getState().enterAsGuest(null, null)
  const { useChessStore } = await import('#/games/chess/table/chessSettingsStore')
  useChessStore.getState().beat(4)
  ;(await import('#/core/session/wipe')).wipeLocalData(true)
  vi.resetModules()
  ;(await start()).session.getState().enterAsGuest(null, null)
  const next = await import('#/games/chess/table/chessSettingsStore')
  expect(next.useChessStore.getState().beaten).toBe(0)
})

test('pending requests are cancelled while the old user’s data is still there', async () => {
  const { apiRequest, isSessionEnded, passes } = await start()
  const [first, second] = [server.standIn.world.addUser(), server.standIn.world.addUser()]
  await server.signIn(first)
  server.standIn.world.expireTokens()
  const heldRequests = [server.standIn.hold('POST /users/:id/pass'), server.standIn.hold('GET /me/wallet')]
  server.standIn.calls.length = 0
  // Changes that a caller reverts belong to the old user.
  const takesBack = apiRequest('/users/7/pass', { method: 'POST', changes: [], once: true, isValidResponse: () => true }).catch((error) => {
    passes.getState().record(pass)
    return isSessionEnded(error)
  })
  const asksAgain = apiRequest('/me/wallet')
    .catch(() => apiRequest('/me/wallet'))
    .catch(isSessionEnded)
  await Promise.all(heldRequests.map(({ reached }) => reached))
  await server.signIn(second)
  for (const letGo of heldRequests) letGo()
  expect(await Promise.all([takesBack, asksAgain])).toEqual([true, true])
  expect(passes.getState().people).toEqual([])
  expect(server.standIn.calls).toHaveLength(2)
})

test('a known account without a name is valid, both from the server and from storage', async () => {
  const known = { name: null, photo: 7, masked: null, identity: byMail('sara@example.com') }
  entries.set('kv.session', JSON.stringify({ state: { known, identity: 'x' }, version: 0 }))
  const { session } = await start()
  const sound = { name: '', photo: null, masked: '', identity: known.identity }
  expect(session.getState()).toMatchObject({ known: sound, identity: null })

  vi.resetModules()
  vi.doMock('../session/deviceId', () => ({ getDeviceId: async () => ({ id: 'phone', stable: true }) }))
  const { recognizeDevice } = await start()
  server.standIn.trouble({ on: 'POST /auth/recognize', status: 200, body: { known } })
  expect(await recognizeDevice(null)).toEqual(sound)
  vi.doUnmock('#/core/session/deviceId')
})

test('the phone remembers the last account with an address, until it is removed from the account’s devices', async () => {
  vi.doMock('../session/deviceId', () => ({ getDeviceId: async () => ({ id: 'phone', stable: true }) }))
  const { recognizeDevice, session } = await start()
  const sara = { name: 'Sara', photo: null, masked: 's', identity: byMail('sara@example.com') }
  session.setState({ known: sara, guestAt: 1 })
  server.standIn.trouble({ on: 'POST /auth/recognize', status: 200, body: { known: { name: 'Guest', guest: true } } })
  expect(await recognizeDevice(sara)).toEqual(sara)
  const joined = { ...sara, joins: true } as const
  server.standIn.trouble({ on: 'POST /auth/recognize', status: 200, body: { known: sara } })
  expect(await recognizeDevice(joined)).toEqual(joined)
  server.standIn.endTroubles()
  server.standIn.trouble({ on: 'POST /auth/recognize', status: 200, body: { known: null } })
  expect([await recognizeDevice(sara), session.getState().known]).toEqual([null, null])
  vi.doUnmock('#/core/session/deviceId')
})

test('in full storage, data that the server has is removed to make room for tokens and session', async () => {
  const { useLedgerStore } = await import('#/rewards/wallet/ledgerStore')
  const { signInGuest, session } = await start()
  useLedgerStore.getState().add({ kind: 'game', amount: 1, currency: 'coin', note: 'x'.repeat(5000) })
  const set = localStorage.setItem
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, value) => {
    const used = [...entries].reduce((sum, [name, text]) => sum + (name === key ? 0 : text.length), 0)
    if (used + value.length > 5000) throw new DOMException('full', 'QuotaExceededError')
    set(key, value)
  })
  await signInGuest()
  vi.restoreAllMocks()
  expect(entries.get('kv.token')).toBeTruthy()
  expect(entries.get('kv.session')).toContain(session.getState().userId)
})
