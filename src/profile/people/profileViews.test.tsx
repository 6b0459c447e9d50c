import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useCountsStore } from '#/account/countsStore'
import { watchCounts } from '#/account/ownCounts'
import { setLocale } from '#/core/i18n/locale'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { setNavigator } from '#/notifications/navigateTo'
import { useNotificationsStore } from '#/notifications/notificationsStore'
import { useBlocksStore } from '#/people/blocksStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { Alert } from '#/ui/kit/notices/Alert'
import { clearAlert } from '#/ui/kit/notices/alertStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { useRealtimeConnected } from '#/unused/hooks'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { signInFriend } from '../../../dev/server/signInFriend'
import { listenForProfileViews } from './profileViews'
import { useViewsSheetStore } from './viewsSheetStore'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
let channel = ''
const view = (data: object) => script('publish', { channel, event: 'profile.viewed', data })
const views = () => useCountsStore.getState().counts?.views

const Icon = () => <p>{useRealtimeConnected() ? 'live' : 'lost'}</p>

beforeAll(async () => {
  setLocale('en')
  channel = `private-user.${await signIn()}`
  listenForProfileViews()
  listenForProfileViews()
  startRealtime()
  watchUserChannel(channel.split('.')[1]!)
  await new Promise<void>((ready) => onChannelReady(ready, channel))
})
beforeEach(() => {
  clearAlert()
  useViewsSheetStore.setState({ open: false, want: false })
  useCountsStore.getState().set({ views: 3, likes: 0, friends: 0, posts: 0, followers: 0, following: 0 })
})

test('a profile view is announced at once, and the notice opens the list of views', async () => {
  const went = vi.fn()
  setNavigator((path) => went(path))
  const screen = await render(<Alert />)
  await view({ who: 'Sara' })
  await expect.element(screen.getByText('Sara viewed your profile')).toBeVisible()
  expect(views()).toBe(4)
  // A direct click, because the notice disappears after a while.
  ;(screen.getByRole('button', { name: 'Views' }).element() as HTMLElement).click()
  expect(went).toHaveBeenCalledWith('/me?sheet=views')
  expect(useViewsSheetStore.getState().want).toBe(true)
  // Interruptions are followed by a pause.
  await vi.waitFor(() => expect(useSheetQueue.getState().hasRecentlyInterrupted).toBe(true))
  useSheetQueue.setState({ hasRecentlyInterrupted: false, shownThisVisit: [] })
  await view({ who: '  ' })
  await expect.element(screen.getByRole('button', { name: 'See your views' })).toBeVisible()
})

test('views aren’t announced if the user has switched off notifications about people, but they count', async () => {
  const { setChannel } = useNotificationsStore.getState()
  onTestFinished(() => setChannel('people', true))
  setChannel('people', false)
  await view({ who: 'Sara' })
  await vi.waitFor(() => expect(views()).toBe(4))
  expect(useSheetQueue.getState().waiting).toEqual([])
})

test('a view by a muted person counts, but isn’t announced', async () => {
  useBlocksStore.setState({ muted: [7] })
  onTestFinished(() => void useBlocksStore.setState({ muted: [] }))
  await view({ user_id: 7, who: 'Reza' })
  await vi.waitFor(() => expect(views()).toBe(4))
  expect(useSheetQueue.getState().waiting).toEqual([])
})

test('while the list of views is open, it is updated and nothing covers it', async () => {
  useViewsSheetStore.getState().setOpen(true)
  const screen = await render(<Alert />)
  usePeopleListsStore.getState().reset()
  await view({ who: 'Sara' })
  await vi.waitFor(() => expect(usePeopleListsStore.getState().lists.views.at).not.toBeNull())
  expect(views()).toBe(3)
  expect(screen.getByText('Sara viewed your profile').query()).toBeNull()
})

test('a visitor who returns on the same day is counted once today', async () => {
  watchCounts()
  useCountsStore.getState().mergeCounts({ views: 0, viewsToday: 0 })
  const requestAsFriend = await signInFriend()
  const visitMe = () => requestAsFriend('/views', { ids: [Number(channel.split('.')[1])] })
  await visitMe()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).toMatchObject({ views: 1, viewsToday: 1 }))
  await visitMe()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).toMatchObject({ views: 2, viewsToday: 1 }))
})

test('a screen knows whether the realtime connection is up', async () => {
  const screen = await render(<Icon />)
  await expect.element(screen.getByText('live')).toBeVisible()
  // The app connects again a second later.
  const lost = expect.element(screen.getByText('lost')).toBeVisible()
  await script('cut')
  await lost
  await expect.element(screen.getByText('live')).toBeVisible()
})
