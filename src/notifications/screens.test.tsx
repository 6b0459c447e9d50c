import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { gamesState } from '#/games/platform/hub/hubStore'
import { type ChatThread, toThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { setMessages } from '#/messages/store/setMessages.testing'
import { useBlocksStore } from '#/people/blocksStore'
import { useFollowStore } from '#/people/followStore'
import { currentAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { NotificationSettingsScreen } from './NotificationSettingsScreen'
import { NotificationsScreen } from './NotificationsScreen'
import type { NotificationItem } from './notificationItem'
import { useNotificationsStore } from './notificationsStore'
import { trackRoute } from './ownership'
import { watchReadMessages } from './readMessages'
import type { NotificationType } from './registry'
import '#/ui/theme.css'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  return installShell(phonePlugins())
})
const { signIn, post, script } = claimStandIn()

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
beforeEach(async () => {
  // Tests that don't sign in set their own unread count, which a response of the server would replace.
  await storeTokens()
  useNotificationsStore.setState(useNotificationsStore.getInitialState(), true)
})

const Place = () => <output>{useLocation().pathname}</output>
const renderScreen = () =>
  render(
    <MemoryRouter initialEntries={['/notifications']}>
      <Routes>
        <Route path="/notifications" element={<NotificationsScreen />} />
        <Route path="*" element={<Place />} />
      </Routes>
    </MemoryRouter>,
  )

/** Creates a user who follows `whom`, and returns their id. */
async function follower(name: string, whom: string): Promise<number> {
  const { user, token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const { buildSettings } = await import('#/core/build/buildSettings')
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  await fetch(`${buildSettings.apiRoot}/me/profile`, { method: 'PATCH', headers, body: JSON.stringify({ name }) })
  await fetch(`${buildSettings.apiRoot}/users/${whom}/follow`, { method: 'POST', headers })
  return user.id
}

test('a new follower is in the list, can be followed back at once, and then counts as seen', async () => {
  const me = await signIn()
  const fan = await follower('Sara', me)
  const screen = await renderScreen()
  await expect.element(screen.getByText('followed you')).toBeVisible()
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent('Notifications1')
  await screen.getByRole('button', { name: 'Follow', exact: true }).click()
  await expect.element(screen.getByText('Following')).toBeVisible()
  expect(useFollowStore.getState().following).toEqual([fan])
  await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(0))

  await screen.getByRole('button', { name: /followed you/ }).click()
  await expect.element(screen.getByText(/^\/u\//)).toBeVisible()
})

test.each([
  ['en', 'ltr', 1],
  ['fa', 'rtl', -1],
] as const)(
  'swiping a row in the reading direction marks it as seen, and swiping it back removes it (%s)',
  async (locale, dir, forwards) => {
    const { touch } = await import('#/ui/kit/taps/finger.testing')
    const me = await signIn()
    await follower('Sara', me)
    setLocale(locale)
    document.documentElement.dir = dir
    const screen = await renderScreen()
    const row = screen.getByRole('article')
    await expect.element(row).toBeVisible()
    const dragRow = async (px: number) => {
      const finger = await touch(row.element())
      for (let step = 1; step <= 5; step++) await finger.move((px * forwards * step) / 5, 0)
      await finger.lift()
    }
    await dragRow(40)
    expect(useNotificationsStore.getState().unread).toBe(1)
    await dragRow(120)
    await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(0))
    await dragRow(-120)
    await expect.element(row).not.toBeInTheDocument()
    await expect.element(screen.getByRole('heading', { level: 1 })).toBeVisible()
    setLocale('en')
    document.documentElement.dir = 'ltr'
  },
)

test('a filter shows only its own items, and clearing them asks first', async () => {
  const me = await signIn()
  await follower('Sara', me)
  const screen = await renderScreen()
  await expect.element(screen.getByText('followed you')).toBeVisible()
  await screen.getByRole('button', { name: 'Games' }).click()
  await expect.element(screen.getByText('Nothing here')).toBeVisible()
  await screen.getByRole('button', { name: 'People' }).click()
  await screen.getByRole('button', { name: 'Clear notifications' }).click()
  await screen.getByRole('button', { name: 'Clear', exact: true }).click()
  await expect.element(screen.getByText('Nothing here')).toBeVisible()
  await screen.getByRole('button', { name: 'All', exact: true }).click()
  await expect.element(screen.getByText('followed you')).not.toBeInTheDocument()
})

test('a filter that can’t be loaded says so, unless the list already has some of its items', async () => {
  const me = await signIn()
  await follower('Sara', me)
  const screen = await renderScreen()
  const chooseChip = (name: string) => screen.getByRole('button', { name: new RegExp(`^${name}`) }).click()
  const [item, failure] = [screen.getByText('followed you'), screen.getByText('Your notifications didn’t load')]
  await expect.element(item).toBeVisible()
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 99 })
  await chooseChip('Games')
  await expect.element(failure).toBeVisible()
  await chooseChip('All')
  await expect.element(item).toBeVisible()

  await script('endTroubles')
  await chooseChip('People')
  await expect.poll(() => useNotificationsStore.getState().filter).toBe('people')
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 99 })
  await chooseChip('All')
  await expect.element(failure).toBeVisible()
  await script('endTroubles')
})

