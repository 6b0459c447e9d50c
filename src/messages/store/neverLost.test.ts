import { setMaxListeners } from 'node:events'
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { giveBrowser } from '../../../dev/browser'
import { giveLocalStorage } from '../../../dev/localStorage'
import { Upload } from '../../../dev/phones'
import { type Chat, chatBetween, connectUsers, markRead, openChat, sendMessage, toggleReaction } from '../../../dev/server/routes/chats'
import { actorOf, notifyUser } from '../../../dev/server/routes/notifications'
import { startStandIn } from '../../../dev/server/standIn'
import { blocksOf } from '../../../dev/server/town/bonds'
import type { User } from '../../../dev/server/world'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const disk = giveLocalStorage()
const page = giveBrowser()
vi.stubGlobal('XMLHttpRequest', Upload)
vi.stubGlobal('navigator', { onLine: true })
// Every start of the app adds its own listeners.
setMaxListeners(0, page, document)

/** Waits, because a busy machine may be slow. */
const waitUntil = (check: () => unknown) => vi.waitFor(check)

const POST = 'POST /conversations/:id/messages'
const REACT = `${POST}/:message/react`
let me: User
let peer: User
let chat: Chat
let app: Awaited<ReturnType<typeof openApp>>

/** Starts the app as on a phone, up to its first list. */
async function openApp() {
  vi.resetModules()
  const { buildSettings } = await import('#/core/build/buildSettings')
  buildSettings.realtimeOrigin = server.origin
  await server.signIn({ id: me.id })
  const [store, sync, reading, live, outbox, queue, entries, unsentQueue, socket, tokens] = await Promise.all([
    import('./messagesStore'),
    import('./list/sync'),
    import('./receive/readMessages'),
    import('./receive/live'),
    import('./send/outbox'),
    import('./send/sendMessages'),
    import('./send/outboxStore'),
    import('#/core/net/writing/unsentQueues'),
    import('#/core/realtime/socket'),
    import('#/core/session/tokens'),
  ])
  unsentQueue.RETRY_PAUSES.fill(20)
  socket.startRealtime()
  socket.watchUserChannel(String(me.id))
  await new Promise<void>((ready) => socket.onChannelReady(ready, `private-user.${me.id}`))
  await live.startMessages()
  const { send, retry, deleteMessage, edit, react } = store.useMessages.getState()
  const messages = () => store.useMessages.getState().threads.find(({ id }) => id === chat.id)?.messages ?? []
  return {
    ...sync,
    ...reading,
    ...socket,
    ...outbox,
    ...queue,
    ...entries,
    ...unsentQueue,
    ...tokens,
    ...store,
    send,
    retry,
    deleteMessage,
    edit,
    react,
    messages,
  }
}

/** Ends the app abruptly and leaves its storage as it is. */
async function killApp(): Promise<void> {
  const left = [...disk]
  await app.storeTokens()
  app.useOutbox.setState({ entries: [] })
  disk.clear()
  for (const [key, text] of left) disk.set(key, text)
}

beforeEach(async () => {
  disk.clear()
  server.standIn.endTroubles()
  const { world, realtime } = server.standIn
  me = world.addUser({ name: 'Me' })
  peer = world.addUser({ name: 'Sara' })
  chat = chatBetween(world, me, peer)
  sendMessage({ world, realtime }, chat, peer, { text: 'hello' })
  app = await openApp()
  await app.syncThread(chat.id)
  server.standIn.calls.length = 0
})

// A running app would retry its unsent messages during the next test, use up planned failures and change the storage.
afterEach(() => killApp())

const sendFromPeer = (text: string, sender = peer) => sendMessage(server.standIn, chat, sender, { text })
const sendText = (text: string) => app.send(chat.id, text)
const shown = () => app.messages().map(({ id, text, state }) => [id, text, state])
const visibleTexts = () => app.messages().flatMap(({ text, deleted }) => (deleted ? [] : [text]))
const stored = () => chat.messages.map(({ id, text }) => [String(id), text, undefined])
/** Only in this chat, because the app of the previous test may still be sending to its own. */
const posts = () => server.standIn.calls.filter(({ method, path }) => method === 'POST' && path === `/conversations/${chat.id}/messages`)
/** From now on, only an event makes the app send a failed message again. */
const neverRetry = () => app.RETRY_PAUSES.fill(3_600_000)
const reportOnline = () => page.dispatchEvent(new Event('online'))
const waitForFailure = () => waitUntil(() => expect(app.messages().at(-1)?.state).toBe('failed'))

interface Error {
  run: () => unknown
  /** The messages that both users see at the end, in this order. */
  texts: string[]
}

