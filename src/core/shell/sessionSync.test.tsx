import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { useQuickStartStore } from '#/account/quickStartStore'
import { quickStartGate } from '#/account/setup/quickStartGate'
import { apiRequest } from '#/core/net/apiClient'
import { refreshMe, resyncSession } from '#/core/net/resync'
import { useSessionStore } from '#/core/net/sessionStore'
import { DAY } from '#/lib/time'
import { toThread } from '#/messages/records'
import { writeChatCache } from '#/messages/store/chatCache'
import { chatUser } from '#/messages/store/chatUser'
import { useMessages } from '#/messages/store/messagesStore'
import { primeFromCache } from '#/messages/store/sync'
import { usePassesStore } from '#/people/passesStore'
import { useProfileStore } from '#/people/profileStore'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { keepSessionInSync, syncSession } from './sessionSync'

const { script, signIn } = claimStandIn()

beforeAll(() => keepSessionInSync())
beforeEach(async () => {
  await syncSession()
  // As it ends, it removes what others have left on this phone.
  await primeFromCache(chatUser())
  useCountsStore.setState({ counts: null })
})

/** A page that always has something to draw, until what this gives is called. */
function keepBusy(): () => void {
  let rest = () => {}
  const isIdle = new Promise<void>((resolve) => {
    rest = resolve
  })
  const busy = vi.spyOn(window, 'requestIdleCallback').mockImplementation((run) => Number(void isIdle.then(run as () => void)))
  onTestFinished(() => busy.mockRestore())
  return rest
}

// Before anybody has entered.
test('whoever enters on a new phone finds no empty inbox while their account is read', async () => {
  // Before they enter: where the start found no answer, it is tried again by itself, and may ask first.
  await script('hold', { on: 'GET /me' })
  await signIn()
  const entering = resyncSession()
  await script('held', { on: 'GET /me' })
  expect(useMessages.getState().inbox).toBe('loading')
  await script('letGo')
  await entering
  await vi.waitFor(() => expect(useMessages.getState().inbox).toBe('ready'))
})

test('whoever comes to another phone has the first steps behind them, also where they left some out', async () => {
  const { isOpen } = quickStartGate
  await signIn()
  await resyncSession()
  expect(isOpen()).toBe(true)
  await apiRequest('/me/profile', { method: 'PATCH', json: { name: 'Sara', gender: 'w', birth_date: '2000-02-03' }, mayBeLost: true })
  // While one is at them, they stay.
  await refreshMe()
  expect(isOpen()).toBe(true)

  // As on a phone that knows nothing yet.
  useProfileStore.getState().reset()
  useQuickStartStore.setState(useQuickStartStore.getInitialState(), true)
  await refreshMe()
  expect(useProfileStore.getState()).toMatchObject({ name: 'Sara', photos: [] })
  expect(isOpen()).toBe(false)
})

test('the network returns while a failing run still waits, and the account is read after all', async () => {
  await signIn()
  await script('hold', { on: 'GET /app/bootstrap', status: 503 })
  const failing = syncSession()
  await script('held', { on: 'GET /app/bootstrap' })
  dispatchEvent(new Event('online'))
  await script('letGo')
  await failing
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('a late answer about the account before changes nothing', async () => {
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

test('after a failed start the account is read by itself, without a sign of the network', async () => {
  await signIn()
  await script('trouble', { on: 'GET /me', status: 503 })
  await syncSession()
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('where the token is another’s than the session says, the token’s account counts', async () => {
  const id = await signIn()
  useSessionStore.setState({ userId: '7' })
  usePassesStore.getState().record({ id: 1, name: { fa: '', en: '' }, age: 30, fallback: '', at: 1 })
  await syncSession()
  expect(useSessionStore.getState().userId).toBe(id)
  expect(useProfileStore.getState().forUser).toBe(id)
  expect(usePassesStore.getState().people).toEqual([])
})

test('what found no answer at the start is asked for again, without another start', async () => {
  await signIn()
  useBadgeStore.setState({ server: false })
  await script('trouble', { on: 'GET /me/badges', status: 503 })
  await syncSession()
  await vi.waitFor(() => expect(useBadgeStore.getState().server).toBe(true))
})

test('whoever returns on another day is read anew, and again where the first attempt finds no answer', async () => {
  await signIn()
  await syncSession()
  useCountsStore.setState({ counts: null })
  await script('trouble', { on: 'GET /me', status: 503 })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY })
  onTestFinished(() => void vi.useRealTimers())
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('a start without a network shows the kept conversations, and no empty inbox before them', async () => {
  const rest = keepBusy()
  const support = toThread({ id: 5, kind: 'support', muted: false, archived: false, unread: 1 }, [])!
  const seen: string[] = []
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  onTestFinished(async () => void (await script('calm')))
  // Written before they enter: a socket left by the test before may read it at once.
  await signIn((id) => writeChatCache(id, [support], []))
  const stop = useMessages.subscribe(({ inbox, threads }) => seen.push([inbox, ...threads.map((thread) => thread.id)].join(' ')))
  await syncSession()
  await new Promise((resolve) => setTimeout(resolve, 100))
  rest()
  await vi.waitFor(() => expect(seen).toContain('ready 5'))
  stop()
  expect(seen).not.toContain('failed')
})

test('a start that failed ends nobody else’s wait for their conversations', async () => {
  await signIn()
  const rest = keepBusy()
  await script('trouble', { on: 'GET /me', status: 503 })
  await syncSession()
  await signIn()
  await script('hold', { on: 'GET /me' })
  const entering = resyncSession()
  await script('held', { on: 'GET /me' })
  rest()
  await new Promise((resolve) => setTimeout(resolve, 100))
  // The socket may have brought their list already.
  expect(useMessages.getState().inbox).not.toBe('failed')
  await script('letGo')
  await entering
})