test('with a filter, leaving the screen marks only its items as seen', async () => {
  const me = await signIn()
  await follower('Sara', me)
  // So that the follower is never on the screen.
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 99 })
  const screen = await renderScreen()
  await expect.element(screen.getByText('Your notifications didn’t load')).toBeVisible()
  await screen.getByRole('button', { name: 'Games' }).click()
  await script('endTroubles')
  // The user returns to the app, which then loads what is missing.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(screen.getByText('Nothing here')).toBeVisible()
  await screen.unmount()
  const again = await renderScreen()
  await expect.element(again.getByText('followed you')).toBeVisible()
  expect(useNotificationsStore.getState().unread).toBe(1)
})

test('notifications on the screen count as seen when the user leaves the app, which may end then', async () => {
  const me = await signIn()
  await follower('Sara', me)
  const screen = await renderScreen()
  await expect.element(screen.getByText('followed you')).toBeVisible()
  const leaveApp = () => {
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
    document.dispatchEvent(new Event('visibilitychange'))
    hidden.mockRestore()
    return useNotificationsStore.getState().unread
  }
  expect(leaveApp()).toBe(1)
  await expect.poll(leaveApp, { interval: 400 }).toBe(0)
})

test('likes that pour in while the user looks at the list count as seen, too', async () => {
  const likes = () => useNotificationsStore.getState().feed.filter(({ seen }) => !seen).length
  useNotificationsStore.setState({ unread: 0 })
  const screen = await renderScreen()
  for (let k = 0; k < 12; k++) {
    useNotificationsStore.getState().receive([notification(`7${k}`, 'post.like', { postId: 1 })])
    await new Promise((resolve) => setTimeout(resolve, 200))
  }
  await screen.unmount()
  expect(likes()).toBeLessThan(12)
})

test('without a response the screen says so, marks nothing as seen, and loads again the next time', async () => {
  const me = await signIn()
  await follower('Sara', me)
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 99 })
  const screen = await renderScreen()
  await expect.element(screen.getByText('Your notifications didn’t load')).toBeVisible()
  await screen.unmount()
  await script('endTroubles')
  const again = await renderScreen()
  await expect.element(again.getByRole('heading', { level: 1 })).toHaveTextContent('Notifications1')
})

const notification = (id: string, type: NotificationType, params: object): NotificationItem => ({
  id,
  type,
  params: { actor: { id: 3, name: 'Sara' }, ...params },
  at: Date.now(),
  seen: false,
})

test('a notice by the team can be read to its end in the list, because it opens nothing else', async () => {
  const body = 'There’s a new quiz, every day until ten. '.repeat(4).trim()
  useNotificationsStore.setState({ feed: [notification('1', 'system.notice', { title: 'News', body })], unread: 1 })
  const screen = await renderScreen()
  const text = screen.getByText(body)
  await expect.element(text).toBeVisible()
  expect(text.element().scrollWidth).toBeLessThanOrEqual(text.element().clientWidth)
})