const troubles: Record<string, Error> = {
  'none: the echo comes before the answer': { run: () => sendText('a'), texts: ['hello', 'a'] },
  'the answer comes before the echo': {
    run: async () => {
      server.standIn.realtime.silent = true
      sendText('a')
      await waitUntil(() => expect(shown()).toEqual(stored()))
      server.standIn.realtime.silent = false
      server.standIn.realtime.sendToUser(me, 'message.sent', { message: chat.messages.at(-1) })
      sendFromPeer('b')
    },
    texts: ['hello', 'a', 'b'],
  },
  'the network returns long before the next attempt': {
    run: async () => {
      neverRetry()
      server.standIn.trouble({ on: POST, status: 503 })
      sendText('a')
      await waitForFailure()
      reportOnline()
    },
    texts: ['hello', 'a'],
  },
  'the other user reacts before the answer comes, and there is no echo': {
    run: async () => {
      server.standIn.realtime.silent = true
      const answer = server.standIn.hold(POST)
      sendText('a')
      await answer.reached
      server.standIn.realtime.silent = false
      toggleReaction(server.standIn, chat, chat.messages[1]!, peer, 'love')
      await waitUntil(() => expect(app.messages()[1]).toMatchObject({ text: 'a', reactions: [{ emoji: 'love' }] }))
      answer()
    },
    texts: ['hello', 'a'],
  },
  'the message was stored, and neither answer nor echo came': {
    run: () => {
      server.standIn.realtime.silent = true
      server.standIn.trouble({ on: POST, drop: 'after', times: 2 })
      sendText('a')
    },
    texts: ['hello', 'a'],
  },
  'the answer is lost, and the next page brings the message': {
    run: async () => {
      neverRetry()
      server.standIn.realtime.silent = true
      server.standIn.trouble({ on: POST, drop: 'after' })
      sendText('a')
      await waitForFailure()
      await app.syncThread(chat.id)
    },
    texts: ['hello', 'a'],
  },
  'five failures, and then the network is back': {
    run: async () => {
      server.standIn.trouble({ on: POST, status: 503, times: 3 })
      server.standIn.trouble({ on: POST, drop: 'before', times: 2 })
      sendText('a')
      await waitUntil(() => expect(posts()).toHaveLength(5))
      await waitForFailure()
      reportOnline()
      await waitUntil(() => expect(posts()).toHaveLength(6))
      expect(new Set(posts().map(({ headers }) => headers['idempotency-key'])).size).toBe(1)
    },
    texts: ['hello', 'a'],
  },
  'the server can’t store messages for some minutes': {
    run: async () => {
      server.standIn.trouble({ on: POST, status: 500, times: 9999 })
      sendText('a')
      const { id, text } = app.messages().at(-1)!
      app.send(chat.id, 'b', { replyTo: { id, text, mine: true, kind: 'text' } })
      // Each has four retries of its own.
      await waitUntil(() => expect(posts()).toHaveLength(14))
      server.standIn.endTroubles()
      reportOnline()
      await waitUntil(() => expect(chat.messages).toHaveLength(3))
      expect(chat.messages.at(-1)!.reply_to).toBe(chat.messages.at(-2)!.id)
    },
    texts: ['hello', 'a', 'b'],
  },
  'the server can store messages again, and the user writes another one before anything is retried': {
    run: async () => {
      server.standIn.trouble({ on: POST, status: 500, times: 9999 })
      sendText('a')
      await waitUntil(() => expect(posts()).toHaveLength(5))
      await waitForFailure()
      server.standIn.endTroubles()
      sendText('b')
    },
    texts: ['hello', 'a', 'b'],
  },
  'a network that leads nowhere, until any other call is answered': {
    run: async () => {
      neverRetry()
      server.standIn.realtime.silent = true
      server.standIn.trouble({ on: POST, drop: 'before' })
      sendText('a')
      await waitForFailure()
      const { useReachability, noteResponse } = await import('#/core/net/connection/reachability')
      useReachability.setState({ isUnreachable: true })
      noteResponse()
      await waitUntil(() => expect(posts()).toHaveLength(2))
      server.standIn.realtime.silent = false
    },
    texts: ['hello', 'a'],
  },
  'the first of three fails twice': {
    run: () => {
      server.standIn.trouble({ on: POST, status: 500, times: 2 })
      for (const text of ['a', 'b', 'c']) sendText(text)
    },
    texts: ['hello', 'a', 'b', 'c'],
  },
  'the app ends before the message has left': {
    run: async () => {
      server.standIn.trouble({ on: POST, drop: 'before' })
      sendText('a')
      sendText('b')
      await killApp()
      app = await openApp()
      await app.syncThread(chat.id)
    },
    texts: ['hello', 'a', 'b'],
  },
  'the app ends while the server stores the message': {
    run: async () => {
      server.standIn.trouble({ on: POST, drop: 'after' })
      sendText('a')
      await waitUntil(() => expect(chat.messages).toHaveLength(2))
      await killApp()
      app = await openApp()
      await app.syncThread(chat.id)
    },
    texts: ['hello', 'a'],
  },
  'two are unsent, the app is opened anew, and a third is written at once': {
    run: async () => {
      server.standIn.trouble({ on: POST, status: 503, times: 9999 })
      sendText('a')
      sendText('b')
      await waitForFailure()
      await killApp()
      server.standIn.endTroubles()
      app = await openApp()
      sendText('c')
      // The list contains only the last message.
      await app.syncThread(chat.id)
    },
    texts: ['hello', 'a', 'b', 'c'],
  },
  'the next start is offline, and something new is written in it': {
    run: async () => {
      server.standIn.trouble({ on: POST, drop: 'before', times: 5 })
      sendText('a')
      await killApp()
      server.standIn.trouble({ on: 'GET /conversations', drop: 'before' })
      app = await openApp()
      const { toThread } = await import('#/messages/records')
      const thread = toThread({ id: chat.id, with: { id: peer.id } as never, muted: false, archived: false, unread: 0 }, [])
      // As restored from the cache.
      app.useMessages.getState().hydrate([thread!])
      sendText('b')
      await killApp()
      server.standIn.endTroubles()
      app = await openApp()
      await app.syncThread(chat.id)
    },
    texts: ['hello', 'a', 'b'],
  },
  'the answer is lost, and more than a page follows before the app is opened again': {
    run: async () => {
      server.standIn.realtime.silent = true
      server.standIn.trouble({ on: POST, drop: 'after' })
      sendText('a')
      await waitUntil(() => expect(chat.messages).toHaveLength(2))
      await killApp()
      for (let n = 1; n <= 60; n++) sendFromPeer(String(n))
      server.standIn.realtime.silent = false
      const answer = server.standIn.hold(POST)
      app = await openApp()
      await app.syncThread(chat.id)
      answer()
      await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
      while (await app.loadOlder(chat.id));
    },
    texts: ['hello', 'a', ...Array.from({ length: 60 }, (_, n) => String(n + 1))],
  },
  'another phone of the same person says the same at the same time': {
    run: async () => {
      server.standIn.trouble({ on: POST, delayMs: 80 })
      sendText('a')
      sendFromPeer('a', me)
      sendFromPeer('b', me)
    },
    texts: ['hello', 'a', 'b', 'a'],
  },
  'two hundred messages while the phone was away, and one just as it returns': {
    run: async () => {
      server.standIn.realtime.silent = true
      for (let n = 1; n <= 200; n++) sendFromPeer(String(n))
      server.standIn.realtime.silent = false
      app.forceReconnect()
      await new Promise<void>((ready) => app.onChannelReady(ready, `private-user.${me.id}`))
      sendFromPeer('now')
      await waitUntil(() => expect(app.messages().at(-1)?.text).toBe('now'))
      sendText('a')
      await waitUntil(() => expect(app.messages().at(-1)?.state).toBeUndefined())
      await app.syncThread(chat.id)
      expect(shown()).toEqual(stored().slice(-40))
      while (await app.loadOlder(chat.id));
    },
    texts: ['hello', ...Array.from({ length: 200 }, (_, n) => String(n + 1)), 'now', 'a'],
  },
  'the phone’s storage is full': {
    run: () => {
      const set = vi.spyOn(disk, 'set').mockImplementation(() => {
        throw new DOMException('full', 'QuotaExceededError')
      })
      server.standIn.trouble({ on: POST, status: 503 })
      sendText('a')
      return waitUntil(() => expect(posts()).toHaveLength(2)).finally(() => set.mockRestore())
    },
    texts: ['hello', 'a'],
  },
  'something is said while the newest page is on its way': {
    run: async () => {
      const loading = app.syncThread(chat.id)
      await waitUntil(() => expect(server.standIn.calls.map(({ path }) => path)).toContain(`/conversations/${chat.id}/messages`))
      sendFromPeer('a')
      sendText('b')
      await loading
    },
    texts: ['hello', 'a', 'b'],
  },
}

