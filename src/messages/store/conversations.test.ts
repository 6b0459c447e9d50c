import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pause } from '#/lib/time'
import { chatBetween, chatById, connectUsers, markRead, sendMessage } from '../../../dev/server/routes/chats'
import { createInvite, invitesTo } from '../../../dev/server/routes/invites'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import type { ChatMessage, ChatThread } from '../records'
import type { ApiMessage } from '../wire'

const server = standInForTests()
vi.stubGlobal('navigator', { onLine: true })
/** Waits, because a busy machine may be slow. */
const waitUntil = (check: () => unknown) => vi.waitFor(check)

let me: User
let store: typeof import('./messagesStore')
let sync: typeof import('./list/sync') & typeof import('./receive/readMessages')
beforeEach(async () => {
  vi.resetModules()
  me = await server.signIn({ name: 'Me' })
  store = await import('./messagesStore')
  sync = { ...(await import('./list/sync')), ...(await import('./receive/readMessages')) }
})

const state = () => store.useMessages.getState()
const greeting: ChatMessage = { id: '1', mine: false, text: 'hello', at: 1 }
const refresh = () => sync.hydrateThreads(me.id)
const newcomer = (name = 'Sara') => server.standIn.world.addUser({ name })
const chatWith = (other: User) => chatBetween(server.standIn.world, me, other)
function writtenBy(other: User, text = 'hello') {
  const chat = chatWith(other)
  sendMessage(server.standIn, chat, other, { text })
  return chat
}

test('a conversation is created only once, stays while it is empty, and a failure has a reason', async () => {
  const { openThreadWith } = await import('./openThreadWith')
  const sara = newcomer()
  const loading = refresh()
  const { id } = await openThreadWith(sara.id)
  await loading
  expect(id).toBe(chatWith(sara).id)
  expect(await openThreadWith(sara.id)).toEqual({ id, reason: null })
  const BEGIN = 'POST /conversations/with/:id'
  expect(server.standIn.calls.filter(({ path }) => path.endsWith(`/with/${sara.id}`))).toHaveLength(1)
  server.standIn.trouble({ on: BEGIN, status: 403, body: { error: 'message_from' } })
  expect(await openThreadWith(newcomer().id)).toEqual({ id: null, reason: 'message_from' })
  server.standIn.trouble({ on: BEGIN, drop: 'before', times: 3 })
  expect(await openThreadWith(newcomer().id)).toEqual({ id: null, reason: 'offline' })
  expect(state().threads.map((thread) => thread.id)).toEqual([id])
})

test('a known conversation opens with its messages, even if the response doesn’t tell whether there are any', async () => {
  const { openThreadWith } = await import('./openThreadWith')
  const sara = newcomer()
  const { id } = writtenBy(sara)
  server.standIn.trouble({ on: 'POST /conversations/with/:id', status: 200, body: { data: { id, with: { id: sara.id } } } })
  await openThreadWith(sara.id)
  expect(state().threads).toMatchObject([{ id, connected: true, messages: [{ text: 'hello' }] }])
})

test('an invitation to a game ends when the friend deletes its card', async () => {
  const sara = newcomer()
  const { id, game } = createInvite(server.standIn, sara, me, 'chess')
  const chat = chatWith(sara)
  const card = sendMessage(server.standIn, chat, sara, { kind: 'game', payload: { game, state: 'invite', invite_id: id } })
  await sync.ensureThread(chat.id)
  Object.assign(card, { deleted: true, payload: null })
  await sync.syncThread(chat.id)
  await waitUntil(() => expect(invitesTo(server.standIn.world, me)).toEqual([]))
})

test('a new message brings its conversation to the front, where forwarding and the search begin', async () => {
  for (const name of ['Sara', 'Reza']) writtenBy(newcomer(name))
  await refresh()
  const ids = () => state().threads.map(({ id }) => id)
  const [first, second] = ids()
  state().receiveWire(second!, { id: '999999', mine: false, text: 'news', at: Date.now() }, null)
  expect(ids()).toEqual([second, first])
  const { id } = writtenBy(newcomer('Mina'))
  await sync.ensureThread(id)
  expect(ids()).toEqual([id, second, first])
})

test('all pages of a long list are loaded, including the archived conversations', async () => {
  for (let n = 0; n < 170; n++) {
    const chat = writtenBy(newcomer())
    if (n < 60) chat.archived.add(me.id)
  }
  await refresh()
  await waitUntil(() => expect(state().threads).toHaveLength(170))
  expect(state().threads.filter(({ archived }) => archived)).toHaveLength(60)
})

test('after an absence, all conversations with new messages are loaded, however many there are', async () => {
  const { isListKnown } = await import('./list/cacheWriter')
  await refresh()
  await waitUntil(() => expect(isListKnown()).toBe(true))
  for (let n = 0; n < 60; n++) writtenBy(newcomer())
  catchUp()
  await waitUntil(() => expect(state().threads).toHaveLength(60))
})