test('an offer in a game that is over disappears, and after a block the whole line', async () => {
  await signIn()
  useBlocksStore.setState({ ids: [3] })
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 9 })
  await script('trouble', {
    on: 'GET /games/active',
    status: 200,
    body: { data: [{ id: 6, game: 'chess', opponent: { id: 3, name: 'Sara' } }] },
  })
  await script('trouble', { on: 'GET /games/invites', status: 200, body: { data: [{ id: 8, game: 'quiz' }] } })
  const feed = [
    notification('1', 'game.invite', { inviteId: 8, game: 'quiz' }),
    notification('2', 'game.accepted', { matchId: 6 }),
    notification('3', 'turn.expiring', { matchId: 6 }),
  ]
  useNotificationsStore.setState({ feed, unread: 3 })
  const screen = await renderScreen()
  await expect.poll(() => gamesState().active).toHaveLength(1)
  await expect.element(screen.getByRole('button', { name: 'Play' })).toBeVisible()
  await expect.element(screen.getByText('game has begun')).toBeVisible()
  await expect.element(screen.getByText('about to run out')).toBeVisible()
  await screen.unmount()

  // By the next visit, both games are over.
  const later = await renderScreen()
  await expect.element(later.getByRole('button', { name: 'Play' })).not.toBeInTheDocument()
  await expect.element(later.getByText('game has begun')).not.toBeInTheDocument()
  await expect.element(later.getByText('about to run out')).not.toBeInTheDocument()
  const accepted = later.getByText('accepted your invitation')
  await expect.element(accepted).not.toBeInTheDocument()
  useBlocksStore.setState({ ids: [] })
  await expect.element(accepted).toBeVisible()
  await script('endTroubles')
})

test('a notification counts as seen once the user has read its message, and not because its conversation is open', async () => {
  const now = Date.now()
  const thread = (id: number, unread: number): ChatThread => ({
    ...toThread({ id, kind: 'support', muted: false, archived: false, unread }, [])!,
    last: { id: '1', mine: false, at: now, text: 'hello' },
  })
  setMessages({ threads: [thread(5, 1), thread(6, 1)] })
  watchReadMessages()
  useNotificationsStore
    .getState()
    .reset(
      [
        ...[5, 6, 7].map((threadId) => notification(String(threadId), 'message.new', { threadId, count: 1 })),
        notification('9', 'message.request', { threadId: 9 }),
      ],
      null,
      4,
    )
  const unread = () => useNotificationsStore.getState().unread
  await Promise.resolve()
  expect(unread()).toBe(4)
  setMessages({ threads: [thread(5, 0), thread(6, 1)] })
  await expect.poll(unread).toBe(3)
  trackRoute('/messages/7')
  setMessages({ threads: [thread(6, 1), thread(7, 1)] })
  await Promise.resolve()
  expect(unread()).toBe(3)
  setMessages({ threads: [thread(6, 1), thread(7, 0)] })
  await expect.poll(unread).toBe(2)
  const unseen = useNotificationsStore.getState().feed.filter(({ seen }) => !seen)
  expect(unseen.map(({ id }) => id).sort()).toEqual(['6', '9'])

  // The reply to what the user has just written. Its notification arrives before the message itself.
  const mine = { id: '2', mine: true, at: Date.now() - 1000, text: 'how are you?' }
  setMessages({ threads: [{ ...thread(8, 0), last: mine }] })
  useNotificationsStore.getState().receive([notification('10', 'message.new', { threadId: 8, count: 1 })])
  await Promise.resolve()
  expect(unread()).toBe(3)
})

test('news about a game counts as seen once the user looks at the board', async () => {
  const before = location.href
  onTestFinished(() => history.replaceState(null, '', before))
  watchReadMessages()
  useNotificationsStore.getState().reset(
    [2, 3].map((matchId) => notification(`${matchId}`, 'turn.yours', { matchId })),
    null,
    2,
  )
  history.replaceState(null, '', '/chess?match=2')
  trackRoute('/chess')
  await expect
    .poll(() => useNotificationsStore.getState().feed.map(({ id, seen }) => [id, seen]))
    .toEqual(
      expect.arrayContaining([
        ['2', true],
        ['3', false],
      ]),
    )
})