test.each(Object.entries(troubles))('%s', async (_, { run, texts }) => {
  await run()
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  await waitUntil(() => expect(shown()).toEqual(stored()))
  expect(stored().map(([, text]) => text)).toEqual(texts)
  expect(disk.has('kv.outbox')).toBe(false)
})

test.each(['', ', also if the first request fails'])('two messages from a new person bring their whole conversation%s', async (also) => {
  const { world } = server.standIn
  if (also) server.standIn.trouble({ on: 'GET /conversations/:id', status: 503 })
  const reza = world.addUser({ name: 'Reza' })
  const begun = chatBetween(world, me, reza)
  for (const text of ['hi', 'are you there?']) sendMessage(server.standIn, begun, reza, { text })
  const thread = () => app.useMessages.getState().threads.find(({ id }) => id === begun.id)
  await waitUntil(() => expect(thread()?.messages.map(({ text }) => text)).toEqual(['hi', 'are you there?']))
  expect(thread()?.unread).toBe(2)
})

test('a match appears in the list at once and after a restart, and counts as new until the user opens it', async () => {
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  const { id } = connectUsers(server.standIn.world, me, reza)
  const isHere = () => app.useMessages.getState().threads.some((thread) => thread.id === id)
  const matches = async () => (await import('#/core/unread/unreadStore')).useUnreadStore.getState().matches
  notifyUser(server.standIn, me, 'match.new', { actor: actorOf(reza), matchId: id })
  await waitUntil(() => expect(isHere()).toBe(true))
  expect(await matches()).toBe(1)
  await killApp()
  app = await openApp()
  expect(isHere()).toBe(true)
  expect(await matches()).toBe(1)
  // The conversation opens, and the server is asked for its state.
  app.keepThreadFresh(id)()
  await app.fetchNewMessages(id)
  expect(isHere()).toBe(true)
  expect(await matches()).toBe(0)
})

test('without a socket, the open conversation polls for new messages', async () => {
  const { realtime } = server.standIn
  const timers = vi.spyOn(globalThis, 'setInterval')
  const leave = (await import('./receive/live')).watchThread(chat.id)
  const ask = timers.mock.calls.at(-1)![0] as () => void
  timers.mockRestore()
  realtime.down = true
  realtime.cut()
  await waitUntil(() => expect(app.isRealtimeConnected()).toBe(false))
  sendFromPeer('are you there?')
  ask()
  await waitUntil(() => expect(shown()).toEqual(stored()))
  leave()
  realtime.down = false
})

test('a message refused for the daily cap shows its reason, also after a restart, until it can be sent', async () => {
  server.standIn.trouble({ on: POST, status: 429, body: { error: 'chat_cap', cap: 5 }, times: 2 })
  sendText('a')
  const refused = { state: 'failed', refused: 'chat_cap', text: 'a' }
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject(refused))
  expect(app.useMessages.getState().capServer).toMatchObject({ cap: 5, left: 0 })
  app.retry(chat.id, app.messages().at(-1)!.id)
  await waitUntil(() => expect(posts()).toHaveLength(2))
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject(refused))

  await killApp()
  app = await openApp()
  reportOnline()
  expect(app.messages().at(-1)).toMatchObject(refused)
  const { useWalletStore } = await import('#/rewards/walletStore')
  useWalletStore.getState().extendGold(30)
  await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('a'))
  await waitUntil(() => expect(app.messages().at(-1)?.state).toBeUndefined())
  expect(posts()).toHaveLength(3)
})

test.each([
  ['the daily cap', { status: 429, body: { error: 'chat_cap', cap: 5 } }],
  ['a restriction', { status: 403, body: { error: 'sanctioned' } }],
])('the card of a game invitation isn’t kept for later if %s refuses it', async (_, refusal) => {
  server.standIn.trouble({ on: POST, ...refusal })
  app.send(chat.id, '', { game: { game: 'chess', state: 'invite' } })
  expect(app.messages()).toHaveLength(2)
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  expect(shown()).toEqual(stored())
})

test('a message that the other user’s settings forbid stays with this reason', async () => {
  server.standIn.trouble({ on: POST, status: 403, body: { error: 'message_from' } })
  sendText('a')
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject({ state: 'failed', refused: 'message_from' }))
})

test('of several refused messages, only the chosen one is sent again', async () => {
  server.standIn.trouble({ on: POST, status: 422, times: 2 })
  sendText('a')
  sendText('b')
  await waitUntil(() => expect(app.useOutbox.getState().entries.map(({ refused }) => refused)).toEqual(['rejected', 'rejected']))
  app.retry(chat.id, app.messages().at(-1)!.id)
  await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('b'))
  await waitUntil(() => expect(app.useOutbox.getState().entries).toMatchObject([{ body: 'a', refused: 'rejected' }]))
})

test('an unsent message isn’t delivered after its writer has blocked the other user on another phone', async () => {
  neverRetry()
  server.standIn.trouble({ on: POST, status: 503 })
  sendText('unsent')
  await waitUntil(() => expect(posts()).toHaveLength(1))
  blocksOf(server.standIn.world, me).block.add(peer.id)
  reportOnline()
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  expect(posts()).toHaveLength(1)
  expect(shown()).toEqual(stored())
})

test('nor if the app restarts after the block, before it has loaded the conversation', async () => {
  server.standIn.trouble({ on: POST, status: 503, times: 9999 })
  sendText('unsent')
  await waitForFailure()
  await killApp()
  blocksOf(server.standIn.world, me).block.add(peer.id)
  server.standIn.endTroubles()
  app = await openApp()
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  expect(stored()).toHaveLength(1)
})

test('a message that couldn’t be sent for more than a day waits for a tap', async () => {
  server.standIn.trouble({ on: POST, status: 503, times: 9999 })
  for (const text of ['I’m at your door', 'Please open!']) sendText(text)
  await waitForFailure()
  await killApp()
  const entries = JSON.parse(disk.get('kv.outbox')!)
  disk.set('kv.outbox', JSON.stringify(entries.map((entry: { at: number }) => ({ ...entry, at: entry.at - 25 * 3_600_000 }))))
  server.standIn.endTroubles()
  server.standIn.calls.length = 0
  app = await openApp()
  await app.syncThread(chat.id)
  await app.sendAllMessages(chat.id)
  expect(app.messages().map(({ text, state }) => [text, state])).toEqual([
    ['hello', undefined],
    ['I’m at your door', 'failed'],
    ['Please open!', 'failed'],
  ])
  expect(posts()).toEqual([])
  app.retry(chat.id, app.messages().at(-1)!.id)
  await waitUntil(() => expect(stored().map(([, text]) => text)).toEqual(['hello', 'I’m at your door', 'Please open!']))
})