test('if nothing is new after an absence, only the first page is loaded, even with conversations whose accounts are gone', async () => {
  const { isListKnown } = await import('./list/cacheWriter')
  for (let n = 0; n < 120; n++) {
    const other = newcomer()
    writtenBy(other)
    if (n % 20 === 0) server.standIn.world.users.delete(other.id)
  }
  await refresh()
  await waitUntil(() => expect(isListKnown()).toBe(true))
  const lists = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path.endsWith('/conversations'))
  const before = lists().length
  // What the user has read here is no news either.
  const newest = Math.max(...state().threads.map(({ id }) => id))
  state().read(newest)
  markRead(server.standIn, chatById(server.standIn.world, newest)!, me)
  catchUp()
  await waitUntil(() => expect(lists().length).toBeGreaterThan(before))
  await pause(100)
  expect(lists()).toHaveLength(before + 1)
})

test('a short page with another one behind it isn’t the whole list', async () => {
  for (const name of ['Sara', 'Reza']) writtenBy(newcomer(name))
  await refresh()
  server.standIn.trouble({ on: 'GET /conversations', status: 200, body: { data: [], meta: { cursor: '1' } }, times: 2 })
  await refresh()
  expect(state().threads).toHaveLength(2)
})

test('an empty conversation stays as long as the user has a draft there, which is worth a question unless the person is blocked', async () => {
  const { openThreadWith } = await import('./openThreadWith')
  const { dropDraft, saveDraft } = await import('#/messages/draftsStore')
  const { id } = await openThreadWith(newcomer().id)
  saveDraft(id!, 'half a')
  await refresh()
  expect(state().threads).toHaveLength(1)
  const { unsentChatDrafts } = await import('#/messages/draftsWait')
  expect(unsentChatDrafts.count()).toBe(1)
  state().block(id!)
  expect(unsentChatDrafts.count()).toBe(0)
  dropDraft(id!)
  await refresh()
  expect(state().threads).toEqual([])
})

test('the next user of the phone gets an inbox of their own, and can write', async () => {
  writtenBy(newcomer())
  await refresh()
  const { changeOwner } = await import('#/core/storage/persistedStore')
  changeOwner('another user')
  expect(state().threads).toEqual([])
  me = await server.signIn({ name: 'Next' })
  const chat = writtenBy(newcomer())
  await refresh()
  state().send(chat.id, 'hi')
  await waitUntil(() => expect(chat.messages.at(-1)?.text).toBe('hi'))
  expect(state().threads).toHaveLength(1)
})

test('an empty conversation stays as long as it is open', async () => {
  const { openThreadWith } = await import('./openThreadWith')
  const { id } = await openThreadWith(newcomer().id)
  const leave = sync.keepThreadFresh(id!)
  await refresh()
  expect(state().threads).toHaveLength(1)
  leave()
  await refresh()
  expect(state().threads).toEqual([])
})

test('a conversation that begins while the list is on its way stays', async () => {
  const letGo = [server.standIn.hold('GET /conversations'), server.standIn.hold('GET /conversations')]
  const late = refresh()
  await Promise.all(letGo.map(({ reached }) => reached))
  await sync.ensureThread(writtenBy(newcomer()).id)
  for (const go of letGo) go()
  await late
  expect(state().threads).toHaveLength(1)
})

test('a conversation deleted on another phone keeps only what the user has begun to write there', async () => {
  const { saveDraft } = await import('#/messages/draftsStore')
  const chat = writtenBy(newcomer())
  await refresh()
  await sync.syncThread(chat.id)
  saveDraft(chat.id, 'half a')
  chat.cleared.set(me.id, chat.messages[0]!.id)
  await refresh()
  expect(state().threads).toMatchObject([{ id: chat.id, messages: [], last: undefined, unread: 0, connected: true }])
})

test('an unsent message stays once in a conversation that another phone has deleted', async () => {
  const { refreshThread } = await import('./list/applyList')
  const chat = writtenBy(newcomer())
  await refresh()
  await sync.syncThread(chat.id)
  server.standIn.trouble({ on: 'POST /conversations/:id/messages', status: 503, times: 99 })
  state().send(chat.id, 'hi')
  chat.cleared.set(me.id, chat.messages[0]!.id)
  await refreshThread(chat.id)
  expect(state().threads).toMatchObject([{ id: chat.id, messages: [{ text: 'hi' }] }])
})

test('messages deleted while the phone was disconnected disappear, also from older pages and from quotes', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara, 'phone number')
  for (let n = 0; n < 99; n++) writtenBy(sara, `${n}`)
  sendMessage(server.standIn, chat, sara, { text: 'answer', reply_to: chat.messages[0]!.id })
  await refresh()
  await sync.syncThread(chat.id)
  await sync.loadOlder(chat.id)
  await sync.loadQuoted(chat.id, String(chat.messages[0]!.id))
  const shown = () => state().threads[0]!.messages
  expect([shown().length, shown().at(-1)?.replyTo?.text]).toEqual([80, 'phone number'])

  const [forAll, forMe] = chat.messages.slice(30)
  for (const message of [chat.messages[0]!, forAll!]) Object.assign(message, { deleted: true, text: null })
  chat.hidden = new Map([[me.id, new Set([forMe!.id])]])
  ;(await import('./receive/continuity')).changeConnection(false)
  await sync.syncThread(chat.id)
  const left = ({ id }: { id: number }) => shown().find((message) => message.id === String(id))
  await waitUntil(() => expect([left(forAll!)?.text, left(forMe!), shown().at(-1)?.replyTo?.text]).toEqual(['', undefined, '']))
  expect(shown()).toHaveLength(79)

  // Without a socket, the app asks every few seconds.
  server.standIn.calls.length = 0
  for (let n = 0; n < 3; n++) await sync.syncThread(chat.id)
  expect(server.standIn.calls).toHaveLength(3)
})

