import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { canOpenQuickStart } from '#/account/setup/quickStartGate'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { usePlayedMatch } from '#/games/platform/match/playedMatch'
import { fnv1a } from '#/lib/fnv1a'
import { DAY } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { toThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { useOutbox } from '#/messages/store/send/outboxStore'
import { setMessages } from '#/messages/store/setMessages.testing'
import { Alert } from '#/ui/kit/notices/Alert'
import { clearAlert, currentAlert, subscribeAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { watchSignOut } from './forgetPushes'
import { navigateTo } from './navigateTo'
import { listenForNotifications, refreshNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { useRouteDots } from './ownership'
import { PushWiring } from './PushWiring'
import { watchOutdatedNotices } from './presentNotification'
import { watchReadMessages } from './readMessages'
import { isReachedByPushes } from './registerDevice'
import { PUSH_TIMEOUT } from './usePushWiring'
import '#/ui/theme.css'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  const delivered = [
    // Android returns only what it shows.
    { id: '0', tag: 'of.tomorrow:7', title: 'Later', body: 'hello' },
    { id: '0', tag: 'msg:7', title: 'Sara', body: 'hello' },
    { id: '0', tag: 'msg:8', title: 'Reza', body: 'hello', data: { 'android.title': 'Reza' } },
  ]
  const pending = JSON.stringify([{ type: 'message.new', action: 'markRead' }])
  return installShell(
    phonePlugins({
      PushNotifications: { getDeliveredNotifications: { answer: { notifications: delivered } } },
      KVBoot: { pendingActions: { answer: pending } },
    }),
  )
})
const { signIn, script, post } = claimStandIn()
const callsOf = (method: string) => shell.calls.filter((call) => call.method === method).map(({ options }) => options)
const pressed = vi.fn()
addEventListener('kv:notification-action', (event) => pressed((event as CustomEvent).detail))

const actor = { id: 3, name: 'Sara', username: 'sara', avatar: null }
const createPush = (id: string, type: string, params: object, link?: string, at?: number) => ({
  data: { id, type, params: JSON.stringify(params), link, at: at && String(at) },
})
const receivePush = (...given: Parameters<typeof createPush>) =>
  shell.emit('PushNotifications', 'pushNotificationReceived', createPush(...given))
const isTapped = (...given: Parameters<typeof createPush>) =>
  shell.emit('PushNotifications', 'pushNotificationActionPerformed', { actionId: 'tap', notification: createPush(...given) })

let me = ''
beforeAll(async () => {
  setLocale('en')
  await loadTexts()
  me = await signIn()
})
afterEach(() => clearAlert())

function Place() {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}
const renderWiring = () =>
  render(
    <MemoryRouter>
      <PushWiring />
      <Place />
      <Alert />
    </MemoryRouter>,
  )

test('on a phone, the app creates its channels, registers the device once, and reports notification buttons pressed before the start', async () => {
  const sent = vi.spyOn(window, 'fetch')
  await renderWiring()
  await vi.waitFor(() => expect(localStorage.getItem('kv.push.sent')).toBe(`${me}:stand-in-push-token`))
  await vi.waitFor(() => expect(callsOf('createChannel')).toHaveLength(8))
  expect(callsOf('createChannel')[0]).toMatchObject({ id: 'matches', name: 'Matches', importance: 4, visibility: 1, vibration: true })
  expect(pressed).toHaveBeenCalledExactlyOnceWith({ type: 'message.new', action: 'markRead' })

  shell.emit('PushNotifications', 'registration', { value: 'stand-in-push-token' })
  dispatchEvent(new CustomEvent('kv:push-token', { detail: { kind: 'web' } }))
  await new Promise((resolve) => setTimeout(resolve, 50))
  const registrations = () => sent.mock.calls.filter(([url]) => String(url).endsWith('/auth/device'))
  expect(registrations()).toHaveLength(1)
  // Once a week, the server gets the token again.
  localStorage.setItem('kv.push.sentAt', String(Date.now() - 8 * DAY))
  shell.emit('PushNotifications', 'registration', { value: 'stand-in-push-token' })
  await vi.waitFor(() => expect(registrations()).toHaveLength(2))
  sent.mockRestore()
})

test('the phone lists the channels in the app’s language, also after a change', async () => {
  await renderWiring()
  setLocale('fa')
  await vi.waitFor(() => expect(callsOf('createChannel').at(-1)).toMatchObject({ id: 'promos', name: 'پیشنهادها' }))
  setLocale('en')
  await vi.waitFor(() => expect(callsOf('createChannel').at(-1)).toMatchObject({ id: 'promos', name: 'Offers' }))
})

test('a push is shown as its type requires, and not at all if the user already sees its subject', async () => {
  const screen = await renderWiring()
  receivePush('11', 'message.new', { actor, threadId: 7, preview: 'hello', count: 1 })
  await expect.element(screen.getByText(/Sara.* sent you a message/)).toBeVisible()
  navigateTo('/messages/7')
  await expect.element(screen.getByText('/messages/7')).toBeVisible()
  // Only this conversation's notifications are removed from the phone.
  const removed = () => callsOf('removeDeliveredNotifications')
  await vi.waitFor(() => expect(removed()).toContainEqual({ notifications: [{ id: '0', tag: 'msg:7' }] }))
  const before = removed().length
  // The user returns to the conversation.
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(removed().slice(before)).toEqual([{ notifications: [{ id: '0', tag: 'msg:7' }] }]))
  receivePush('11', 'message.new', { actor, threadId: 7, preview: 'hello', count: 1 })
  expect(currentAlert()).toBeNull()

  receivePush('12', 'league.result', { rank: 2 })
  expect(useRouteDots.getState().roots).toEqual(['/ranking'])
  navigateTo('/ranking')
  await vi.waitFor(() => expect(useRouteDots.getState().roots).toEqual([]))
  expect(currentAlert()).toBeNull()
  expect(useNotificationsStore.getState().feed.map(({ id }) => id)).toEqual(expect.arrayContaining(['11', '12']))
})