test('a deleted message disappears from the list, from its notice and from the count', async () => {
  const at = Date.now()
  const message = (id: string, deleted?: true) => ({ id, mine: false, at: at - 100, text: id, deleted })
  const thread = (deleted?: true) =>
    toThread({ id: 5, kind: 'support', muted: false, archived: false, unread: 1 }, [message('1', deleted)])!
  setMessages({ threads: [thread()] })
  watchReadMessages()
  useNotificationsStore
    .getState()
    .reset(
      [notification('31', 'message.new', { threadId: 5, preview: 'secret' }), { ...notification('32', 'people.like', {}), at: at - 1 }],
      null,
      2,
    )
  pushAlert({ id: '31', title: 'Sara', body: 'secret' })
  await Promise.resolve()
  expect(useNotificationsStore.getState()).toMatchObject({ unread: 2, feed: [{ id: '31' }, { id: '32' }] })
  setMessages({ threads: [thread(true)] })
  await expect.poll(() => useNotificationsStore.getState()).toMatchObject({ unread: 1, feed: [{ id: '32' }] })
  expect(currentAlert()).toBeNull()
})

test('an edited message changes its notification and keeps its notice, and deleting the conversation removes them', async () => {
  const at = Date.now()
  const message = (text: string, editedAt?: number) => ({ id: '1', mine: false, at: at - 100, text, editedAt })
  const thread = (...given: Parameters<typeof message>) =>
    toThread({ id: 5, kind: 'support', muted: false, archived: false, unread: 1 }, [message(...given)])!
  setMessages({ threads: [thread('my number is 1234')] })
  watchReadMessages()
  useNotificationsStore.getState().reset([notification('41', 'message.new', { threadId: 5, preview: 'my number is…' })], null, 1)
  pushAlert({ id: '41', title: 'Sara' })
  setMessages({ threads: [thread('never mind', at)] })
  const feed = () => useNotificationsStore.getState().feed
  await expect.poll(() => feed()[0]?.params.preview).toBe('never mind')
  expect(currentAlert()?.id).toBe('41')
  useMessages.getState().clearThread(5)
  await expect.poll(feed).toEqual([])
  expect(currentAlert()).toBeNull()
  // The next page of the list may contain older ones.
  useNotificationsStore.getState().append([{ ...notification('40', 'message.reaction', { threadId: 5 }), at: at - 50 }], null)
  await expect.poll(feed).toEqual([])
})

test('a deleted message’s notification disappears, even if the message before it was edited', async () => {
  const at = Date.now()
  const message = (id: string, fields: object) => ({ id, mine: false, at: at - 2000 + Number(id) * 1000, text: `message ${id}`, ...fields })
  const thread = (edited: object = {}, deleted: object = {}) =>
    toThread({ id: 9, kind: 'support', muted: false, archived: false, unread: 2 }, [message('1', edited), message('2', deleted)])!
  const notificationOf = (id: string) => ({
    ...notification(id, 'message.new', { threadId: 9, preview: `message ${id}` }),
    at: message(id, {}).at + 100,
  })
  setMessages({ threads: [thread()] })
  watchReadMessages()
  useNotificationsStore.getState().reset([notificationOf('2'), notificationOf('1')], null, 2)
  setMessages({ threads: [thread({ text: 'corrected', editedAt: at }, { text: '', deleted: true })] })
  const previews = () => useNotificationsStore.getState().feed.map(({ params }) => params.preview)
  await expect.poll(previews).toEqual(['corrected'])
})

test('a deleted text disappears from the notifications, even if a photo came shortly before it', async () => {
  const at = Date.now()
  const photo = { id: '1', mine: false, at: at - 1000, text: '', kind: 'photo' as const, photo: { src: '', w: 1, h: 1 } }
  const thread = (fields: object) =>
    toThread({ id: 12, kind: 'support', muted: false, archived: false, unread: 2 }, [
      photo,
      { id: '2', mine: false, at, text: 'secret', ...fields },
    ])!
  setMessages({ threads: [thread({})] })
  watchReadMessages()
  const items = ['📷', 'secret'].map((preview, k) => ({
    ...notification(`6${k}`, 'message.new', { threadId: 12, preview }),
    at: at - 900 + k * 1000,
  }))
  useNotificationsStore.getState().reset(items.toReversed(), null, 2)
  setMessages({ threads: [thread({ text: '', deleted: true })] })
  await expect.poll(() => useNotificationsStore.getState().feed.map(({ params }) => params.preview)).toEqual(['📷'])
})