test('muting, deleting and archiving on another phone show here, even in a long list', async () => {
  const chats = Array.from({ length: 60 }, (_, n) => {
    const chat = writtenBy(newcomer())
    chat.messages[0]!.at = n
    return chat
  })
  await refresh()
  await waitUntil(() => expect(state().threads).toHaveLength(60))
  const [old, gone, archived] = [chats[2]!, chats[40]!, chats[50]!]
  const shown = ({ id }: { id: number }) => state().threads.find((thread) => thread.id === id)
  old.muted.add(me.id)
  await refresh()
  expect(shown(old)).toMatchObject({ muted: false })
  // This far down the list, a change shows only when the conversation opens.
  onTestFinished(sync.keepThreadFresh(old.id))
  await waitUntil(() => expect(shown(old)).toMatchObject({ muted: true }))

  gone.cleared.set(me.id, gone.messages[0]!.id)
  archived.archived.add(me.id)
  await refresh()
  await waitUntil(() => expect(state().threads).toHaveLength(59))
  expect(shown(gone)).toBeUndefined()
  expect(shown(archived)).toMatchObject({ archived: true })
})

test('a match beyond the first page of a long list stays', async () => {
  const { world } = server.standIn
  const low = connectUsers(world, me, newcomer())
  low.metAt = 1
  for (let n = 0; n < 60; n++) writtenBy(newcomer()).messages[0]!.at = n + 2
  const kept = connectUsers(world, me, newcomer())
  await refresh()
  await waitUntil(() => expect(state().threads).toHaveLength(62))
  await refresh()
  for (const { id } of [low, kept]) expect(state().threads.map((thread) => thread.id)).toContain(id)
})

test('only matches made after the first list count as new, however many there are', async () => {
  const { world } = server.standIn
  const { useUnreadStore } = await import('#/core/unread/unreadStore')
  const counts = new Set<number>()
  useUnreadStore.subscribe(({ matches }) => counts.add(matches))
  for (let n = 0; n < 600; n++) connectUsers(world, me, newcomer())
  await refresh()
  await waitUntil(() => expect(state().threads).toHaveLength(600))
  expect([...counts].filter(Boolean)).toEqual([])
  const { id } = connectUsers(world, me, newcomer())
  await refresh()
  expect(useUnreadStore.getState().matches).toBe(1)
  sync.keepThreadFresh(id)()
  expect(useUnreadStore.getState().matches).toBe(0)
})

test('a list requested earlier doesn’t undo what the user has read, muted, archived or deleted since', async () => {
  const [read, chosen, gone] = [writtenBy(newcomer()), writtenBy(newcomer()), writtenBy(newcomer())]
  await refresh()
  const { useUnreadStore } = await import('#/core/unread/unreadStore')
  expect(useUnreadStore.getState().total).toBe(3)
  const letGo = [server.standIn.hold('GET /conversations'), server.standIn.hold('GET /conversations')]
  const late = refresh()
  await Promise.all(letGo.map(({ reached }) => reached))
  state().read(read.id)
  state().muteMany([chosen.id], true)
  state().archiveMany([chosen.id], true)
  state().clearThread(gone.id)
  await waitUntil(() => expect([chosen.muted.size, chosen.archived.size, gone.cleared.size]).toEqual([1, 1, 1]))
  for (const go of letGo) go()
  await late
  const shown = state().threads.map(({ id, unread, muted, archived }) => [id, unread, muted, archived])
  expect(shown.sort()).toEqual([
    [read.id, 0, false, false],
    [chosen.id, 0, true, true],
  ])
  expect(useUnreadStore.getState().total).toBe(0)
  // The read mark is sent once, a moment later.
  await waitUntil(() => expect(read.read.get(me.id)).toBe(read.messages[0]!.id))
  expect(server.standIn.calls.filter(({ path }) => path === `/conversations/${read.id}/read`)).toHaveLength(1)
})

test.each(['before the deletion reaches the server', 'while the deletion is on its way'])(
  'a message sent %s isn’t deleted with the conversation',
  async (when) => {
    const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
    const isLost = when.startsWith('before')
    const sara = newcomer()
    const chat = writtenBy(sara, 'old')
    await refresh()
    const on = 'DELETE /conversations/:id'
    const letGo = isLost ? server.standIn.hold(on, { status: 503 }) : server.standIn.hold(on)
    state().clearThread(chat.id)
    expect(state().threads).toEqual([])
    await letGo.reached
    const { id } = sendMessage(server.standIn, chat, sara, { text: 'new' })
    // The phone receives the new message, and the server handles the deletion only afterwards.
    await sync.ensureThread(chat.id)
    if (!isLost) chat.cleared.set(me.id, id)
    letGo()
    await sendQueuedWrites()
    // After the deletion, the phone asks which messages are left, and keeps the new one.
    if (!isLost) await waitUntil(() => expect(state().threads[0]?.messages[0]?.id).toMatch(/^them-/))
    await refresh()
    await sync.syncThread(chat.id)
    const texts = state().threads.map(({ messages }) => messages.map(({ text }) => text))
    expect(texts).toEqual([['new']])
    expect(state().threads[0]?.unread).toBe(1)
    expect(chat.cleared.has(me.id)).toBe(!isLost)
  },
)