test('a reply without a connection waits to be sent, and the user learns if it is refused', async () => {
  const screen = await renderWiring()
  await script('trouble', { on: 'GET /conversations/:id', status: 503, times: 9 })
  const sending = 'POST /conversations/:id/messages'
  // The first notice is replaced soon after the response.
  await script('hold', { on: sending, status: 503 })
  receivePush('21', 'message.new', { actor, threadId: 4040, preview: 'Are you there?', count: 1 })
  // Clicks at once, because the notices disappear after a while.
  await pressAtOnce(screen.getByRole('button', { name: 'Reply' }))
  await screen.getByRole('textbox').fill('On my way')
  await pressAtOnce(screen.getByRole('button', { name: 'Send' }))
  await expect.element(screen.getByText('Waiting to be sent')).toBeVisible()
  expect(useOutbox.getState().entries).toMatchObject([{ threadId: 4040, body: 'On my way' }])
  await script('letGo')
  // The server has no such conversation.
  await expect.element(screen.getByText('Not sent')).toBeVisible()
  await script('endTroubles')
})

test('a reply in a notice leaves later messages unread', async () => {
  await renderWiring()
  const at = Date.now()
  const message = (id: string, later: number) => ({ id, mine: false, at: at + later, text: id })
  const thread = toThread({ id: 31, kind: 'direct', with: { id: 3 }, muted: false, archived: false, unread: 2 }, [
    message('1', -9),
    message('2', 9),
  ])!
  setMessages({ threads: [thread] })
  onTestFinished(() => setMessages({ threads: [] }))
  receivePush('22', 'message.new', { actor, threadId: 31, preview: '1', count: 1 }, undefined, at)
  await vi.waitFor(() => expect(currentAlert()?.reply).toBeTruthy())
  currentAlert()!.reply!('Yes')
  const currentThread = () => useMessages.getState().threads.find(({ id }) => id === 31)!
  await vi.waitFor(() => expect(currentThread().messages.at(-1)).toMatchObject({ mine: true, text: 'Yes' }))
  expect(currentThread().unread).toBe(1)
})

