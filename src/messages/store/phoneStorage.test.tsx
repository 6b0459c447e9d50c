import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { writtenText } from '#/core/i18n/bilingual'
import { signOut } from '#/core/session/signOut'
import { storedOwner } from '#/core/storage/persistedStore'
import { toThread } from '#/messages/records'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { chatUserId } from './chatUserId'
import { flushChatCache, startCacheWriter } from './list/cacheWriter'
import { readChatCache, writeChatCache } from './list/chatCache'
import { hydrateThreads, primeFromCache } from './list/sync'
import { useMessages } from './messagesStore'
import { openThreadWith } from './openThreadWith'
import { listenForMessages } from './receive/live'
import { newClientId } from './send/outbox'
import { restoreUnsentMessages, useOutbox } from './send/outboxStore'
import { loadUnsentMessages, saveUnsentMessage } from './send/unsentFiles'
import { setMessages } from './setMessages.testing'

const restartApp = vi.hoisted(() => vi.fn())
vi.mock('#/core/session/restartApp', () => ({ restartApp }))

const { post, signIn, script } = claimStandIn()
/** Waits, because a busy machine may be slow. */
const waitUntil = <Value,>(check: () => Value | Promise<Value>) => vi.waitFor(check)
const messages = () => useMessages.getState().threads[0]?.messages ?? []
/** Waits until the list has been read to its end and stored. */
const isListStored = () =>
  waitUntil(async () => {
    await flushChatCache()
    expect((await readChatCache(chatUserId())).listReadAt).toEqual(expect.any(Number))
  })
const line = (id: number) => ({ id: String(id), mine: false, text: 'a', at: id })
const recording = new Blob(['0123456789'], { type: 'audio/webm' })
const voice = { src: URL.createObjectURL(recording), duration: 3, peaks: [0.2, 0.9], blob: recording }

beforeAll(async () => {
  const other = Number(await signIn())
  await signIn()
  listenForMessages()
  const lines = Array.from({ length: 100 }, (_, k) => line(k + 1))
  const long = { ...toThread({ id: 5, kind: 'support', muted: false, archived: false, unread: 1 }, lines)!, older: 'x' }
  await writeChatCache(other, [long], [])
  await writeChatCache(chatUserId(), [long], [])
})

describe('offline', () => {
  // The socket's connection requests the list at any time. Its response would replace the stored conversations.
  beforeAll(() => script('trouble', { on: 'GET /conversations', status: 503, times: 100 }))
  afterAll(() => script('endTroubles'))

  test('the stored conversations are shown, with the last eighty messages of each', async () => {
    await hydrateThreads(chatUserId())
    expect(useMessages.getState()).toMatchObject({ inbox: 'ready', threads: [{ id: 5, unread: 1 }] })
    expect(messages().map(({ id }) => id)).toEqual(Array.from({ length: 80 }, (_, k) => String(k + 21)))
    expect(useMessages.getState().threads[0]).not.toHaveProperty('older')
    // A second call reads nothing more.
    expect(primeFromCache(chatUserId())).toBe(primeFromCache(chatUserId()))
  })

  test('a change that didn’t fit into the phone’s storage is stored once there is room', async () => {
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError')
    })
    useMessages.getState().setSkin(5, 'night')
    await flushChatCache()
    put.mockRestore()
    await flushChatCache()
    expect((await readChatCache(chatUserId())).threads).toMatchObject([{ id: 5, skin: 'night' }])
  })
})

test('a conversation with somebody who has no name is stored', async () => {
  const noOne = 0
  await writeChatCache(noOne, [{ id: 7, person: { name: '', photos: [''] }, messages: [] } as never], [])
  expect((await readChatCache(noOne)).threads).toMatchObject([{ id: 7 }])
  await writeChatCache(noOne, [], [7])
})

test('another user’s conversations are deleted from the phone', async () => {
  const other = chatUserId() + 1
  await writeChatCache(other, [{ id: 7, person: { name: '', photos: [''] }, messages: [] } as never], [])
  startCacheWriter(chatUserId(), [], null)
  await waitUntil(async () => expect((await readChatCache(other)).threads).toEqual([]))
})

test('conversations that an earlier version stored are read, with texts in both languages and the number of unread messages', async () => {
  const both = { fa: 'چای', en: 'tea' }
  const stored = {
    id: 6,
    skin: 'night',
    unread: 1,
    person: { name: both, photos: [''] },
    messages: [{ ...line(1), text: both, replyTo: { text: both } }],
  }
  const noOne = 0
  await writeChatCache(noOne, [stored as never], [])
  const text = writtenText(both)
  expect((await readChatCache(noOne)).threads).toMatchObject([
    { skin: 'night', unseen: 1, countedUpTo: 1, person: { name: text }, messages: [{ text, replyTo: { text } }] },
  ])
})