test('if the other user writes before the deletion of a long conversation is sent, only that message is shown and counted', async () => {
  const sara = newcomer()
  for (let n = 0; n < 50; n++) writtenBy(sara, `${n}`)
  await refresh()
  const { id } = chatWith(sara)
  server.standIn.trouble({ on: 'DELETE /conversations/:id', drop: 'before', times: 99 })
  state().clearThread(id)
  writtenBy(sara, 'new')
  await sync.ensureThread(id)
  expect(state().threads).toMatchObject([{ unread: 1, older: null, messages: [{ text: 'new' }] }])
})

test('a list that has to wait for the stored conversations doesn’t undo a choice that was sent meanwhile', async () => {
  const chat = writtenBy(newcomer())
  let endReading = () => {}
  vi.resetModules()
  vi.doMock('./list/chatCache', async (load) => ({
    ...(await load<typeof import('./list/chatCache')>()),
    readChatCache: () =>
      new Promise((resolve) => {
        endReading = () => resolve({ threads: [], listReadAt: null })
      }),
  }))
  onTestFinished(() => void vi.doUnmock('./list/chatCache'))
  await server.signIn(me)
  const { useMessages } = await import('./messagesStore')
  const { hydrateThreads } = await import('./list/sync')
  const { queueThreadChange } = await import('./change/threadChanges')
  const loading = hydrateThreads(me.id)
  await waitUntil(() => expect(server.standIn.calls.filter(({ path }) => path === '/conversations')).toHaveLength(2))
  // The responses arrive.
  await pause(200)
  queueThreadChange({ id: chat.id, what: 'muted', on: true })
  await waitUntil(() => expect(chat.muted.size).toBe(1))
  await pause(0)
  endReading()
  await loading
  expect(useMessages.getState().threads).toMatchObject([{ id: chat.id, muted: true }])
})

test('one conversation that a notification has opened doesn’t stand for a list that couldn’t be read', async () => {
  writtenBy(newcomer())
  const { id } = writtenBy(newcomer())
  await sync.ensureThread(id)
  server.standIn.trouble({ on: 'GET /conversations', status: 500, times: 99 })
  expect(await refresh()).toBe(false)
  expect(state()).toMatchObject({ inbox: 'failed', hasList: false, threads: [{ id }] })
  server.standIn.endTroubles()
  await refresh()
  expect(state()).toMatchObject({ inbox: 'ready', hasList: true })
  expect(state().threads).toHaveLength(2)
})

test('after a failed refresh of an empty list, the first conversation that comes ends the failure', async () => {
  expect(await refresh()).toBe(true)
  server.standIn.trouble({ on: 'GET /conversations', status: 500, times: 99 })
  expect(await refresh()).toBe(false)
  expect(state().inbox).toBe('failed')
  server.standIn.endTroubles()
  writtenBy(newcomer())
  catchUp()
  await waitUntil(() => expect(state().threads).toHaveLength(1))
  expect(state().inbox).toBe('ready')
})

test('a conversation is no longer shown as muted once the server has refused that', async () => {
  const chat = writtenBy(newcomer())
  await refresh()
  const muting = server.standIn.hold('PATCH /conversations/:id', { status: 403 })
  state().toggleMute(chat.id)
  await muting.reached
  expect(state().threads).toMatchObject([{ muted: true }])
  muting()
  await waitUntil(() => expect(state().threads).toMatchObject([{ muted: false }]))
})

test('if muting several conversations is refused, those that were muted before stay so', async () => {
  const [muted, loud] = [writtenBy(newcomer()), writtenBy(newcomer())]
  muted.muted.add(me.id)
  await refresh()
  const isMuted = (id: number) => state().threads.find((thread) => thread.id === id)?.muted
  const muting = server.standIn.hold('PATCH /conversations/:id', { status: 403 })
  state().muteMany([muted.id, loud.id], true)
  await muting.reached
  expect(isMuted(loud.id)).toBe(true)
  server.standIn.trouble({ on: 'PATCH /conversations/:id', status: 403 })
  muting()
  await waitUntil(() => expect(isMuted(loud.id)).toBe(false))
  expect(isMuted(muted.id)).toBe(true)
})

test('a list that lacks a deleted conversation doesn’t remove the message that arrived during the deletion', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara, 'old')
  await refresh()
  const deletion = server.standIn.hold('DELETE /conversations/:id')
  state().clearThread(chat.id)
  await deletion.reached
  const { id } = sendMessage(server.standIn, chat, sara, { text: 'new' })
  await sync.ensureThread(chat.id)
  chat.cleared.set(me.id, id)
  const rest = server.standIn.hold('GET /conversations/:id/messages')
  deletion()
  await rest.reached
  await refresh()
  rest()
  await waitUntil(() => expect(state().threads[0]?.messages).toMatchObject([{ id: `them-${id}`, text: 'new' }]))
  expect(state().threads[0]).toMatchObject({ unread: 1 })
  state().read(chat.id)
  await receiveLive(sendMessage(server.standIn, chat, sara, { text: 'next' }))
  expect(state().threads[0]).toMatchObject({ unread: 1 })
})