test('sending today’s message again doesn’t send one that has waited since yesterday', async () => {
  server.standIn.trouble({ on: POST, status: 503, times: 9999 })
  sendText('I’m at your door')
  await waitForFailure()
  const isFirst = ({ body }: { body: string }) => body === 'I’m at your door'
  app.changeEntries(isFirst, { at: Date.now() - 25 * 3_600_000 })
  sendText('Good morning')
  await waitForFailure()
  server.standIn.endTroubles()
  app.retry(chat.id, app.messages().at(-1)!.id)
  await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('Good morning'))
  expect(stored().map(([, text]) => text)).toEqual(['hello', 'Good morning'])
})

test('an old message that a limit still holds up is sent at the first tap', async () => {
  server.standIn.trouble({ on: POST, status: 429, body: { error: 'chat_cap', cap: 5 } })
  sendText('a')
  await waitUntil(() => expect(app.useOutbox.getState().entries).toMatchObject([{ refused: 'chat_cap' }]))
  const written = Date.now() - 30 * 3_600_000
  app.useOutbox.setState(({ entries }) => ({ entries: entries.map((entry) => ({ ...entry, at: written })) }))
  app.retry(chat.id, app.messages().at(-1)!.id)
  await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('a'))
})

test('the next user of the phone gets nothing of what the last one hadn’t sent', async () => {
  server.standIn.trouble({ on: POST, status: 503, times: 9999 })
  sendText('unsent')
  await killApp()
  vi.resetModules()
  const [{ useOutbox }, { changeOwner }] = await Promise.all([import('./send/outboxStore'), import('#/core/storage/persistedStore')])
  expect(useOutbox.getState().entries).toHaveLength(1)
  changeOwner(String(peer.id))
  expect(useOutbox.getState().entries).toEqual([])
})

test('a read mark is stored at once, because the phone also stores that the messages are read', () => {
  app.useMessages.getState().read(chat.id)
  expect(disk.get('kv.writes')).toContain(`/conversations/${chat.id}/read`)
})

test('a user who hides read receipts sends no read mark before the server knows that', async () => {
  const { applyServerSettings } = await import('#/account/settingsSync')
  const { useChatSettingsStore } = await import('#/messages/chatSettingsStore')
  const { saveOpenWork } = await import('#/lib/foreground')
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  const marks = () => server.standIn.calls.filter(({ path }) => path === `/conversations/${chat.id}/read`)
  applyServerSettings({ privacy: { readReceipts: true } }, performance.now())
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 503, times: 99 })
  useChatSettingsStore.getState().set({ readReceipts: false })
  app.useMessages.getState().read(chat.id)
  // Otherwise the mark is queued only after a pause.
  void saveOpenWork()
  await sendQueuedWrites()
  expect(marks()).toHaveLength(0)
  server.standIn.endTroubles()
  await waitUntil(async () => {
    await sendQueuedWrites()
    expect(marks()).toHaveLength(1)
  })
})

test('the next user of the phone marks nothing as read that the last one has read', async () => {
  const { saveOpenWork } = await import('#/lib/foreground')
  const { changeOwner } = await import('#/core/storage/persistedStore')
  app.useMessages.getState().read(chat.id)
  changeOwner(String(peer.id))
  void saveOpenWork()
  expect(disk.get('kv.writes') ?? '').not.toContain(`/conversations/${chat.id}/read`)
})

test('with a clock that is a day ahead, the daily cap doesn’t end early, and its notice isn’t repeated', async () => {
  const { currentAlert, clearAlert } = await import('#/ui/kit/notices/alertStore')
  const { noteServerTime } = await import('#/core/clock/serverClock')
  const resets_at = Date.now() + 3_600_000
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  noteServerTime(Date.now() - 86_400_000, 0)
  // The stand-in server uses the same wrong clock, so its responses are given the right time.
  const dateSpy = vi.spyOn(Date.prototype, 'toUTCString').mockReturnValue(new Date(Date.now() - 86_400_000).toUTCString())
  onTestFinished(() => dateSpy.mockRestore())
  // Each list has the stand-in's own count, which doesn't know this cap.
  server.standIn.trouble({ on: 'GET /conversations', drop: 'before', times: 99 })
  server.standIn.trouble({ on: POST, status: 503 })
  server.standIn.trouble({ on: POST, status: 429, body: { error: 'chat_cap', cap: 5, resets_at }, times: 2 })
  sendText('a')
  await waitUntil(() => expect(currentAlert()?.id).toBe('chat.chat_cap'))
  clearAlert()
  reportOnline()
  const { capLeft } = await import('./firstMessages')
  expect(capLeft(app.useMessages.getState(), false)).toBe(0)
  expect(posts()).toHaveLength(2)
  // Gold that only this phone knows of causes another attempt, which the server refuses again.
  const { useWalletStore } = await import('#/rewards/walletStore')
  useWalletStore.getState().extendGold(30)
  await waitUntil(() => expect(posts()).toHaveLength(3))
  await waitForFailure()
  expect(currentAlert()).toBeNull()
  vi.useRealTimers()
})

test('a message withdrawn while it was being sent disappears for both users', async () => {
  const letGo = server.standIn.hold(POST)
  sendText('a')
  await letGo.reached
  app.deleteMessage(chat.id, app.messages().at(-1)!.id)
  letGo()
  await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ deleted: true }))
  expect(visibleTexts()).toEqual(['hello'])
})

test('a withdrawn message that is the newest one doesn’t make the conversation seem incomplete, and deleted messages aren’t counted', async () => {
  const { isBehind } = await import('./receive/merge')
  server.standIn.realtime.silent = true
  Object.assign(sendFromPeer('b'), { deleted: true, text: null })
  const letGo = server.standIn.hold(POST)
  sendText('a')
  await letGo.reached
  app.deleteMessage(chat.id, app.messages().at(-1)!.id)
  letGo()
  await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ sender_id: me.id, deleted: true }))
  await app.refreshThreads()
  await app.syncThread(chat.id)
  const thread = app.useMessages.getState().threads.find(({ id }) => id === chat.id)!
  expect([isBehind(thread), thread.unread]).toEqual([false, 1])
})

