import { beforeAll, beforeEach, expect, test } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { MINUTE } from '#/lib/time'
import { ensureThread } from '#/messages/store/receive/readMessages'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { giveBrowser } from '../../dev/browser'
import { chatBetween, markRead, sendMessage } from '../../dev/server/routes/chats'
import { createInvite } from '../../dev/server/routes/invites'
import { notifyUser } from '../../dev/server/routes/notifications'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import { deleteNotifications, listenForNotifications, loadNotifications, refreshNotifications, seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { presentNotification, sendReply } from './presentNotification'

giveBrowser()
const server = standInForTests()
const store = () => useNotificationsStore.getState()

let user: User
beforeAll(() => {
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
  listenForNotifications()
})
beforeEach(async () => {
  user = await server.signIn()
  watchUserChannel(String(user.id))
  // An event sent before the subscription is ready could be missed, and the test would then wait
  // for it in vain. The name must contain the same id as the channel watched above.
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${user.id}`))
  await refreshNotifications()
})

// Each row has the change made while the list is still loading, then the seen marks and the count
// expected afterwards. The late response must neither drop the new item nor undo what the user did
// with it.
test.each([
  ['is added to it', async () => {}, [false], 1],
  ['stays seen', async (id: string) => seeNotifications([id]), [true], 0],
  [
    'stays away if the user removes it',
    (id: string) => {
      store().remove([id])
      return deleteNotifications([id])
    },
    [],
    0,
  ],
])('an item that arrives while the list loads %s', async (_, change, seen, unread) => {
  const letGo = server.standIn.hold('GET /me/notifications')
  const loading = refreshNotifications()
  // Without this, the event could be sent before the request for the list, and there would be no
  // overlap to test.
  await letGo.reached
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await expect.poll(() => store().feed.length).toBe(1)
  await change(store().feed[0]!.id)
  letGo()
  await loading
  expect([store().feed.map((item) => item.seen), store().unread]).toEqual([seen, unread])
})

test('an item that arrives while a filtered list is refreshed is counted', async () => {
  await loadNotifications('games')
  const letGo = server.standIn.hold('GET /me/notifications')
  const refreshing = refreshNotifications()
  await letGo.reached
  notifyUser(server.standIn, user, 'wheel.ready', {})
  // The list is filtered by games, so the item is looked for in the count and not in the feed.
  await expect.poll(() => store().unread).toBe(1)
  letGo()
  await refreshing
  // The refresh must neither lose the item that the event has counted nor count it a second time.
  expect(store().unread).toBe(1)
})

test('the count that comes with a new item leaves out those that the user has just seen', async () => {
  for (let k = 0; k < 3; k++) notifyUser(server.standIn, user, 'wheel.ready', {})
  await expect.poll(() => store().feed.length).toBe(3)
  // They are reported together, a moment later.
  for (const { id } of store().feed) seeNotifications([id])
  notifyUser(server.standIn, user, 'wheel.ready', {})
  await expect.poll(() => store().feed.length).toBe(4)
  // The server hasn't heard yet that three items were seen, so its count has to be lowered by
  // them: 4 - 3 = 1.
  expect(store().unread).toBe(1)
})

test('an answer marks its message as read, even if the phone doesn’t have that yet', async () => {
  const { standIn } = server
  const sara = standIn.world.addUser({ name: 'Sara' })
  const chat = chatBetween(standIn.world, user, sara)
  // A minute older than the second message, so that their times differ. The thread is loaded with
  // this one, already read.
  sendMessage(standIn, chat, sara, { text: 'Hello', at: Date.now() - MINUTE })
  markRead(standIn, chat, user)
  await ensureThread(chat.id)
  const { id, at } = sendMessage(standIn, chat, sara, { text: 'Are you there?' })
  // The answer passes the time of its message instead of an id, and doesn't wait for the phone to
  // receive that message.
  await sendReply(chat.id, 'On my way', at)
  // Reads the mark on the server's side. One beyond the message passes too, since the reply itself
  // may move it further.
  await expect.poll(() => chat.read.get(user.id)).toBeGreaterThanOrEqual(id)
})

test('an older invitation to a game doesn’t cover a match that begins while the app checks it', async () => {
  const { standIn } = server
  const sara = standIn.world.addUser({ name: 'Sara' })
  const { id: inviteId } = createInvite(standIn, sara, user, 'chess')
  const letGo = standIn.hold('GET /games/invites')
  const params = { actor: { id: sara.id, name: 'Sara' }, inviteId, game: 'chess' }
  presentNotification({ id: 'invitation', type: 'game.invite', params, at: Date.now() - MINUTE, seen: false })
  await letGo.reached
  // The match begins after the check was requested and before its answer, so whether the user is
  // free has to be decided again when the answer is there.
  useSheetQueue.setState({ activity: 'play' })
  letGo()
  await expect.poll(() => useSheetQueue.getState().current).toBeNull()
  expect(currentAlert()).toBeNull()
  useSheetQueue.setState({ activity: 'browse' })
  // The invitation has waited and wasn't thrown away: it appears as soon as the user is no longer
  // playing.
  await expect.poll(() => currentAlert()?.id).toBe('invitation')
})