test('whatever code is loaded, a conversation shows whether the other user is blocked, and what counts as unread', async () => {
  vi.resetModules()
  const [{ changeThreads, threadById }, { toThread }] = [await import('./threads'), await import('../records')]
  const { useBlocksStore } = await import('#/people/blocksStore')
  const row = { id: 7, with: { id: 9 } as never, muted: false, archived: false, unread: 2 }
  changeThreads(() => [toThread(row, [greeting, { ...greeting, id: '2', deleted: true }])!])
  expect(threadById(7)).toMatchObject({ blocked: false, unread: 1 })
  useBlocksStore.setState({ ids: [9] })
  expect(threadById(7)).toMatchObject({ blocked: true, unread: 0 })
})

test('a conversation with someone blocked on another phone shows as blocked and adds nothing to the unread count', async () => {
  const chat = writtenBy(newcomer())
  await refresh()
  const [{ useBlocksStore }, { useUnreadStore }] = [await import('#/people/blocksStore'), await import('#/core/unread/unreadStore')]
  const { person } = state().threads[0]!
  useBlocksStore.getState().addLists({ block: [person.id], mute: [], requestedAt: performance.now() })
  expect(state().threads[0]).toMatchObject({ id: chat.id, blocked: true })
  expect(useUnreadStore.getState().total).toBe(0)
  state().unblock(chat.id)
  expect(state().threads[0]).toMatchObject({ blocked: false })
})

test('only reading tells the other user that their messages were read', async () => {
  const [read, accepted, archived, answered, blocked] = Array.from({ length: 5 }, () => writtenBy(newcomer()))
  await refresh()
  state().archiveMany([archived!.id], true)
  state().send(answered!.id, 'hello from another screen')
  state().block(blocked!.id)
  state().readMany([read!.id])
  state().accept(accepted!.id)
  const isReadReported = ({ id }: { id: number }) => server.standIn.calls.some(({ path }) => path === `/conversations/${id}/read`)
  const all = [read!, accepted!, archived!, answered!, blocked!]
  await waitUntil(() => expect([isReadReported(read!), answered!.messages.length, archived!.archived.size]).toEqual([true, 2, 1]))
  await refresh()
  expect(all.map(isReadReported)).toEqual([true, false, false, false, false])
  expect(all.map(({ id }) => state().threads.find((thread) => thread.id === id)?.unread)).toEqual([0, 1, 0, 1, 0])
})

test('an archived conversation counts nothing until a new message brings it back, and reading it tells the other user', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  writtenBy(sara, 'are you there?')
  await refresh()
  state().archiveMany([chat.id], true)
  await waitUntil(() => expect(chat.archived.size).toBe(1))
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 0, archived: true })
  writtenBy(sara, 'one more')
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 3, archived: false })
  // Another phone archives it again.
  chat.archived.add(me.id)
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 0, archived: true })
  state().read(chat.id)
  await waitUntil(() => expect(chat.read.get(me.id)).toBe(chat.messages.at(-1)!.id))
  writtenBy(sara, 'and another one')
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 1, archived: false })
})

test.each(['hears of it', 'misses it', 'has started again'])(
  'a message that arrives before archiving reaches the server isn’t hidden, if the phone %s',
  async (how) => {
    const sara = newcomer()
    const chat = writtenBy(sara)
    await refresh()
    const archiving = server.standIn.hold('PATCH /conversations/:id', { status: 503 })
    state().archiveMany([chat.id], true)
    await archiving.reached
    const message = sendMessage(server.standIn, chat, sara, { text: 'wait' })
    if (how === 'hears of it') await receiveLive(message)
    if (how === 'has started again') await restart()
    archiving()
    const { queuedKinds, sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
    await waitUntil(async () => {
      await sendQueuedWrites()
      expect(queuedKinds()).toEqual([])
    })
    await refresh()
    expect(state().threads[0]).toMatchObject({ unread: 2, archived: false })
  },
)

/** Closes and opens the app, with the conversations as the phone has stored them. */
async function restart(threads = state().threads): Promise<void> {
  server.stopApps()
  vi.resetModules()
  vi.doMock('./list/chatCache', async (load) => ({
    ...(await load<typeof import('./list/chatCache')>()),
    readChatCache: async () => ({ threads, listReadAt: null }),
  }))
  onTestFinished(() => void vi.doUnmock('./list/chatCache'))
  await server.signIn({ id: me.id })
  store = await import('./messagesStore')
  sync = { ...(await import('./list/sync')), ...(await import('./receive/readMessages')) }
  await refresh()
}

async function receiveLive(message: ApiMessage): Promise<void> {
  const { toChatMessage } = await import('#/messages/records')
  state().receiveWire(message.conversation_id, toChatMessage(message, me.id, null))
}

function catchUp(): void {
  // The last list must be a few seconds old.
  const later = performance.now() + 5000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later)
  onTestFinished(() => clock.mockRestore())
  sync.catchUp(0)
}