test.each<[string, { isFirst?: true; isLost?: true; isListed?: true }]>([
  ['a message', {}],
  ['the first message', { isFirst: true }],
  ['a message whose response is lost', { isLost: true }],
  ['a message that the next list contains, and whose response is lost', { isListed: true, isLost: true }],
])('a conversation that is deleted while %s is being sent stays deleted', async (_, { isFirst, isLost, isListed }) => {
  const { world, realtime } = server.standIn
  realtime.silent = true
  const talk = isFirst ? connectUsers(world, me, world.addUser({ name: 'Nima' })) : chat
  await app.ensureThread(talk.id)
  const before = talk.messages.at(-1)?.id ?? 0
  const answer = server.standIn.hold(POST, isLost && { drop: 'after' })
  if (isLost) server.standIn.trouble({ on: POST, drop: 'after', times: 99 })
  app.send(talk.id, 'a')
  await answer.reached
  const sent = talk.messages.at(-1)!
  app.useMessages.getState().clearThread(talk.id)
  await waitUntil(() => expect(talk.cleared.has(me.id)).toBe(true))
  // As if the message had arrived only after the deletion.
  Object.assign(sent, { deleted: false, text: 'a' })
  talk.cleared.set(me.id, before)
  realtime.silent = false
  realtime.sendToUser(me, 'message.sent', { message: sent })
  const reza = world.addUser({ name: 'Reza' })
  const other = chatBetween(world, me, reza)
  sendMessage(server.standIn, other, reza, { text: 'hi' })
  const ids = () => app.useMessages.getState().threads.flatMap(({ id }) => (id === talk.id || id === other.id ? id : []))
  await waitUntil(() => expect(ids()).toContain(other.id))
  if (isListed) await app.refreshThreads()
  answer()
  await waitUntil(() => expect(talk.cleared.get(me.id)).toBe(sent.id))
  await waitUntil(async () => {
    await app.refreshThreads()
    expect(ids()).toEqual([other.id])
  })
})

test('withdrawing a message doesn’t delete a conversation that the user has opened again after deleting it', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  app.useMessages.getState().clearThread(chat.id)
  await waitUntil(() => expect([chat.cleared.has(me.id), queuedKinds()]).toEqual([true, []]))
  await app.ensureThread(chat.id)
  const letGo = server.standIn.hold(POST)
  sendText('a')
  await letGo.reached
  app.deleteMessage(chat.id, app.messages().at(-1)!.id)
  letGo()
  await waitUntil(() => expect([chat.messages.at(-1)!.deleted, queuedKinds()]).toEqual([true, []]))
  expect(server.standIn.calls.filter(({ method, path }) => method === 'DELETE' && path === `/conversations/${chat.id}`)).toHaveLength(1)
})

test('a menu that was opened before the message had its id still deletes it', async () => {
  sendText('a')
  const { id } = app.messages().at(-1)!
  await waitUntil(() => expect(shown()).toEqual(stored()))
  app.deleteMessage(chat.id, id)
  await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ deleted: true }))
})

test.each([
  ['after a broken connection', { drop: 'before' }],
  ['even if it has often failed, as soon as the server accepts a later one', { status: 500, times: 5 }],
] as const)('a reply to the user’s own unsent message quotes it for the other user, too, %s', async (_, trouble) => {
  const id = writeNamed('a')
  server.standIn.trouble({ on: POST, saying: id, ...trouble })
  sendText('b')
  app.send(chat.id, 'c', { replyTo: { id, text: 'a', mine: true, kind: 'text' } })
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const [a, c] = ['a', 'c'].map((words) => chat.messages.find(({ text }) => text === words)!)
  expect(c!.reply_to).toBe(a!.id)
  expect(app.messages().at(-1)!.replyTo).toMatchObject({ id: String(a!.id), text: 'a' })
})

test.each([{ status: 422 }, { status: 413, body: '<html>Too large</html>' }])(
  'a message that was refused for good ($status) is shown as failed and doesn’t block the next ones',
  async (answer) => {
    server.standIn.trouble({ on: POST, ...answer })
    sendText('a')
    sendText('b')
    await waitUntil(() =>
      expect(shown().slice(-2)).toEqual([[String(chat.messages.at(-1)!.id), 'b', undefined], expect.arrayContaining(['a', 'failed'])]),
    )
    reportOnline()
    expect(posts()).toHaveLength(2)
    app.retry(chat.id, app.messages().at(-1)!.id)
    await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('a'))
  },
)

test('messages that a deleted account can’t receive are no longer unsent', async () => {
  server.standIn.trouble({ on: POST, status: 404 })
  sendText('a')
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject({ state: 'failed', refused: 'rejected' }))
  server.standIn.world.users.delete(peer.id)
  await app.refreshThreads()
  expect([app.messages(), await app.unsentMessages.count()]).toEqual([[], 0])
})

const photo = { photo: { src: 'data:image/gif;base64,R0lGODlhAQABAAAAACw=', w: 1, h: 1 } }
/** Sends a message and returns its client id. */
const writeNamed = (text: string, extra?: Parameters<typeof app.send>[2]) => {
  app.send(chat.id, text, extra)
  return app.messages().at(-1)!.id
}
const waitForArrival = (...texts: string[]) => waitUntil(() => expect(stored().map(([, text]) => text)).toEqual(['hello', ...texts]))
const failedOnes = () => app.messages().flatMap(({ text, state }) => (state === 'failed' ? [text] : []))

test.each([{ status: 500 }, { status: 502 }, { status: 200, body: '<html>Sign in</html>' }, { status: 200, body: { data: null } }])(
  'a message that never gets a usable response ($status $body) fails, and a later one arrives',
  async (answer) => {
    server.standIn.trouble({ on: POST, saying: writeNamed('a'), times: 999, ...answer })
    sendText('b')
    await waitForArrival('b')
    await waitUntil(() => expect(failedOnes()).toEqual(['a']))
  },
)

test.each([
  ['text', undefined],
  ['a photo', photo],
])('once a later message has arrived, only the user sends %s again that the server can never process', async (_, extra) => {
  const id = writeNamed('a', extra)
  server.standIn.trouble({ on: POST, saying: id, status: 500, times: 999 })
  sendText('b')
  await waitForArrival('b')
  const tries = () => posts().filter(({ headers }) => headers['idempotency-key'] === id).length
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject({ id, refused: 'rejected' }))
  const before = tries()
  for (let k = 0; k < 3; k++) {
    reportOnline()
    await app.retryOutbox()
  }
  expect(tries()).toBe(before)
  server.standIn.endTroubles()
  app.retry(chat.id, id)
  await waitForArrival('b', 'a')
})

test('a reply to a photo whose upload always breaks leaves without it after a while', async () => {
  const id = writeNamed('photo', photo)
  server.standIn.trouble({ on: POST, saying: id, drop: 'before', times: 999 })
  app.send(chat.id, 'answer', { replyTo: { id, text: 'photo', mine: true, kind: 'photo' } })
  await waitForFailure()
  expect(stored()).toHaveLength(1)
  app.REPLY_TIMEOUT.ms = 0
  reportOnline()
  await waitForArrival('answer')
})

test('a message behind one that was tried in vain gets as many tries', async () => {
  server.standIn.trouble({ on: POST, saying: writeNamed('a'), status: 500, times: 999 })
  server.standIn.trouble({ on: POST, saying: writeNamed('b'), status: 503, times: 4 })
  await waitForArrival('b')
})

test('an outage that ends between two messages makes neither of them fail', async () => {
  server.standIn.trouble({ on: POST, status: 500, times: 5 })
  sendText('a')
  sendText('b')
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  expect(stored()).toHaveLength(3)
  expect(posts()).toHaveLength(7)
})