test('an answer typed in the phone’s tray is sent once, and opens nothing', async () => {
  const screen = await renderWiring()
  const notification = createPush('23', 'message.new', { actor, threadId: 4041, preview: 'Are you there?' })
  const answer = () =>
    shell.emit('PushNotifications', 'pushNotificationActionPerformed', { actionId: 'reply', inputValue: 'On my way', notification })
  await script('trouble', { on: 'POST /conversations/:id/messages', status: 503, times: 9 })
  const waiting = () => useOutbox.getState().entries.flatMap(({ threadId, body }) => (threadId === 4041 ? body : []))
  const storedTaps = () => localStorage.getItem('kv.push.tapped')?.split('\n') ?? []
  const conversation = 'GET /conversations/:id'
  await script('hold', { on: conversation })
  answer()
  await script('held', { on: conversation })
  // The phone may end the app now, and doesn't always hand the answer over again.
  expect(waiting()).toEqual(['On my way'])
  expect(storedTaps()).toContain(`23 ${fnv1a('On my way')}`)
  await script('letGo', { on: conversation })
  // Otherwise, a notice about the same message would appear when the user returns.
  expect(useNotificationsStore.getState().feed).toContainEqual(expect.objectContaining({ id: '23', seen: true }))
  // Android may hand it over again when it has ended the app.
  answer()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(waiting()).toEqual(['On my way'])
  await expect.element(screen.getByText('/', { exact: true })).toBeVisible()
  await script('endTroubles')
})

test('a tap on a phone notification opens its subject, but nothing outside the app', async () => {
  const screen = await renderWiring()
  isTapped('31', 'support.reply', { ticketId: 5 }, 'kivora://ticket/5')
  await expect.element(screen.getByText('/settings/support/5')).toBeVisible()
  isTapped('32', 'system.notice', { title: 'x' }, 'https://elsewhere.example/')
  await expect.element(screen.getByText('/notifications')).toBeVisible()
  expect(useNotificationsStore.getState().feed.find(({ id }) => id === '31')).toMatchObject({ seen: true })
  // When Android has ended the app, it hands over the tap that had started it again, which may not be the last one.
  navigateTo('/messages')
  await expect.element(screen.getByText('/messages')).toBeVisible()
  isTapped('31', 'support.reply', { ticketId: 5 }, 'kivora://ticket/5')
  isTapped('32', 'system.notice', { title: 'x' })
  isTapped('36', 'support.reply', { ticketId: 6 }, 'kivora://ticket/6')
  await expect.element(screen.getByText('/settings/support/6')).toBeVisible()
})

test('a tap on a notification ends the first steps, which would cover its page', async () => {
  const screen = await renderWiring()
  useQuickStartStore.getState().reopen()
  expect(canOpenQuickStart()).toBe(true)
  isTapped('37', 'support.reply', { ticketId: 7 })
  await expect.element(screen.getByText('/settings/support/7')).toBeVisible()
  expect(canOpenQuickStart()).toBe(false)
})

test('a link asks before it leads out of a running match', async () => {
  const screen = await renderWiring()
  usePlayedMatch.setState({ id: 7, slow: false })
  onTestFinished(() => usePlayedMatch.setState({ id: null }))
  navigateTo('/settings/support/6')
  await vi.waitFor(() => expect(useLinkQuestion.getState()).toMatchObject({ route: '/settings/support/6', leaves: true }))
  expect(screen.getByText('/settings/support/6').query()).toBeNull()
  useLinkQuestion.setState({ route: null })
  isTapped('35', 'turn.yours', { actor, matchId: 7 })
  await expect.element(screen.getByText('/game?match=7')).toBeVisible()
  expect(useLinkQuestion.getState().route).toBeNull()
  usePlayedMatch.setState({ slow: true })
  navigateTo('/settings/support/6')
  await expect.element(screen.getByText('/settings/support/6')).toBeVisible()
})