test.each<[string, (message: ApiMessage) => unknown]>([
  ['arrives live', receiveLive],
  ['arrived while the phone was offline', catchUp],
  ['arrived while the app was closed', () => restart()],
])('if the server doesn’t end archiving, a message that %s does so, on whatever phone the user archived', async (_, learn) => {
  const { world } = server.standIn
  world.isOdd = true
  onTestFinished(() => {
    world.isOdd = false
  })
  const people = [newcomer(), newcomer()]
  const [here, elsewhere] = people.map((person) => writtenBy(person))
  await refresh()
  state().archiveMany([here!.id], true)
  elsewhere!.archived.add(me.id)
  await waitUntil(() => expect(here!.archived.size).toBe(1))
  await refresh()
  const shown = () => state().threads.map(({ archived, unread }) => ({ archived, unread }))
  expect(shown()).toEqual(Array(2).fill({ archived: true, unread: 0 }))

  const messages = people.map((person) => sendMessage(server.standIn, chatWith(person), person, { text: 'new' }))
  for (const message of messages) await learn(message)
  await waitUntil(() => expect(shown().filter(({ archived, unread }) => !archived && unread === 2)).toHaveLength(2))
  // The other phones learn it from the server.
  await waitUntil(() => expect([here!.archived.size, elsewhere!.archived.size]).toEqual([0, 0]))
})

// The list looks the same if the server doesn't end archiving, and then nobody would see the message.
test('an unread message brings its conversation back when the app starts, even if another phone has archived it again', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  await refresh()
  state().archiveMany([chat.id], true)
  await waitUntil(() => expect(chat.archived.size).toBe(1))
  await refresh()
  writtenBy(sara, 'new')
  expect(chat.archived.size).toBe(0)
  chat.archived.add(me.id)
  await restart()
  expect(state().threads[0]).toMatchObject({ archived: false, unread: 2 })
})

test('after the user has marked a conversation as read, an older list doesn’t count its messages with the next one', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  for (const text of ['b', 'c']) writtenBy(sara, text)
  await refresh()
  server.standIn.trouble({ on: 'POST /conversations/:id/read', status: 503, times: 99 })
  state().readMany([chat.id])
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 0, messages: [] })
  await receiveLive(sendMessage(server.standIn, chat, sara, { text: 'd' }))
  expect(state().threads[0]).toMatchObject({ unread: 1 })
})

test('a message that was read and deleted on another phone doesn’t count as a new one', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  const { id } = sendMessage(server.standIn, chat, sara, { text: 'b' })
  await refresh()
  await sync.syncThread(chat.id)
  chat.read.set(me.id, id)
  await refresh()
  chat.hidden = new Map([[me.id, new Set([id])]])
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 0 })
})

test('a message that arrives while its conversation loads counts', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  const answer = server.standIn.hold('GET /conversations/:id')
  const loading = sync.ensureThread(chat.id)
  await answer.reached
  writtenBy(sara, 'b')
  answer()
  await loading
  expect(state().threads).toMatchObject([{ unread: 2, messages: [{ text: 'hello' }, { text: 'b' }] }])
})

test('a conversation isn’t taken for complete if its messages arrived after the list had brought it', async () => {
  const { changeConnection, hasEveryMessage } = await import('./receive/continuity')
  changeConnection(true)
  const chat = writtenBy(newcomer())
  const page = server.standIn.hold('GET /conversations/:id/messages')
  const loading = sync.ensureThread(chat.id)
  await page.reached
  await refresh()
  page()
  await loading
  expect(hasEveryMessage(chat.id)).toBe(false)
})

test.each(['the list', 'its own row'])(
  'if the other account ends, an open conversation stays until the user leaves: %s says so',
  async (from) => {
    const { refreshThread } = await import('./list/applyList')
    const sara = newcomer()
    const chat = writtenBy(sara)
    await refresh()
    const leave = sync.keepThreadFresh(chat.id)
    server.standIn.trouble({ on: 'POST /conversations/:id/messages', status: 404 })
    state().send(chat.id, 'Are you there?')
    await waitUntil(() => expect(state().threads[0]!.messages.at(-1)).toMatchObject({ refused: 'rejected' }))
    server.standIn.world.users.delete(sara.id)
    await (from === 'the list' ? refresh() : refreshThread(chat.id))
    expect(state().threads).toMatchObject([{ id: chat.id, ended: true }])
    expect(state().threads[0]!.messages.at(-1)).toMatchObject({ text: 'Are you there?' })
    leave()
    expect(state().threads).toEqual([])
  },
)

test('a reply to an older notification doesn’t take back that the user has read later messages', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  const { id, at } = sendMessage(server.standIn, chat, sara, { text: 'b', at: Date.now() + 1 })
  await refresh()
  await sync.syncThread(chat.id)
  state().read(chat.id)
  state().read(chat.id, at - 1)
  await waitUntil(() => expect(chat.read.get(me.id)).toBe(id))
})

test('a reply to a notice marks its message as read, unless older ones are unread that only the phone’s tray showed', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  await refresh()
  await sync.syncThread(chat.id)
  const { id, at } = chat.messages[0]!
  state().read(chat.id, at)
  await waitUntil(() => expect(chat.read.get(me.id)).toBe(id))
  const [, second] = ['b', 'c'].map((text, k) => sendMessage(server.standIn, chat, sara, { text, at: at + 1 + k }))
  await refresh()
  await sync.syncThread(chat.id)
  state().read(chat.id, second!.at)
  expect(state().threads[0]!.unread).toBe(2)
  state().read(chat.id, second!.at, true)
  expect(state().threads[0]!.unread).toBe(0)
})

test('a message that arrives while the user answers a notice stays unread, also once the answer was sent', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  const [shown] = chat.messages
  const later = sendMessage(server.standIn, chat, sara, { text: 'Bring the keys', at: shown!.at + 1 })
  sendMessage(server.standIn, chat, me, { text: 'Yes, at six', at: shown!.at + 2 })
  await refresh()
  await sync.syncThread(chat.id)
  state().read(chat.id, shown!.at)
  expect(state().threads[0]!.readUpTo).toBeLessThan(later.id)
  expect(state().threads[0]).toMatchObject({ unread: 1 })
})