test.each(['', ', also to the search for it'])(
  'a message that the server has stored isn’t given up if every response is an error%s',
  async (also) => {
    server.standIn.realtime.silent = true
    const id = writeNamed('a')
    sendMessage(server.standIn, chat, me, { text: 'a', client_id: id })
    server.standIn.trouble({ on: POST, saying: id, status: 500, times: 999 })
    const refusals: string[] = []
    app.useOutbox.subscribe(({ entries }) => refusals.push(...entries.flatMap(({ refused }) => refused ?? [])))
    if (also) server.standIn.trouble({ on: 'GET /conversations/:id/messages', status: 500, times: 999 })
    sendText('b')
    if (also) {
      // After the later message has arrived, this one has its last try.
      await waitUntil(() => expect(posts().length).toBeGreaterThan(6))
      await waitForFailure()
      await app.findLost(chat.id)
      server.standIn.endTroubles()
      reportOnline()
    }
    await waitUntil(() => expect(shown()).toEqual(stored()))
    expect([stored().map(([, text]) => text), refusals]).toEqual([['hello', 'a', 'b'], []])
  },
)

test.each<[string, 'after' | 'before', boolean, Parameters<typeof app.send>[2]?]>([
  ['whose response was lost may have been sent', 'after', true],
  ['written offline wasn’t sent', 'before', false],
  ['with a photo that can’t be loaded wasn’t sent', 'before', false, { photo: { src: 'http://localhost:1/photo.jpg', w: 1, h: 1 } }],
])('an unsent message %s', async (_, drop, isUnsure, extra) => {
  neverRetry()
  server.standIn.realtime.silent = true
  vi.stubGlobal('navigator', { onLine: isUnsure })
  onTestFinished(() => void vi.stubGlobal('navigator', { onLine: true }))
  server.standIn.trouble({ on: POST, drop, times: 99 })
  app.send(chat.id, 'a', extra)
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject({ state: 'failed', isUnsure }))
})

test('a photo keeps the size that the phone knows if the server sends none', async () => {
  const { src } = photo.photo
  server.standIn.world.isOdd = true
  writeNamed('photo', { photo: { src, w: 3, h: 4 } })
  await waitUntil(() => expect(app.useOutbox.getState().entries).toEqual([]))
  server.standIn.world.isOdd = false
  expect(app.messages().at(-1)?.photo).toEqual({ src: expect.not.stringContaining('data:'), w: 3, h: 4 })
})

test('a photo that the user sends again gets new attempts: text overtakes it, the server fails once, and it arrives', async () => {
  const id = writeNamed('photo', photo)
  server.standIn.trouble({ on: POST, saying: id, status: 500, times: 999 })
  sendText('a')
  sendText('b')
  await waitUntil(() => expect(failedOnes()).toEqual(['photo']))
  server.standIn.endTroubles()
  app.FILE_TIMEOUT.ms = 0
  const letGo = server.standIn.hold(POST, { status: 503 })
  app.retry(chat.id, id)
  await letGo.reached
  sendText('c')
  await waitForArrival('a', 'b', 'c')
  expect(failedOnes()).toEqual([])
  letGo()
  await waitForArrival('a', 'b', 'c', 'photo')
})

test('text doesn’t wait again behind a failed upload, and a reply to the photo follows it', async () => {
  neverRetry()
  const id = writeNamed('photo', photo)
  server.standIn.trouble({ on: POST, saying: id, drop: 'before', times: 999 })
  app.send(chat.id, 'answer', { replyTo: { id, text: 'photo', mine: true, kind: 'photo' } })
  sendText('a')
  sendText('b')
  await waitForArrival('a', 'b')
  sendText('c')
  await waitForArrival('a', 'b', 'c')
  // The first one and its repetition.
  expect(posts().filter(({ headers }) => headers['idempotency-key'] === id)).toHaveLength(2)
  server.standIn.endTroubles()
  reportOnline()
  await waitForArrival('a', 'b', 'c', 'photo', 'answer')
})

test('a recording whose upload breaks off once still arrives before the next one', async () => {
  const { src } = photo.photo
  const ids = ['one', 'two'].map((text) => writeNamed(text, { voice: { src, duration: 2, peaks: [0.5] } }))
  server.standIn.trouble({ on: POST, saying: ids[0], drop: 'before' })
  await waitUntil(() => expect(chat.messages.flatMap(({ client_id }) => client_id ?? [])).toEqual(ids))
})

test('a message that has often failed doesn’t hold up later ones while the server is silent about it', async () => {
  server.standIn.realtime.silent = true
  const id = writeNamed('a')
  server.standIn.trouble({ on: POST, saying: id, status: 500, times: 5 })
  await waitUntil(() => expect([posts().length, failedOnes()]).toEqual([5, ['a']]))
  app.FILE_TIMEOUT.ms = 0
  const letGo = server.standIn.hold(POST, { saying: id, status: 500 })
  sendText('b')
  await letGo.reached
  await waitForArrival('b')
  letGo()
  await waitForArrival('b', 'a')
})

test('a reply to a photo that has often failed waits while the photo is sent again', async () => {
  server.standIn.realtime.silent = true
  const id = writeNamed('photo', photo)
  server.standIn.trouble({ on: POST, saying: id, status: 500, times: 5 })
  await waitUntil(() => expect([posts().length, failedOnes()]).toEqual([5, ['photo']]))
  app.FILE_TIMEOUT.ms = 0
  const letGo = server.standIn.hold(POST, { saying: id })
  reportOnline()
  await letGo.reached
  app.send(chat.id, 'answer', { replyTo: { id, text: 'photo', mine: true, kind: 'photo' } })
  sendText('a')
  await waitForArrival('photo', 'a')
  letGo()
  await waitForArrival('photo', 'a', 'answer')
  expect(chat.messages.at(-1)!.reply_to).toBe(chat.messages.at(-3)!.id)
})

test('a withdrawn message stays withdrawn, even if the server stored it, the response was lost and the app restarted offline', async () => {
  server.standIn.realtime.silent = true
  server.standIn.trouble({ on: POST, drop: 'after', times: 99 })
  sendText('a')
  await waitUntil(() => expect(chat.messages).toHaveLength(2))
  await killApp()
  server.standIn.realtime.silent = false
  for (const on of [POST, 'GET /conversations', 'GET /conversations/:id/messages'])
    server.standIn.trouble({ on, drop: 'before', times: 100 })
  app = await openApp()
  await waitUntil(() => expect(app.useOutbox.getState().entries).toHaveLength(1))
  app.deleteMessage(chat.id, app.useOutbox.getState().entries[0]!.clientId)
  await killApp()
  server.standIn.endTroubles()
  app = await openApp()
  await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ deleted: true }))
  await app.syncThread(chat.id)
  expect(visibleTexts()).toEqual(['hello'])
})

