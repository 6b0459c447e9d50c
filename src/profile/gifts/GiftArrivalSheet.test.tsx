import { Link, MemoryRouter } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { followChanges } from '#/app/staleLists'
import { apiRequest } from '#/core/net/request/apiClient'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { useSessionStore } from '#/core/session/sessionStore'
import { listenForNotifications } from '#/notifications/notificationsApi'
import { useBlocksStore } from '#/people/blocksStore'
import { type UploadJob, useUploadJobsStore } from '#/posts/compose/uploadJobsStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import '#/posts/compose/uploadQueue'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { WinSheet } from '#/rewards/celebrations/WinSheet'
import { useWinStore } from '#/rewards/celebrations/winStore'
import { useUnseenGiftsStore, waitingGifts } from '#/rewards/gifts/giftInventory'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { GiftArrivalSheet } from './GiftArrivalSheet'
import '#/ui/theme.css'

// In this mode of the stand-in server, every new user has a gift waiting.
const { signIn, script } = claimStandIn({ town: true })
const gift = page.getByRole('dialog', { name: 'A new gift' })
const win = page.getByRole('dialog', { name: '100 coins added' })

/** Whether gifts wait for the pause of a minute between interruptions. */
let hasPauses = false
useSheetQueue.subscribe(
  ({ hasRecentlyInterrupted }) => hasRecentlyInterrupted && !hasPauses && useSheetQueue.setState({ hasRecentlyInterrupted: false }),
)

beforeEach(async () => {
  hasPauses = false
  useSheetQueue.setState({ hasRecentlyInterrupted: false })
  setLocale('en')
  await loadTexts()
  await signIn()
  useSessionStore.setState({ isNew: null })
})

const renderSheet = () =>
  render(
    <MemoryRouter>
      <Link to="/messages">Chats</Link>
      <Link to="/me/gifts">Gifts</Link>
      <GiftArrivalSheet active />
      <WinSheet />
    </MemoryRouter>,
  )

test('a gift doesn’t cover the first people that a new user sees, and shows on the next page', async () => {
  useSessionStore.setState({ isNew: true })
  await renderSheet()
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(gift.query()).toBeNull()
  await page.getByRole('link', { name: 'Chats' }).click()
  await expect.element(gift).toBeVisible()
})

test('only opened gifts count as seen, and the others show again on the gifts page, without a pause', async () => {
  await renderSheet()
  await expect.element(gift).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(gift).not.toBeInTheDocument()
  const { list } = useUnseenGiftsStore.getState()
  expect(list).toHaveLength(1)
  // Closing a later gift doesn't bring the first one back.
  useUnseenGiftsStore.setState({ list: [...list, { ...list[0]!, key: 'inv:later', id: 'later' }] })
  await expect.element(gift).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(gift).not.toBeInTheDocument()
  expect(waitingGifts(useUnseenGiftsStore.getState())).toEqual([])
  useUnseenGiftsStore.setState({ list })
  hasPauses = true
  useSheetQueue.setState({ hasRecentlyInterrupted: true })
  await page.getByRole('link', { name: 'Gifts' }).click()
  await gift.getByRole('button', { name: 'Open' }).click()
  await gift.getByRole('button', { name: 'Done' }).click()
  await expect.element(gift).not.toBeInTheDocument()
  expect(useUnseenGiftsStore.getState().list).toEqual([])
})

test('a gift that the user doesn’t open on the gifts page is put on the shelf there', async () => {
  await renderSheet()
  await expect.element(gift).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await page.getByRole('link', { name: 'Gifts' }).click()
  await expect.element(gift).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(gift).not.toBeInTheDocument()
  expect(useUnseenGiftsStore.getState().list).toEqual([])
})

test('a gift that was unwrapped on another phone disappears when the user returns', async () => {
  await renderSheet()
  await expect.element(gift).toBeVisible()
  const ids = useUnseenGiftsStore.getState().list.map(({ id }) => id)
  await apiRequest('/me/inventory/seen', { method: 'POST', json: { ids }, fireAndForget: true })
  useUnseenGiftsStore.setState({ at: 0 })
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(gift).not.toBeInTheDocument()
})

test('a gift that arrives during a celebration shows after it', async () => {
  useWinStore.getState().show({ kind: 'coins', amount: 100 })
  await renderSheet()
  await vi.waitFor(() => expect(useUnseenGiftsStore.getState().list).toHaveLength(1))
  await expect.element(win).toBeVisible()
  expect(gift.query()).toBeNull()
  await page.getByRole('button', { name: 'Later' }).click()
  await expect.element(gift).toBeVisible()
  await expect.element(win).not.toBeInTheDocument()
})

test('an open gift disappears when its sender turns out to be blocked, and the next interruption gets its turn', async () => {
  await renderSheet()
  await expect.element(gift).toBeVisible()
  const [arrival] = useUnseenGiftsStore.getState().list
  useBlocksStore.setState({ ids: [arrival!.from!.id] })
  useWinStore.getState().show({ kind: 'coins', amount: 100 })
  await expect.element(win).toBeVisible()
  expect(gift.query()).toBeNull()
  useBlocksStore.setState({ ids: [] })
  await page.getByRole('button', { name: 'Later' }).click()
  await expect.element(gift).toBeVisible()
})

test('a gift that arrives while the app is open is loaded at once', async () => {
  const me = await signIn()
  startRealtime()
  watchUserChannel(me)
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me}`))
  useUnseenGiftsStore.setState({ list: [] })
  followChanges()
  listenForNotifications()
  const notification = { id: 7, type: 'gift.received', params: { gift: 'tea' }, at: Date.now(), seen: false }
  await script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 1 } })
  await vi.waitFor(() => expect(useUnseenGiftsStore.getState().list).toHaveLength(1))
})

test('a gift doesn’t cover the notice about a post that was just published', async () => {
  useUploadJobsStore.setState({ jobs: [{ id: 'a', phase: 'done' } as UploadJob] })
  await renderSheet()
  await vi.waitFor(() => expect(useUnseenGiftsStore.getState().list).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve, 800))
  expect(gift.query()).toBeNull()
  useUploadJobsStore.setState({ jobs: [] })
  await expect.element(gift).toBeVisible()
})