test('a tap starts what the notification itself offers, but a link sent along needs a confirmation', async () => {
  const screen = await renderWiring()
  isTapped('33', 'system.notice', { title: 'x' }, 'kivora://game/quick')
  await vi.waitFor(() => expect(useLinkQuestion.getState().route).toBe('/game?quick=1'))
  await expect.element(screen.getByText('/', { exact: true })).toBeVisible()
  useLinkQuestion.setState({ route: null })
  isTapped('34', 'game.queue', {}, 'kivora://game/quick')
  await expect.element(screen.getByText('/game?quick=1')).toBeVisible()
  expect(useLinkQuestion.getState().route).toBeNull()
})

test('a birthday opens the conversation with that person, whatever the conversation’s id', async () => {
  const reply = await post('auth/guest', { device_id: crypto.randomUUID() })
  const { user } = await reply.json()
  const screen = await renderWiring()
  const friend = { ...actor, id: user.id, username: user.username }
  // The longest time that a tap waits for the conversation.
  withoutTimeout(3000)
  isTapped('41', 'people.birthday', { actor: friend, when: 'today' }, `kivora://chat/${user.id}`)
  await expect.element(screen.getByText(/^\/messages\/\d+$/)).toBeVisible()
  const { useMessages } = await import('#/messages/store/messagesStore')
  const [thread] = useMessages.getState().threads
  expect(thread).toMatchObject({ person: { id: user.id } })
  await expect.element(screen.getByText(`/messages/${thread!.id}`)).toBeVisible()
  expect(thread!.id).not.toBe(user.id)
})

test('a match has a notice of its own, several are combined in one line, and other notifications follow', async () => {
  const screen = await renderWiring()
  const receiveMatch = (id: string, name: string) =>
    receivePush(id, 'match.new', { actor: { ...actor, id: Number(id), name }, matchId: id, affinity: 80 })
  receiveMatch('61', 'Mina')
  await expect.element(screen.getByText(/You and .*Mina/)).toBeVisible()
  receivePush('62', 'message.new', { actor, threadId: 9, preview: 'hello', count: 1 })
  receiveMatch('63', 'Nora')
  receiveMatch('64', 'Ela')
  receiveMatch('65', 'Zoe')
  await expect.element(screen.getByText(/You and .*Mina/)).toBeVisible()
  clearAlert()
  await expect.element(screen.getByText(/matched with .*Zoe.* and .*2.* more/)).toBeVisible()
  clearAlert()
  await expect.element(screen.getByText(/sent you a message/)).toBeVisible()
  clearAlert()
  // No conversation shows that there is someone new.
  navigateTo('/messages/9')
  receiveMatch('66', 'Ida')
  await expect.element(screen.getByText(/You and .*Ida/)).toBeVisible()
})

test('an event that arrives by socket and by push counts once', async () => {
  listenForNotifications()
  startRealtime()
  watchUserChannel(me)
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me}`))
  await refreshNotifications()
  expect(useNotificationsStore.getState().unread).toBe(0)
  await renderWiring()
  const notification = { id: 51, type: 'wheel.ready', params: {}, at: Date.now(), seen: false }
  await script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 1 } })
  await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(1))
  receivePush('51', 'wheel.ready', {})
  const { feed, unread } = useNotificationsStore.getState()
  expect([feed.filter(({ id }) => id === '51').length, unread]).toEqual([1, 1])
})

test('without pushes, an event from the socket shows the notice, once, unless its channel is switched off', async () => {
  startRealtime()
  watchUserChannel(me)
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me}`))
  const screen = await renderWiring()
  const message = (preview: string) => ({ actor, threadId: 7, preview, count: 1 })
  const receiveMessage = (id: number, params: object) => {
    const notification = { id, type: 'message.new', params, at: Date.now(), seen: false }
    return script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 1 } })
  }
  const shownIds = new Set<string | undefined>()
  onTestFinished(subscribeAlert(() => shownIds.add(currentAlert()?.id)))
  const sent = localStorage.getItem('kv.push.sent')!
  localStorage.removeItem('kv.push.sent')
  onTestFinished(() => localStorage.setItem('kv.push.sent', sent))
  const { setChannel } = useNotificationsStore.getState()
  setChannel('messages', false)
  await receiveMessage(53, message('silent'))
  await vi.waitFor(() => expect(useNotificationsStore.getState().feed.some(({ id }) => id === '53')).toBe(true))
  setChannel('messages', true)
  await receiveMessage(54, message('by socket'))
  await expect.element(screen.getByText('by socket')).toBeVisible()
  clearAlert()
  receivePush('54', 'message.new', message('by push'))
  receivePush('55', 'message.new', message('the next one'))
  await expect.element(screen.getByText('the next one')).toBeVisible()
  expect([...shownIds].filter(Boolean)).toEqual(['54', '55'])
})