test('a withdrawn message is remembered until it has been searched for, however long the phone is offline', async () => {
  const { rememberWithdrawn, unsoughtMessages, useWithdrawnMessages } = await import('./send/withdrawn')
  const old = { clientId: 'old', threadId: chat.id, at: 0 }
  useWithdrawnMessages.setState({ messages: [old, { ...old, clientId: 'sought', isSought: true }] })
  rememberWithdrawn([{ clientId: 'new', threadId: chat.id }])
  expect(unsoughtMessages().map(({ clientId }) => clientId)).toEqual(['old', 'new'])
  expect(useWithdrawnMessages.getState().messages).toHaveLength(2)
})

test('nothing is posted after another phone has ended the session, and waiting messages are sent after the next sign-in', async () => {
  server.standIn.trouble({ on: POST, status: 503, times: 9999 })
  sendText('unsent')
  await waitUntil(() => expect(posts().length).toBeGreaterThan(0))
  await app.storeTokens()
  reportOnline()
  server.standIn.endTroubles()
  await server.signIn({ id: me.id })
  reportOnline()
  await waitUntil(() => expect(stored().at(-1)?.[1]).toBe('unsent'))
  expect(posts().filter(({ headers }) => !headers.authorization)).toEqual([])
})

test('edits and deletions made offline are sent later, and the text of a refused edit becomes a draft', async () => {
  sendText('a')
  sendText('b')
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const [a, b] = app.messages().slice(-2)
  server.standIn.trouble({ on: '/conversations/:id/messages/:message', drop: 'before', times: 100 })
  app.edit(chat.id, a!.id, 'c')
  app.edit(chat.id, a!.id, 'd')
  app.deleteMessage(chat.id, b!.id)
  await killApp()
  app = await openApp()
  await app.syncThread(chat.id)
  // The server's page is older than the user's changes.
  const words = () => app.messages().flatMap(({ text, deleted }) => (deleted ? [] : text))
  expect(words()).toEqual(['hello', 'd'])
  const { usePendingChanges } = await import('./change/messageChanges')
  expect(usePendingChanges.getState().ids).toEqual([a!.id, b!.id])
  server.standIn.endTroubles()
  reportOnline()
  await waitUntil(() => expect(chat.messages.map(({ text }) => text)).toEqual(['hello', 'd', null]))
  await waitUntil(() => expect(usePendingChanges.getState().ids).toEqual([]))

  server.standIn.trouble({ on: 'PATCH /conversations/:id/messages/:message', status: 403 })
  const { draftOf, saveDraft } = await import('#/messages/draftsStore')
  saveDraft(chat.id, 'half a')
  app.edit(chat.id, a!.id, 'too late')
  expect(words()).toEqual(['hello', 'too late'])
  await waitUntil(() => expect(words()).toEqual(['hello', 'd']))
  expect(draftOf(chat.id)).toBe('half a\ntoo late')
})

test('if the server refuses the last of several edits, the message shows the one before it', async () => {
  sendText('a')
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const { id } = app.messages().at(-1)!
  const on = 'PATCH /conversations/:id/messages/:message'
  const first = server.standIn.hold(on)
  app.edit(chat.id, id, 'b')
  await first.reached
  server.standIn.trouble({ on, status: 403 })
  app.edit(chat.id, id, 'c')
  first()
  await waitUntil(() => expect(visibleTexts()).not.toContain('c'))
  expect([visibleTexts(), chat.messages.at(-1)!.text]).toEqual([['hello', 'b'], 'b'])
})

test('replies quote the user’s latest words, even if a page still has the earlier ones and the reply isn’t sent', async () => {
  sendText('a')
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const { id } = chat.messages.at(-1)!
  sendMessage(server.standIn, chat, peer, { text: 'received', reply_to: id })
  await waitUntil(() => expect(shown()).toEqual(stored()))
  server.standIn.trouble({ writes: true, drop: 'before', times: 999 })
  app.send(chat.id, 'unsent', { replyTo: { id: String(id), mine: true, text: 'a', kind: 'text' } })
  app.edit(chat.id, String(id), 'b')
  await app.syncThread(chat.id)
  expect(app.messages().slice(-3)).toMatchObject([{ text: 'b' }, { replyTo: { text: 'b' } }, { replyTo: { text: 'b' } }])
})

test('a received message that the user has deleted doesn’t come back when its author edits it', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  const [hello] = chat.messages
  app.deleteMessage(chat.id, String(hello!.id))
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  server.standIn.realtime.sendToUser(me, 'message.changed', { message: { ...hello, text: 'hello!', edited_at: Date.now() } })
  sendFromPeer('next')
  await waitUntil(() => expect(app.messages()).toHaveLength(2))
  expect(visibleTexts()).toEqual(['next'])
})

test('the last tap decides the reaction', async () => {
  const id = String(chat.messages[0]!.id)
  const mine = () => app.messages()[0]!.reactions?.map(({ emoji }) => emoji)
  const theirs = () => chat.messages[0]!.reactions!.map(({ emoji }) => emoji)
  server.standIn.trouble({ on: REACT, delayMs: 60 })
  for (const emoji of ['love', 'fire', 'fire', 'sad']) app.react(chat.id, id, emoji)
  expect(mine()).toEqual(['sad'])
  await waitUntil(() => expect(theirs()).toEqual(['sad']))
  server.standIn.trouble({ on: REACT, drop: 'after' })
  app.react(chat.id, id, 'sad')
  await waitUntil(() => expect(theirs()).toEqual([]))
  expect(mine()).toBeUndefined()
  // The request with the lost response is repeated. The next fault must not hit it.
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  server.standIn.trouble({ on: REACT, status: 403 })
  app.react(chat.id, id, 'love')
  expect(mine()).toEqual(['love'])
  await waitUntil(() => expect(mine()).toBeUndefined())
  // A response that doesn't name the reaction causes no further requests.
  const reactions = () => server.standIn.calls.filter(({ path }) => path.endsWith(`/${id}/react`)).length
  const before = reactions()
  server.standIn.trouble({ on: REACT, status: 200, body: { data: { id: Number(id) } } })
  app.react(chat.id, id, 'love')
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  expect(reactions()).toBe(before + 1)
  expect(app.messages()[0]).toMatchObject({ mine: false, text: 'hello', reactions: [{ emoji: 'love', mine: true }] })
})

test('a page that was requested earlier undoes neither the user’s changes nor a deletion by the other user', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  const message = sendFromPeer('secret')
  sendFromPeer('own', me)
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const letGo = server.standIn.hold('GET /conversations/:id/messages')
  const reading = app.syncThread(chat.id)
  await letGo.reached
  server.standIn.realtime.sendToUser(me, 'message.changed', { message: { ...message, deleted: true, text: null } })
  await waitUntil(() => expect(app.messages()[1]).toMatchObject({ deleted: true }))
  server.standIn.realtime.silent = true
  app.react(chat.id, String(chat.messages[0]!.id), 'love')
  app.edit(chat.id, app.messages()[2]!.id, 'edited')
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  letGo()
  await reading
  expect(app.messages()).toMatchObject([{ reactions: [{ emoji: 'love', mine: true }] }, { deleted: true, text: '' }, { text: 'edited' }])
})

