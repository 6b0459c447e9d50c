import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { useProfileStore } from '#/account/profileStore'
import { quickStartGate } from '#/account/setup/quickStartGate'
import { useSignInFlow } from '#/account/signIn/signInFlow'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { useAccountStore } from '#/core/access/accountStore'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { apiRequest } from '#/core/net/request/apiClient'
import { endSessionLater } from '#/core/session/forgetPhone'
import { refreshAccount, refreshMe, resyncSession } from '#/core/session/resync'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import type { SignInIdentity } from '#/core/signIn/identity'
import { forgetSentCode, requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { changeOwner } from '#/core/storage/persistedStore'
import { DAY, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { toThread } from '#/messages/records'
import { chatUserId } from '#/messages/store/chatUserId'
import { writeChatCache } from '#/messages/store/list/chatCache'
import { primeFromCache } from '#/messages/store/list/sync'
import { useMessages } from '#/messages/store/messagesStore'
import { usePassesStore } from '#/people/passesStore'
import { EMPTY_PERSON } from '#/people/person'
import { useUploadJobsStore } from '#/posts/compose/uploadJobsStore'
import { saveUpload } from '#/posts/compose/uploadStorage'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { keepSessionInSync, syncSession } from './sessionSync'

const signOut = vi.hoisted(() => vi.fn())
vi.mock('#/core/session/signOut', async (load) => ({ ...(await load<object>()), signOut }))

const { script, signIn } = claimStandIn()

beforeAll(() => keepSessionInSync())
beforeEach(async () => {
  await syncSession()
  // Once finished, this has removed what earlier users have left on the phone.
  await primeFromCache(chatUserId())
  useCountsStore.setState({ counts: null })
})

/** Simulates a page that is never idle. Returns a function that ends this. */
function keepBusy(): () => void {
  let becomeIdle = () => {}
  const isIdle = new Promise<void>((resolve) => {
    becomeIdle = resolve
  })
  const busy = vi.spyOn(window, 'requestIdleCallback').mockImplementation((run) => Number(void isIdle.then(run as () => void)))
  onTestFinished(() => busy.mockRestore())
  return becomeIdle
}

// Must be the first test, because no user may have signed in before.
test('a new user on this phone sees no empty inbox while their account loads', async () => {
  // Set up before the sign-in, because a failed initial sync retries by itself and might send its request first.
  await script('hold', { on: 'GET /me' })
  await signIn()
  const entering = resyncSession()
  await script('held', { on: 'GET /me' })
  expect(useMessages.getState().inbox).toBe('loading')
  await script('letGo')
  await entering
  await vi.waitFor(() => expect(useMessages.getState().inbox).toBe('ready'))
})

test('a user with a complete profile skips the first steps on another phone, even those that they left out', async () => {
  const { isOpen } = quickStartGate
  const user = await signIn()
  await resyncSession()
  expect(isOpen()).toBe(true)
  await apiRequest('/me/profile', { method: 'PATCH', json: { name: 'Sara', gender: 'w', birth_date: '2000-02-03' }, fireAndForget: true })
  // The first steps stay open while the user is in them.
  await refreshMe()
  expect(isOpen()).toBe(true)

  // Simulates a phone without any data of the user.
  for (const owner of ['somebody', user]) changeOwner(owner)
  await refreshMe()
  expect(useProfileStore.getState()).toMatchObject({ name: 'Sara', photos: [] })
  expect(isOpen()).toBe(false)
})

test('if the network returns during a sync that then fails, the account is loaded afterwards', async () => {
  await signIn()
  await script('hold', { on: 'GET /me', status: 503 })
  const failing = syncSession()
  await script('held', { on: 'GET /me' })
  dispatchEvent(new Event('online'))
  await script('letGo')
  await failing
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('a late response for the previous account changes nothing', async () => {
  await signIn()
  await syncSession()
  await script('hold', { on: 'GET /me' })
  const late = refreshMe()
  await script('held', { on: 'GET /me' })
  const next = await signIn()
  await resyncSession()
  await script('letGo')
  await late
  expect(useProfileStore.getState().forUser).toBe(next)
})

test('a failed initial sync is retried automatically, without a network event', async () => {
  await signIn()
  await script('trouble', { on: 'GET /me', status: 503 })
  await syncSession()
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('if the token and the stored session name different accounts, the token’s counts', async () => {
  const id = await signIn()
  useSessionStore.setState({ userId: '7' })
  usePassesStore.getState().record({ id: 1, name: '', age: 30, fallback: '', at: 1 })
  await syncSession()
  expect(useSessionStore.getState().userId).toBe(id)
  expect(useProfileStore.getState().forUser).toBe(id)
  expect(usePassesStore.getState().people).toEqual([])
})

test('a guest whose phone may create no more guest accounts is asked to sign in', async () => {
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  useSessionStore.getState().enterAsGuest(null, null)
  await script('trouble', { on: 'POST /auth/guest', status: 422, body: { error: 'guest_limit' } })
  await syncSession()
  await vi.waitFor(() => expect(useSignInPromptStore.getState().open).toBe(true))
  expect(useSignInFlow.getState().identityError).toBe('auth.guest.limit')
  useSignInPromptStore.getState().hide()
})

test('whoever signed out offline and signs in again stays signed in, although the network returns meanwhile', async () => {
  await signIn()
  const sara: SignInIdentity = { channel: 'email', value: 'sara@example.com' }
  await requestOtp(sara)
  await verifyOtp(sara, '12345')
  await endSessionLater(true)
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  await requestOtp(sara)
  // Simulates that the end of the former session couldn't be sent before the sign-in.
  const former = localStorage.getItem('kv.forgetting')!
  localStorage.removeItem('kv.forgetting')
  await script('hold', { on: 'POST /auth/otp/verify' })
  const entering = verifyOtp(sara, '12345')
  await script('held', { on: 'POST /auth/otp/verify' })
  // Like a sign-in by password, which needs no code.
  forgetSentCode()
  localStorage.setItem('kv.forgetting', former)
  dispatchEvent(new Event('online'))
  for (const _ of 'two') await apiRequest('/app/bootstrap')
  await script('letGo')
  expect(await entering).toMatchObject({ ok: true })
  expect(await refreshMe()).toBe(true)
})

test('a code works although its first response was lost and the network returned, on a phone that was signed out offline', async () => {
  await signIn()
  const mina: SignInIdentity = { channel: 'email', value: 'mina@example.com' }
  await requestOtp(mina)
  await verifyOtp(mina, '12345')
  await endSessionLater(true)
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  await requestOtp(mina)
  await script('trouble', { on: 'POST /auth/otp/verify', drop: 'after', times: 999 })
  expect(await verifyOtp(mina, '12345')).toMatchObject({ ok: false })
  await script('endTroubles')
  dispatchEvent(new Event('online'))
  for (const _ of 'two') await apiRequest('/app/bootstrap')
  expect(await verifyOtp(mina, '12345')).toMatchObject({ ok: true })
  expect(await refreshMe()).toBe(true)
})

test('without an account, there is nothing to refresh, which is no failure', async () => {
  await storeTokens()
  expect(await refreshMe()).toBe(true)
})

test('a ban that was lifted while the app is open ends with the next request that succeeds', async () => {
  await signIn()
  await syncSession()
  useAccountStore.getState().setBanned({ at: 1, reason: 'spam', until: null, appealToken: null })
  await apiRequest('/me/wallet')
  await vi.waitFor(() => expect(useAccountStore.getState().banned).toBeNull())
})

test('if the app ended while it deleted the account, the next start finishes that, unless the account still exists', async () => {
  await signIn()
  localStorage.setItem('kv.deleting', '1')
  await syncSession()
  expect(localStorage.getItem('kv.deleting')).toBeNull()
  expect(signOut).not.toHaveBeenCalled()
  localStorage.setItem('kv.deleting', '1')
  await storeTokens({ token: 'gone', refresh_token: 'gone' })
  await syncSession()
  expect(signOut).toHaveBeenCalledWith('delete')
  localStorage.removeItem('kv.deleting')
})

test('a request that fails at the start is retried without a restart', async () => {
  await signIn()
  useBadgeStore.setState({ isLoaded: false })
  await script('trouble', { on: 'GET /me/badges', status: 503 })
  await syncSession()
  await vi.waitFor(() => expect(useBadgeStore.getState().isLoaded).toBe(true))
})

test('a request refused at the start isn’t repeated', async () => {
  await signIn()
  await script('trouble', { on: 'GET /style', status: 403, times: 9 })
  const fetchSpy = vi.spyOn(window, 'fetch')
  await syncSession()
  const calls = () => fetchSpy.mock.calls.filter(([address]) => String(address).endsWith('/style')).length
  await vi.waitFor(() => expect(calls()).toBe(1))
  await vi.waitFor(() => expect(useBadgeStore.getState().isLoaded).toBe(true))
  // Failed requests are repeated at once then.
  window.dispatchEvent(new Event('online'))
  await apiRequest('/me')
  expect(calls()).toBe(1)
  fetchSpy.mockRestore()
})

test('without the remote settings, the app uses the stored ones and goes on', async () => {
  await signIn()
  useCountsStore.setState({ counts: null })
  await script('trouble', { on: 'GET /app/bootstrap', status: 503, times: 9 })
  await syncSession()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('the account doesn’t wait for the remote settings, except for its city on a new phone, which is read again once they are there', async () => {
  const id = await signIn()
  await syncSession()
  useCountsStore.setState({ counts: null })
  await script('hold', { on: 'GET /app/bootstrap' })
  await syncSession()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
  await script('letGo')

  const { cities } = useBootstrapStore.getState().data!
  await apiRequest('/me/place', { method: 'PUT', json: { mode: 'manual', city_id: cities![0]!.id }, fireAndForget: true })
  useBootstrapStore.setState({ data: null })
  for (const owner of ['somebody', id]) changeOwner(owner)
  await script('trouble', { on: 'GET /app/bootstrap', status: 503 })
  await syncSession()
  const hasCity = () => expect(useProfileStore.getState().place).toMatchObject({ mode: 'manual', cityId: cities![0]!.slug })
  // The app pauses before it requests the settings again.
  await vi.waitFor(hasCity, { timeout: 40_000 })
})

test('the account is reloaded when the user returns on another day, and again if that fails', async () => {
  await signIn()
  await syncSession()
  useCountsStore.setState({ counts: null })
  await script('trouble', { on: 'GET /me', status: 503 })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY })
  onTestFinished(() => void vi.useRealTimers())
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('an offline start shows the stored conversations, and no empty inbox before them', async () => {
  const becomeIdle = keepBusy()
  const support = toThread({ id: 5, kind: 'support', muted: false, archived: false, unread: 1 }, [])!
  const seen: string[] = []
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  onTestFinished(async () => void (await script('endTroubles')))
  // Written before the sign-in, because a socket left by the previous test may read it at once.
  await signIn((id) => writeChatCache(id, [support], []))
  const stop = useMessages.subscribe(({ inbox, threads }) => seen.push([inbox, ...threads.map((thread) => thread.id)].join(' ')))
  await syncSession()
  await new Promise((resolve) => setTimeout(resolve, 100))
  becomeIdle()
  await vi.waitFor(() => expect(seen).toContain('ready 5'))
  stop()
  expect(seen).not.toContain('failed')
})

test('a failed start doesn’t end the next user’s wait for their conversations', async () => {
  await signIn()
  const becomeIdle = keepBusy()
  await script('trouble', { on: 'GET /me', status: 503 })
  await syncSession()
  // Set up before the sign-in, because the failed sync is repeated for whoever has signed in, and then waits for the busy page.
  await script('hold', { on: 'GET /me' })
  await signIn()
  const entering = resyncSession()
  await script('held', { on: 'GET /me' })
  becomeIdle()
  await new Promise((resolve) => setTimeout(resolve, 100))
  // The socket may have loaded the list already.
  expect(useMessages.getState().inbox).not.toBe('failed')
  await script('letGo')
  await entering
})

test.each<[string, () => Promise<unknown>]>([
  [
    'an offline start',
    async () => {
      await signIn()
      await script('trouble', { on: 'GET /me', status: 503, times: 99 })
    },
  ],
  [
    'the start of a guest whom the server refuses',
    async () => {
      await storeTokens()
      useSessionStore.setState(SIGNED_OUT)
      useSessionStore.getState().enterAsGuest(null, null)
      await script('trouble', { on: 'POST /auth/guest', status: 422, body: { error: 'guest_limit' } })
    },
  ],
])('%s shows the posts that still have to be published', async (_, begin) => {
  onTestFinished(async () => void (await script('endTroubles')))
  await begin()
  await saveUpload('waits', { author: EMPTY_PERSON, frames: [{ cover: drawnPhoto(80, 100) }], caption: 'Night skies', tags: [] })
  await syncSession()
  await vi.waitFor(() => expect(useUploadJobsStore.getState().jobs).toMatchObject([{ id: 'waits' }]))
})

test('the account’s standing can be reloaded without waiting for anything else', async () => {
  await signIn()
  await syncSession()
  await script('hold', { on: 'GET /me/missions' })
  onTestFinished(async () => void (await script('letGo')))
  useAccountStore.setState({ sanctions: [{ id: 1, scope: 'post', reason: 'spam', startsAt: 1, endsAt: null }] })
  // Otherwise, the request would give up after this time.
  withoutTimeout(20 * SECOND)
  expect(await refreshAccount()).toBe(true)
  expect(useAccountStore.getState().sanctions).toEqual([])
})
