import { expect, onTestFinished, test, vi } from 'vitest'
import { useUnreadNotificationsStore } from '#/core/unread/useUnreadNotifications'
import { MINUTE } from '#/lib/time'
import { toThread } from '#/messages/records'
import { setMessages } from '#/messages/store/setMessages.testing'
import { useBlocksStore } from '#/people/blocksStore'
import { useLikesStore } from '#/people/likesStore'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { setUserActivity } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { watchFirstContacts } from './askPermission'
import { useNotificationsStore } from './notificationsStore'
import { useCurrentPath } from './ownership'
import { presentNotification, watchOutdatedNotices } from './presentNotification'
import { watchReadMessages } from './readMessages'
import type { NotificationType } from './registry'

const { signIn } = claimStandIn()
const present = (type: NotificationType, params: object = {}) =>
  presentNotification({ id: type, type, params: { actor: { id: 7, name: 'Sara' }, ...params }, at: Date.now(), seen: false })

test('a user who was playing isn’t told afterwards that a match can begin', async () => {
  onTestFinished(() => {
    clearAlert()
    setUserActivity('browse')
  })
  await signIn()
  setUserActivity('make')
  present('game.accepted', { roomId: 1 })
  setUserActivity('play')
  present('game.ready', { matchId: 2 })
  present('game.invite', { inviteId: 3, game: 'chess' })
  setUserActivity('browse')
  // The oldest notification comes first.
  await expect.poll(() => currentAlert()?.id).toBe('game.invite')
})

/** An empty conversation with the person who causes the notifications. */
const emptyThread = () => toThread({ id: 5, kind: 'direct', with: { id: 7 }, muted: false, archived: false, unread: 0 }, [])!

test('no notice repeats what the open game or conversation shows', async () => {
  const before = location.href
  onTestFinished(() => {
    clearAlert()
    history.replaceState(null, '', before)
    useCurrentPath.setState({ path: '/' })
  })
  await signIn()
  setMessages({ threads: [{ ...emptyThread(), connected: true }] })
  history.replaceState(null, '', '/chess?match=2')
  present('turn.yours', { matchId: 2 })
  useCurrentPath.setState({ path: '/messages/5' })
  present('game.invite', { inviteId: 3, game: 'chess' })
  present('turn.expiring', { matchId: 4 })
  // The oldest notification comes first.
  await expect.poll(() => currentAlert()?.id).toBe('turn.expiring')
})

test('a game invitation shows over the inviter’s empty conversation, where it may have no card', async () => {
  onTestFinished(() => {
    clearAlert()
    useCurrentPath.setState({ path: '/' })
  })
  await signIn()
  setMessages({ threads: [emptyThread()] })
  useCurrentPath.setState({ path: '/messages/5' })
  present('game.invite', { inviteId: 3, game: 'chess' })
  await expect.poll(() => currentAlert()?.id).toBe('game.invite')
})

test('an invitation to a game from somebody whose conversation is muted brings no notice', async () => {
  onTestFinished(() => clearAlert())
  await signIn()
  setMessages({ threads: [{ ...emptyThread(), muted: true }] })
  present('game.invite', { inviteId: 3, game: 'chess' })
  present('turn.expiring', { matchId: 4 })
  // The oldest notification comes first.
  await expect.poll(() => currentAlert()?.id).toBe('turn.expiring')
})

test('a notice that waits for the end of a match then shows the latest text of its message', async () => {
  onTestFinished(() => {
    clearAlert()
    setUserActivity('browse')
  })
  await signIn()
  setUserActivity('play')
  present('message.new', { threadId: 5, preview: 'Helo' })
  const { feed, receive } = useNotificationsStore.getState()
  receive(feed.map((item) => ({ ...item, params: { ...item.params, preview: 'Hello' } })))
  setUserActivity('browse')
  await expect.poll(() => currentAlert()?.body).toContain('Hello')
})

test('an invitation to a match that the two have played meanwhile isn’t announced after it', async () => {
  onTestFinished(() => {
    clearAlert()
    setUserActivity('browse')
  })
  await signIn()
  setUserActivity('play')
  // The server no longer lists the invitation.
  const invitation = { id: 'old', type: 'game.invite', params: { actor: { id: 7, name: 'Reza' }, inviteId: 3, game: 'chess' } } as const
  presentNotification({ ...invitation, at: Date.now() - MINUTE, seen: false })
  present('turn.expiring', { matchId: 4 })
  setUserActivity('browse')
  await expect.poll(() => currentAlert()?.id).toBe('turn.expiring')
})

test('the first like asks whether the user wants notifications', async () => {
  await signIn()
  watchFirstContacts()
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('default')
  const ask = vi.spyOn(Notification, 'requestPermission').mockResolvedValue('denied')
  onTestFinished(() => void vi.restoreAllMocks())
  useLikesStore.getState().like(7)
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
})

test('somebody who keeps writing makes the phone vibrate once', async () => {
  onTestFinished(() => clearAlert())
  const vibrate = vi.spyOn(navigator, 'vibrate').mockReturnValue(true)
  onTestFinished(() => vibrate.mockRestore())
  await signIn()
  for (const [threadId, times] of [
    [5, 1],
    [5, 1],
    [6, 2],
  ]) {
    present('message.new', { threadId, preview: `from ${threadId}` })
    await expect.poll(() => currentAlert()?.body).toContain(`from ${threadId}`)
    expect(vibrate).toHaveBeenCalledTimes(times!)
    clearAlert()
  }
})

test('a block removes the person’s notice with its reply field, and no further one shows', async () => {
  onTestFinished(() => void useBlocksStore.setState({ ids: [] }))
  onTestFinished(watchOutdatedNotices())
  await signIn()
  present('message.new', { threadId: 5, preview: 'Rude words' })
  await expect.poll(() => currentAlert()?.reply).toBeTruthy()
  useBlocksStore.setState({ ids: [7] })
  expect(currentAlert()).toBeNull()
  present('post.mention', { postId: 11 })
  present('game.invite', { inviteId: 3, game: 'chess', actor: { id: 8, name: 'Mina' } })
  await expect.poll(() => currentAlert()?.id).toBe('game.invite')
})

test('after a block, the person’s unseen notifications no longer count on the server, which would count them after a restart', async () => {
  onTestFinished(() => void useBlocksStore.setState({ ids: [] }))
  onTestFinished(watchOutdatedNotices())
  await signIn()
  useNotificationsStore.setState({ feed: [], hidden: [], unread: 0 })
  useNotificationsStore
    .getState()
    .receive(
      [7, 7, 8].map((id, k) => ({ id: `${k}`, type: 'people.like', params: { actor: { id, name: 'Somebody' } }, at: k, seen: false })),
    )
  useBlocksStore.setState({ ids: [7] })
  expect(useNotificationsStore.getState().unread).toBe(1)
  expect(useUnreadNotificationsStore.getState().total).toBe(1)
})

test('the notice of a message goes when its conversation opens', async () => {
  onTestFinished(() => useCurrentPath.setState({ path: '/' }))
  watchReadMessages()
  await signIn()
  present('message.new', { threadId: 5, preview: 'Hello' })
  await expect.poll(() => currentAlert()?.body).toContain('Hello')
  useCurrentPath.setState({ path: '/messages/5' })
  await expect.poll(currentAlert).toBeNull()
})