test('what the user changes here and then on another phone is shown as the other phone left it, even while a read is slow', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  sendFromPeer('own', me)
  await waitUntil(() => expect(shown()).toEqual(stored()))
  const [hello, own] = chat.messages
  const letGo = server.standIn.hold('GET /conversations/:id/messages')
  const reading = app.syncThread(chat.id)
  await letGo.reached
  app.react(chat.id, String(hello!.id), 'love')
  app.edit(chat.id, String(own!.id), 'here')
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  toggleReaction(server.standIn, chat, hello!, me, 'fire')
  server.standIn.realtime.sendToUser(me, 'message.changed', { message: Object.assign(own!, { text: 'there' }) })
  const latest = [{ reactions: [{ emoji: 'fire', mine: true }] }, { text: 'there' }]
  await waitUntil(() => expect(app.messages()).toMatchObject(latest))
  letGo()
  await reading
  expect(app.messages()).toMatchObject(latest)
})

test('the user’s reaction after another one stays, even if a slow read ends before its event comes', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  const [hello] = chat.messages
  const letGo = server.standIn.hold('GET /conversations/:id/messages')
  const reading = app.syncThread(chat.id)
  await letGo.reached
  toggleReaction(server.standIn, chat, hello!, peer, 'fire')
  await waitUntil(() => expect(app.messages()[0]!.reactions).toHaveLength(1))
  server.standIn.realtime.silent = true
  app.react(chat.id, String(hello!.id), 'love')
  await waitUntil(() => expect(queuedKinds()).toEqual([]))
  letGo()
  await reading
  expect(app.messages()[0]!.reactions).toHaveLength(2)
})

test('a page shows a deletion that the phone wasn’t told of, even while an older read is still on its way', async () => {
  const message = chat.messages[0]!
  const letGo = server.standIn.hold('GET /conversations/:id')
  const reading = (await import('./list/applyList')).refreshThread(chat.id)
  await letGo.reached
  toggleReaction(server.standIn, chat, message, peer, 'love')
  await waitUntil(() => expect(app.messages()).toMatchObject([{ reactions: [{ emoji: 'love' }] }]))
  Object.assign(message, { deleted: true, text: null, reactions: [] })
  await app.syncThread(chat.id)
  expect(app.messages()).toMatchObject([{ deleted: true, text: '' }])
  letGo()
  await reading
})

test('in a channel, a reaction can be taken back even if the server sends only the counts', async () => {
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  const channel = openChat(server.standIn.world, 'channel', [peer, me])
  const post = sendMessage(server.standIn, channel, peer, { text: 'news' })
  // The server remembers the reaction, but its responses lack it.
  Object.defineProperty(post, 'my_reaction', { value: null, writable: true, enumerable: false })
  expect(await app.ensureThread(channel.id)).toBe(true)
  for (const counts of [[{ emoji: 'love', count: 1 }], []]) {
    app.react(channel.id, String(post.id), 'love')
    await waitUntil(() => expect([post.reactions_summary, queuedKinds()]).toEqual([counts, []]))
    const shownCounts = () => app.useMessages.getState().threads.find(({ id }) => id === channel.id)?.messages[0]?.reactionCounts
    await waitUntil(() => expect(shownCounts() ?? []).toEqual(counts))
  }
})

test.each<[string, { first?: string; isLost?: true; elsewhere?: string; last?: string }]>([
  ['was added offline', { last: 'love' }],
  ['was added offline, but is already there', { elsewhere: 'love', last: 'love' }],
  ['was added offline, where another phone has set another one', { elsewhere: 'fire', last: 'love' }],
  ['was removed offline, although another phone has changed it', { first: 'love', elsewhere: 'fire' }],
  ['was added, and the response was lost', { isLost: true, last: 'love' }],
  ['was added, and changed on another phone after the response was lost', { isLost: true, elsewhere: 'fire', last: 'fire' }],
  ['was removed, and another phone set one after the response was lost', { first: 'love', isLost: true, elsewhere: 'fire', last: 'fire' }],
])('the user’s last choice applies if a reaction %s', async (_, { first, isLost, elsewhere, last }) => {
  const { standIn } = server
  const message = chat.messages[0]!
  const mine = () => (app.messages()[0]?.reactions ?? []).map(({ emoji }) => emoji)
  const reactOnOtherPhone = (emoji: string) => toggleReaction(standIn, chat, message, me, emoji)
  if (first) {
    reactOnOtherPhone(first)
    await waitUntil(() => expect(mine()).toEqual([first]))
  }
  standIn.realtime.silent = true
  const before = message.reactions
  standIn.trouble(isLost ? { on: REACT, drop: 'after' } : { on: 'GET /conversations/:id/messages', drop: 'before', times: 100 })
  app.react(chat.id, String(message.id), 'love')
  if (isLost) await waitUntil(() => expect(message.reactions).not.toBe(before))
  if (elsewhere) reactOnOtherPhone(elsewhere)
  standIn.realtime.silent = false
  if (!isLost) {
    await killApp()
    app = await openApp()
  }
  standIn.endTroubles()
  const { queuedKinds, sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  await waitUntil(async () => {
    await sendQueuedWrites()
    expect(queuedKinds()).toEqual([])
  })
  await app.syncThread(chat.id)
  const chosen = last ? [last] : []
  expect([mine(), message.reactions!.map(({ emoji }) => emoji)]).toEqual([chosen, chosen])
})

test('a conversation that was read on another phone is read here too, and a new message brings it back from the archive', async () => {
  const thread = () => app.useMessages.getState().threads.find(({ id }) => id === chat.id)
  expect(thread()?.unread).toBe(1)
  markRead(server.standIn, chat, me)
  await waitUntil(() => expect(thread()?.unread).toBe(0))
  app.useMessages.getState().toggleArchive(chat.id)
  sendMessage(server.standIn, chat, peer, { text: 'still there?' })
  await waitUntil(() => expect(thread()).toMatchObject({ unread: 1, archived: false }))
  // The other phone has read that too, but doesn't have the user's own answer yet.
  const { id } = chat.messages.at(-1)!
  sendMessage(server.standIn, chat, me, { text: 'yes' })
  await waitUntil(() => expect(app.messages().at(-1)).toMatchObject({ text: 'yes', mine: true }))
  markRead(server.standIn, chat, me, id)
  await waitUntil(() => expect(thread()?.unread).toBe(0))
})