test('a corrected caption doesn’t change the notification of its photo, even if a text followed at once', async () => {
  const at = Date.now()
  const caption = (text: string, editedAt?: number) =>
    toThread({ id: 13, kind: 'support', muted: false, archived: false, unread: 2 }, [
      { id: '1', mine: false, at: at - 1000, text, editedAt, kind: 'photo', photo: { src: '', w: 1, h: 1 } },
      { id: '2', mine: false, at: at - 500, text: 'There we are' },
    ])!
  setMessages({ threads: [caption('our huose')] })
  watchReadMessages()
  useNotificationsStore.getState().reset([{ ...notification('71', 'message.new', { threadId: 13, preview: '📷' }), at }], null, 1)
  setMessages({ threads: [caption('our house', at)] })
  // Changes that follow each other without end would never let this continue.
  await new Promise((resolve) => setTimeout(resolve))
  expect(useNotificationsStore.getState().feed.map(({ params }) => params.preview)).toEqual(['📷'])
})

test('a message request has its buttons until the user has read or answered it, and removing the notification keeps the message', async () => {
  await signIn()
  await script('trouble', { on: 'GET /me/notifications', status: 503, times: 9 })
  const message = (id: string, mine: boolean) => ({ id, mine, at: Date.now(), text: id })
  const thread = (unread: number, ...messages: ReturnType<typeof message>[]) =>
    toThread({ id: 5, kind: 'direct', with: { id: 3 }, muted: false, archived: false, unread }, messages)!
  setMessages({ threads: [thread(1, message('1', false))] })
  useNotificationsStore.setState({ feed: [notification('51', 'message.request', { threadId: 5 })], unread: 1 })
  const screen = await renderScreen()
  const remove = screen.getByRole('button', { name: 'Delete this notification' })
  await expect.element(remove).toBeVisible()
  for (const answered of [thread(0, message('1', false)), thread(1, message('1', false), message('2', true), message('3', false))]) {
    setMessages({ threads: [answered] })
    await expect.element(remove).not.toBeInTheDocument()
    setMessages({ threads: [thread(1, message('1', false))] })
    await expect.element(remove).toBeVisible()
  }
  await remove.click()
  await expect.element(remove).not.toBeInTheDocument()
  expect(useMessages.getState().threads).toHaveLength(1)
  await script('endTroubles')
})

const settings = () =>
  render(
    <MemoryRouter>
      <NotificationSettingsScreen />
    </MemoryRouter>,
  )
const setPermission = (receive: string) => shell.reply('PushNotifications', 'checkPermissions', { answer: { receive } })

test('a user who has blocked notifications is sent to the phone’s settings, and the hint disappears once they are allowed', async () => {
  setPermission('denied')
  const screen = await settings()
  await screen.getByRole('button', { name: 'Open phone settings' }).click()
  expect(shell.calls.some(({ plugin }) => plugin === 'NativeSettings')).toBe(true)
  setPermission('granted')
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(screen.getByText('Kivora’s notifications are blocked')).not.toBeInTheDocument()
})

test('a user who hasn’t been asked yet can allow or refuse notifications', async () => {
  setPermission('prompt')
  shell.reply('PushNotifications', 'requestPermissions', { answer: { receive: 'denied' } })
  const screen = await settings()
  await screen.getByRole('button', { name: 'Turn on notifications' }).click()
  await expect.element(screen.getByText('Kivora’s notifications are blocked')).toBeVisible()
})

test('every channel except the one for account security has a switch, and so do the quiet hours', async () => {
  const screen = await settings()
  await screen.getByRole('switch', { name: /Offers/ }).click()
  await screen.getByRole('switch', { name: /Quiet hours.*From 00:30 to 08:00/ }).click()
  expect(useNotificationsStore.getState()).toMatchObject({ channels: { promos: false, people: true }, quietOn: false })
  expect(screen.getByRole('switch').elements()).toHaveLength(9)
})