test('an answer in the phone’s tray leaves messages unread if there are more than it shows', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  for (let n = 0; n < 8; n++) sendMessage(server.standIn, chat, sara, { text: `${n}` })
  await refresh()
  state().read(chat.id, chat.messages.at(-1)!.at, true)
  expect(state().threads[0]!.unread).toBe(9)
})

test('the inbox shows the message that the user has just written, even if the phone’s clock is a little slow', async () => {
  const { lastOf } = await import('./receive/merge')
  const chat = chatWith(newcomer())
  sendMessage(server.standIn, chat, newcomer(), { text: 'hello', at: Date.now() + 1000 })
  await refresh()
  state().send(chat.id, 'hi')
  expect(lastOf(state().threads[0]!)).toMatchObject({ text: 'hi' })
})

test('the inbox doesn’t show a message that its author deleted while the phone was disconnected', async () => {
  const { lastOf } = await import('./receive/merge')
  const chat = writtenBy(newcomer(), 'secret')
  await refresh()
  await sync.syncThread(chat.id)
  Object.assign(chat.messages[0]!, { deleted: true, text: null })
  await refresh()
  expect(lastOf(state().threads[0]!)).toMatchObject({ text: '', deleted: true })
  expect(state().threads[0]).toMatchObject({ unread: 0 })
})

test('what the user deleted just before the app ended doesn’t come back, even without a network', async () => {
  const [chat, gone] = [writtenBy(newcomer()), writtenBy(newcomer())]
  await refresh()
  await sync.syncThread(chat.id)
  const { threads } = state()
  server.standIn.trouble({ drop: 'before', times: 999 })
  state().deleteMessage(chat.id, String(chat.messages[0]!.id))
  state().clearThread(gone.id)
  await restart(threads)
  expect(state().threads).toMatchObject([{ id: chat.id, last: { deleted: true }, messages: [{ text: '', deleted: true }] }])
})

test('changes to many conversations are stored together, because each storing would hold up the page', async () => {
  const ids = Array.from({ length: 5 }, () => writtenBy(newcomer()).id)
  await refresh()
  const storing = vi.spyOn(localStorage, 'setItem')
  state().muteMany(ids, true)
  const stored = storing.mock.calls.filter(([name]) => name === 'kv.writes')
  expect(stored.map(([, text]) => JSON.parse(text).state.entries.length)).toEqual([5])
})

test('a conversation that the user archives while their message is being sent stays archived', async () => {
  const chat = writtenBy(newcomer())
  await refresh()
  const answer = server.standIn.hold('POST /conversations/:id/messages')
  state().send(chat.id, 'see you')
  await answer.reached
  state().archiveMany([chat.id], true)
  await waitUntil(() => expect(chat.archived.size).toBe(1))
  answer()
  await waitUntil(() => expect(state().threads[0]!.messages.at(-1)!.id).toBe(String(chat.messages[1]!.id)))
  expect(state().threads[0]).toMatchObject({ archived: true })
})

test('a list that arrives before the read mark is sent counts only messages that the user hasn’t read', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  await refresh()
  await sync.syncThread(chat.id)
  state().read(chat.id)
  writtenBy(sara, 'new')
  await sync.syncThread(chat.id)
  await refresh()
  expect(state().threads[0]).toMatchObject({ unread: 1 })
})