test('if the push service can’t be reached, the socket’s notice shows after a while', async () => {
  startRealtime()
  watchUserChannel(me)
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me}`))
  const screen = await renderWiring()
  expect(isReachedByPushes()).toBe(true)
  const usual = PUSH_TIMEOUT.ms
  PUSH_TIMEOUT.ms = 0
  onTestFinished(() => void Object.assign(PUSH_TIMEOUT, { ms: usual }))
  const shownIds = new Set<string | undefined>()
  onTestFinished(subscribeAlert(() => shownIds.add(currentAlert()?.id)))
  const receiveMessage = (id: number, preview: string) => {
    const notification = { id, type: 'message.new', params: { actor, threadId: 8, preview, count: 1 }, at: Date.now(), seen: false }
    return script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 1 } })
  }
  // The first one arrives while the app is in the background, so the phone's tray shows it.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const looks = callsOf('getDeliveredNotifications').length
  await receiveMessage(56, 'in the tray')
  await vi.waitFor(() => expect(callsOf('getDeliveredNotifications').length).toBeGreaterThan(looks))
  hidden.mockRestore()
  await receiveMessage(57, 'without a push')
  await expect.element(screen.getByText('without a push')).toBeVisible()
  expect([...shownIds].filter(Boolean)).toEqual(['57'])
})

test('the first page loads although new events arrive meanwhile, and the list contains them', async () => {
  const sent = vi.spyOn(window, 'fetch')
  await script('hold', { on: 'GET /me/notifications' })
  const coming = refreshNotifications()
  await script('held', { on: 'GET /me/notifications' })
  const notification = { id: 71, type: 'wheel.ready', params: {}, at: Date.now(), seen: false }
  await script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 7 } })
  await vi.waitFor(() => expect(useNotificationsStore.getState().unread).toBe(7))
  await script('letGo', { on: 'GET /me/notifications' })
  await coming
  expect(useNotificationsStore.getState()).toMatchObject({ unread: 7, feed: [{ id: '71' }] })
  expect(sent.mock.calls.filter(([url]) => /me\/notifications\?/.test(String(url)))).toHaveLength(1)
  sent.mockRestore()
})

test('after the user has signed out, nothing is shown or opened, and the phone’s push token is invalid', async () => {
  const { storeTokens } = await import('#/core/session/tokens')
  watchSignOut()
  const screen = await renderWiring()
  receivePush('79', 'message.new', { actor, threadId: 7, preview: 'shown', count: 1 })
  await vi.waitFor(() => expect(currentAlert()?.id).toBe('79'))
  receivePush('80', 'message.new', { actor, threadId: 8, preview: 'waits', count: 1 })
  await storeTokens()
  expect(currentAlert()).toBeNull()
  await vi.waitFor(() => expect(callsOf('unregister')).toHaveLength(1))
  expect(localStorage.getItem('kv.push.token')).toBeNull()
  const tray = ['of.tomorrow:7', 'msg:7', 'msg:8'].map((tag) => ({ id: '0', tag }))
  await vi.waitFor(() => expect(callsOf('removeDeliveredNotifications')).toContainEqual({ notifications: tray }))
  receivePush('81', 'message.new', { actor, threadId: 7, preview: 'secret', count: 1 })
  isTapped('82', 'support.reply', { ticketId: 5 }, 'kivora://ticket/5')
  await expect.poll(() => useSheetQueue.getState().isPausing).toBe(false)
  expect(currentAlert()).toBeNull()
  await expect.element(screen.getByText('/', { exact: true })).toBeVisible()
  // Otherwise, it would open for the next user when Android hands it over again.
  expect(localStorage.getItem('kv.push.tapped')?.split('\n')).toContain('82')
})

test('a user who allows notifications later, in the phone’s settings, receives pushes after returning to the app', async () => {
  shell.reply('PushNotifications', 'checkPermissions', { answer: { receive: 'denied' } })
  const other = await signIn()
  const returnToApp = () => document.dispatchEvent(new Event('visibilitychange'))
  await renderWiring()
  const before = callsOf('checkPermissions').length
  returnToApp()
  await vi.waitFor(() => expect(callsOf('checkPermissions').length).toBeGreaterThan(before))
  expect(localStorage.getItem('kv.push.token')).toBeNull()
  shell.reply('PushNotifications', 'checkPermissions', { answer: { receive: 'granted' } })
  returnToApp()
  await vi.waitFor(() => expect(localStorage.getItem('kv.push.sent')).toBe(`${other}:stand-in-push-token`))
})

test('deleting a message removes the tray’s notification of its conversation only if no later one came', async () => {
  const at = Date.now()
  const thread = (...texts: string[]) =>
    toThread(
      { id: 8, kind: 'support', muted: false, archived: false, unread: 2 },
      texts.map((text, k) => ({ id: `${k}`, mine: false, at: at - 9000 + k * 9000, text, deleted: !text || undefined })),
    )!
  setMessages({ threads: [thread('helo', 'hello')] })
  onTestFinished(() => setMessages({ threads: [] }))
  const items = ['hello', 'helo'].map((preview, k) => ({
    id: `${92 - k}`,
    type: 'message.new' as const,
    params: { threadId: 8, preview },
    at: at - k * 9000,
    seen: false,
  }))
  useNotificationsStore.getState().reset(items, null, 2)
  watchReadMessages()
  const looks = () => callsOf('getDeliveredNotifications').length
  const removed = () => callsOf('removeDeliveredNotifications').length
  const [looksBefore, removedBefore] = [looks(), removed()]
  setMessages({ threads: [thread('', 'hello')] })
  await expect.poll(() => useNotificationsStore.getState().feed.map(({ id }) => id)).toEqual(['92'])
  await expect.poll(looks).toBeGreaterThan(looksBefore)
  expect(removed()).toBe(removedBefore)
  setMessages({ threads: [thread('', '')] })
  await expect
    .poll(() => callsOf('removeDeliveredNotifications').slice(removedBefore))
    .toEqual([{ notifications: [{ id: '0', tag: 'msg:8' }] }])
})

test('at the start, messages that the user has read leave the tray’s notification of a new one', async () => {
  onTestFinished(watchOutdatedNotices())
  const { reset, markSeen } = useNotificationsStore.getState()
  reset([], null, 0)
  const looks = callsOf('getDeliveredNotifications').length
  const removed = callsOf('removeDeliveredNotifications').length
  const at = Date.now()
  const message = { type: 'message.new' as const, params: { threadId: 8 } }
  reset(
    [
      { ...message, id: '96', at, seen: false },
      { ...message, id: '95', at: at - 9000, seen: true },
    ],
    null,
    1,
  )
  await expect.poll(() => callsOf('getDeliveredNotifications').length).toBeGreaterThan(looks)
  expect(callsOf('removeDeliveredNotifications')).toHaveLength(removed)
  markSeen(['96'])
  await expect.poll(() => callsOf('removeDeliveredNotifications').slice(removed)).toEqual([{ notifications: [{ id: '0', tag: 'msg:8' }] }])
})

test('the warning about a new sign-in stays in the phone’s tray, because the person who has signed in can mark it as seen', async () => {
  onTestFinished(watchOutdatedNotices())
  const { reset, markSeen } = useNotificationsStore.getState()
  reset([{ type: 'system.newDevice', params: { device: 'Pixel' }, id: '97', at: Date.now(), seen: false }], null, 1)
  const looks = callsOf('getDeliveredNotifications').length
  markSeen(['97'])
  await new Promise((resolve) => setTimeout(resolve))
  expect(callsOf('getDeliveredNotifications')).toHaveLength(looks)
})
