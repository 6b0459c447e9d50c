import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useFollowStore } from '#/people/followStore'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { NotificationSettingsScreen } from './NotificationSettingsScreen'
import { NotificationsScreen } from './NotificationsScreen'
import { useNotificationsStore } from './notificationsStore'
import '#/ui/theme.css'

// The shell is there before any of the app's modules.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phone } = await import('../../dev/shell/plugins')
  return installShell(phone())
})
const { signIn, post, script } = claimStandIn()

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
beforeEach(() => {
  useNotificationsStore.setState(useNotificationsStore.getInitialState(), true)
})

const Place = () => <output>{useLocation().pathname}</output>
const open = () =>
  render(
    <MemoryRouter initialEntries={['/notifications']}>
      <Routes>
        <Route path="/notifications" element={<NotificationsScreen />} />
        <Route path="*" element={<Place />} />
      </Routes>
    </MemoryRouter>,
  )

/** Somebody who begins to follow the person of this page, as the server tells it. */
async function follower(name: string, whom: string): Promise<number> {
  const { user, token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const { buildSettings } = await import('#/lib/buildSettings')
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  await fetch(`${buildSettings.apiRoot}/me/profile`, { method: 'PATCH', headers, body: JSON.stringify({ name }) })
  await fetch(`${buildSettings.apiRoot}/users/${whom}/follow`, { method: 'POST', headers })
  return user.id
}

test('what has happened stands here, can be answered at once, and is seen when the person leaves', async () => {
  const me = await signIn()
  const fan = await follower('Sara', me)
  const screen = await open()
  await expect.element(screen.getByText('follows you')).toBeVisible()
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent('Notifications1')
  await screen.getByRole('button', { name: 'Follow', exact: true }).click()
  await expect.element(screen.getByText('Following')).toBeVisible()
  expect(useFollowStore.getState().following).toEqual([fan])
  await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(0))

  await screen.getByRole('button', { name: /follows you/ }).click()
  await expect.element(screen.getByText(/^\/u\//)).toBeVisible()
})

test.each([
  ['en', 'ltr', 1],
  ['fa', 'rtl', -1],
] as const)('a row is drawn along the writing to be seen, and against it to go (%s)', async (locale, dir, forwards) => {
  const { touch } = await import('#/ui/kit/finger.testing')
  const me = await signIn()
  await follower('Sara', me)
  setLocale(locale)
  document.documentElement.dir = dir
  const screen = await open()
  const row = screen.getByRole('article')
  await expect.element(row).toBeVisible()
  const draw = async (px: number) => {
    const finger = await touch(row.element())
    for (let step = 1; step <= 5; step++) await finger.move((px * forwards * step) / 5, 0)
    await finger.lift()
  }
  await draw(40)
  expect(useNotificationsStore.getState().unread).toBe(1)
  await draw(120)
  await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(0))
  await draw(-120)
  await expect.element(row).not.toBeInTheDocument()
  await expect.element(screen.getByRole('heading', { level: 1 })).toBeVisible()
  setLocale('en')
  document.documentElement.dir = 'ltr'
})

test('a chip shows its own, and clearing asks first', async () => {
  const me = await signIn()
  await follower('Sara', me)
  const screen = await open()
  await expect.element(screen.getByText('follows you')).toBeVisible()
  await screen.getByRole('button', { name: 'Games' }).click()
  await expect.element(screen.getByText('The city is quiet')).toBeVisible()
  await screen.getByRole('button', { name: 'People' }).click()
  await screen.getByRole('button', { name: 'Clear notifications' }).click()
  await screen.getByRole('button', { name: 'Clear', exact: true }).click()
  await expect.element(screen.getByText('The city is quiet')).toBeVisible()
  await screen.getByRole('button', { name: 'All', exact: true }).click()
  await expect.element(screen.getByText('follows you')).not.toBeInTheDocument()
})

test('without an answer it says so, counts nothing as seen, and tries again', async () => {
  const me = await signIn()
  await follower('Sara', me)
  await script('trouble', { on: 'GET /me/notifications', status: 503 })
  const screen = await open()
  await expect.element(screen.getByText('Your notifications didn’t load')).toBeVisible()
  await screen.unmount()
  const again = await open()
  await expect.element(again.getByRole('heading', { level: 1 })).toHaveTextContent('Notifications1')
})

const settings = () =>
  render(
    <MemoryRouter>
      <NotificationSettingsScreen />
    </MemoryRouter>,
  )
const allows = (receive: string) => shell.reply('PushNotifications', 'checkPermissions', { answer: { receive } })

test('who has blocked notifications is led to the phone’s settings, and hears no more of it once they are allowed', async () => {
  allows('denied')
  const screen = await settings()
  await screen.getByRole('button', { name: 'Open phone settings' }).click()
  expect(shell.calls.some(({ plugin }) => plugin === 'NativeSettings')).toBe(true)
  allows('granted')
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(screen.getByText('Kivora’s notifications are blocked')).not.toBeInTheDocument()
})

test('who wasn’t asked yet can say yes or no', async () => {
  allows('prompt')
  shell.reply('PushNotifications', 'requestPermissions', { answer: { receive: 'denied' } })
  const screen = await settings()
  await screen.getByRole('button', { name: 'Turn on notifications' }).click()
  await expect.element(screen.getByText('Kivora’s notifications are blocked')).toBeVisible()
})

test('each channel has its switch, but for the account’s safety; the quiet hours have theirs', async () => {
  const screen = await settings()
  await screen.getByRole('switch', { name: /Offers/ }).click()
  await screen.getByRole('switch', { name: /Quiet hours.*From 00:30 to 08:00/ }).click()
  expect(useNotificationsStore.getState()).toMatchObject({ channels: { promos: false, people: true }, quietOn: false })
  expect(screen.getByRole('switch').elements()).toHaveLength(9)
})