test('a conversation in which the user writes leaves the archive, even if archiving it was sent late', async () => {
  const { queuedKinds, sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  const chat = writtenBy(newcomer())
  await refresh()
  server.standIn.trouble({ on: 'PATCH /conversations/:id', drop: 'before' })
  state().archiveMany([chat.id], true)
  await waitUntil(() => expect(server.standIn.calls.some(({ method }) => method === 'PATCH')).toBe(true))
  state().send(chat.id, 'hello')
  await waitUntil(() => expect(chat.messages).toHaveLength(2))
  await waitUntil(async () => {
    await sendQueuedWrites()
    expect(queuedKinds()).toEqual([])
  })
  expect([...chat.archived]).toEqual([])
  expect(state().threads[0]).toMatchObject({ archived: false })
})

test('a declined request doesn’t come back with the next list', async () => {
  const { id } = writtenBy(newcomer())
  await refresh()
  state().decline(id)
  await waitUntil(() => expect(server.standIn.calls.some(({ method, path }) => method === 'DELETE' && path.endsWith(`/${id}`))).toBe(true))
  await refresh()
  expect(state().threads).toEqual([])
})

test('a request can be declined before its conversation has loaded, and a deleted conversation begins again outside the archive, but stays muted', async () => {
  const [declined, muted] = [writtenBy(newcomer()), writtenBy(newcomer())]
  state().decline(declined.id)
  await waitUntil(() => expect(declined.cleared.size).toBe(1))
  muted.muted.add(me.id)
  muted.archived.add(me.id)
  await refresh()
  state().clearThread(muted.id)
  await waitUntil(() => expect([muted.cleared.size, muted.muted.size, muted.archived.size]).toEqual([1, 1, 0]))
})

test('a live message that the list has already counted isn’t counted again', async () => {
  const chat = writtenBy(newcomer())
  await refresh()
  const { toChatMessage } = await import('#/messages/records')
  state().receiveWire(chat.id, toChatMessage(chat.messages[0]!, me.id, null))
  expect(state().threads[0]).toMatchObject({ unread: 1, messages: [{ id: String(chat.messages[0]!.id) }] })
})

test('if a new message arrives while a conversation is deleted, lines about a block don’t count as unread', async () => {
  const sara = newcomer()
  const chat = writtenBy(sara)
  await refresh()
  state().clearThread(chat.id)
  sendMessage(server.standIn, chat, sara, { text: 'wait' })
  await refresh()
  await sync.syncThread(chat.id)
  state().block(chat.id)
  state().unblock(chat.id)
  await refresh()
  expect(state().threads[0]?.unread).toBe(1)
})

test('a post is shared with only as many new people as the daily limit allows, and only some kinds of messages can be forwarded', async () => {
  const { openThreadWith } = await import('./openThreadWith')
  const known = writtenBy(newcomer())
  await refresh()
  const opened = await Promise.all(Array.from({ length: 3 }, () => openThreadWith(newcomer().id)))
  const strangers = opened.map(({ id }) => id!)
  const { isForwardable } = await import('../kinds')
  state().hydrate(state().threads.map((thread) => (thread.id === known.id ? { ...thread, connected: true } : thread)))
  state().setCap({ cap: 5, left: 2, resets_at: Date.now() + 60_000 })
  const post = {
    id: 1,
    src: '',
    art: '',
    caption: '',
    author: { id: 1, name: '', photo: '', fallback: '' },
  }
  const order = state().threads.map(({ id }) => id)
  const allowed = order.filter((id) => id !== known.id).slice(0, 2)
  expect(state().sendPost([...strangers, known.id], post, ' look ')).toEqual(order.filter((id) => id === known.id || allowed.includes(id)))
  expect(state().capServer?.left).toBe(0)

  await sync.syncThread(known.id)
  const hello = state().threads.find(({ id }) => id === known.id)!.messages[0]!
  expect(isForwardable(hello)).toBe(true)
  expect(isForwardable({ ...hello, kind: 'game', game: { game: 'chess', state: 'invite' } })).toBe(false)
  expect(state().forward(known.id, 'gone', [allowed[0]!])).toEqual([])
  expect(state().forward(known.id, hello.id, [allowed[0]!])).toEqual([allowed[0]])
  await waitUntil(async () => {
    expect(chatById(server.standIn.world, allowed[0]!)?.messages.at(-1)).toMatchObject({ text: 'hello', sender_id: me.id })
  })
})

test.each<[string, Partial<ChatThread>, boolean]>([
  ['in an empty conversation', {}, true],
  ['after a refused one', { messages: [{ ...greeting, mine: true, state: 'failed', refused: 'chat_cap' }] }, true],
  ['after one of the other user, who hides read marks', { messages: [greeting] }, false],
  ['if only the list knows of messages', { last: { id: '1', mine: false, at: 1, text: 'hello' } }, false],
  ['after a deleted conversation', { id: 8 }, false],
])('whether the next message is a first one: %s', async (_, fields, isFirst) => {
  const { isFirstMessage } = await import('./firstMessages')
  const { queueThreadDeletion } = await import('./change/threadChanges')
  const { toThread } = await import('#/messages/records')
  queueThreadDeletion(8, 1)
  const thread = toThread({ id: 7, with: { id: 9 } as never, muted: false, archived: false, unread: 0 }, [])!
  expect(isFirstMessage({ ...thread, ...fields })).toBe(isFirst)
})

test('first messages are counted per day, and up to two videos add one each', async () => {
  const { capLeft, countMessage, countVideo, freshCap } = await import('./firstMessages')
  const used = { ...freshCap(), ...countMessage({ ...freshCap(), capUsed: 4 }, true) }
  expect(capLeft(used, false)).toBe(0)
  expect(capLeft(used, true)).toBe(Number.POSITIVE_INFINITY)
  expect(capLeft({ ...used, capDay: '2020-1-1', capExtra: 2 }, false)).toBe(5)
  const [one, two] = [countVideo(used), countVideo({ ...used, ...countVideo(used) })]
  expect([one?.capExtra, two?.capExtra, countVideo({ ...used, ...two })]).toEqual([1, 2, null])
  const server = (left: number | null, inMs: number) =>
    capLeft({ ...used, capServer: { cap: 7, left, resetsAt: Date.now() + inMs } }, false)
  expect([server(2, 60_000), server(2, -60_000), server(null, 60_000)]).toEqual([2, 7, Number.POSITIVE_INFINITY])
})

test('the typing indicator disappears when nothing more is received', async () => {
  vi.stubGlobal('document', new EventTarget())
  onTestFinished(() => void vi.stubGlobal('document', undefined))
  const { showPeerActivity } = await import('./receive/live')
  vi.useFakeTimers()
  try {
    showPeerActivity(1, 'text')
    vi.advanceTimersByTime(5000)
    showPeerActivity(1, 'voice', 120_000)
    vi.advanceTimersByTime(44_000)
    expect(state().activity).toEqual({ 1: 'voice' })
    vi.advanceTimersByTime(1000)
    expect(state().activity).toEqual({})
  } finally {
    vi.useRealTimers()
  }
})