test('an unsent recording survives a restart, and is removed from the phone once it has arrived', async () => {
  await hydrateThreads(chatUserId())
  const { id } = await openThreadWith(await newcomer())
  // Lasts until both have been checked, so that neither is sent earlier, even on a slow machine.
  await script('trouble', { on: 'POST /conversations/:id/messages', status: 503, times: 100 })
  useMessages.getState().send(id!, '', { voice })
  const kept = () => loadUnsentMessages(storedOwner()!)
  await waitUntil(async () => expect(await kept()).toHaveLength(1))
  // As the next start finds it: from another run, and only in the database.
  const clientId = newClientId()
  const [first] = await kept()
  await saveUnsentMessage(clientId, storedOwner()!, { ...(first!.entry as object), clientId }, recording)
  await restoreUnsentMessages()
  expect(useOutbox.getState().entries.map((entry) => entry.extra.voice?.duration)).toEqual([3, 3])
  await script('endTroubles')
  dispatchEvent(new Event('online'))
  const thread = () => useMessages.getState().threads.find((chat) => chat.id === id)!
  await waitUntil(() =>
    expect(thread().messages.map(({ state, voice }) => [state, voice?.src.startsWith('blob:')])).toEqual([
      [undefined, false],
      [undefined, false],
    ]),
  )
  await waitUntil(async () => expect(await kept()).toEqual([]))
  await flushChatCache()
  expect((await readChatCache(chatUserId())).threads.find((chat) => chat.id === id)?.messages).toHaveLength(2)
})

test('the unsent recording of another user isn’t read, and is deleted', async () => {
  await saveUnsentMessage('theirs', 'another user', {}, recording)
  expect(await loadUnsentMessages(storedOwner()!)).toEqual([])
  expect(await loadUnsentMessages('another user')).toEqual([])
})

test('a recording that didn’t fit into the phone’s storage is stored once there is room', async () => {
  await hydrateThreads(chatUserId())
  const { id } = await openThreadWith(await newcomer())
  await script('trouble', { on: 'POST /conversations/:id/messages', status: 503, times: 100 })
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  useMessages.getState().send(id!, '', { voice })
  await waitUntil(() => expect(put.mock.calls.map(([value]) => value)).toContainEqual(expect.objectContaining({ file: recording })))
  put.mockRestore()
  dispatchEvent(new Event('online'))
  await waitUntil(async () => expect(await loadUnsentMessages(storedOwner()!)).toMatchObject([{ file: { size: 10 } }]))
  await script('endTroubles')
  dispatchEvent(new Event('online'))
  await waitUntil(async () => expect([useOutbox.getState().entries, await loadUnsentMessages(storedOwner()!)]).toEqual([[], []]))
})

test('a photo that was refused for good is stored as refused, until the user sends it again', async () => {
  await hydrateThreads(chatUserId())
  const { id } = await openThreadWith(await newcomer())
  await script('trouble', { on: 'POST /conversations/:id/messages', status: 422, body: { error: 'rejected' } })
  const src = URL.createObjectURL(new Blob(['0123456789'], { type: 'image/jpeg' }))
  useMessages.getState().send(id!, '', { photo: { src, w: 4, h: 3 } })
  const refused = () => useOutbox.getState().entries.map((entry) => entry.refused)
  await waitUntil(() => expect(refused()).toEqual(['rejected']))
  await waitUntil(async () =>
    expect(await loadUnsentMessages(storedOwner()!)).toMatchObject([{ entry: { refused: 'rejected' }, file: { size: 10 } }]),
  )
  useMessages.getState().retry(id!, useOutbox.getState().entries[0]!.clientId)
  await waitUntil(async () => expect([refused(), await loadUnsentMessages(storedOwner()!)]).toEqual([[], []]))
})

test('once a list was read to its end, later pages are requested only if something is new', async () => {
  const friends = await Promise.all(Array.from({ length: 60 }, createWriter))
  const [first] = friends
  for (const write of friends) await write('hi')
  const sent = vi.spyOn(window, 'fetch')
  onTestFinished(() => sent.mockRestore())
  /** Starts counting the requests for later pages of the list. */
  const count = () => {
    sent.mockClear()
    return () => sent.mock.calls.filter(([url]) => /\/conversations\?.*cursor=/.test(String(url))).length
  }
  await hydrateThreads(chatUserId())
  await waitUntil(() => expect(useMessages.getState().threads.length).toBeGreaterThanOrEqual(60))
  await isListStored()
  const quiet = count()
  await hydrateThreads(chatUserId())
  await first!('are you there?')
  expect(quiet()).toBe(0)
  const news = count()
  await hydrateThreads(chatUserId())
  await waitUntil(() => expect(news()).toBe(1))
})

/** Creates another user. Returns a function that writes to the signed-in one. */
async function createWriter(): Promise<(text: string) => Promise<unknown>> {
  const { token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const postJson = async (path: string, body: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    return (await fetch(buildSettings.apiRoot + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }
  const { data } = await postJson(`/conversations/with/${chatUserId()}`, {})
  return (text) => postJson(`/conversations/${data.id}/messages`, { kind: 'text', text })
}

/** Creates another user and returns their id. */
async function newcomer(): Promise<number> {
  const reply = await post('auth/guest', { device_id: crypto.randomUUID() })
  return (await reply.json()).user.id
}

test('signing out leaves nothing behind, although the conversations are written when the page closes', async () => {
  restartApp.mockImplementation(() => {
    setMessages(({ threads }) => ({ threads: [...threads] }))
    dispatchEvent(new Event('pagehide'))
    return flushChatCache()
  })
  await signOut('signOut')
  await restartApp.mock.results[0]!.value
  expect((await indexedDB.databases()).map(({ name }) => name)).toEqual([])
  expect(Object.keys(localStorage).filter((key) => /outbox|unread/.test(key))).toEqual([])
})
