import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { givePhones, startPhone, Upload } from '../../../dev/phones'
import { type Chat, chatBetween, sendMessage } from '../../../dev/server/routes/chats'
import { publishPost } from '../../../dev/server/routes/posts'
import { startStandIn } from '../../../dev/server/standIn'
import { blocksOf } from '../../../dev/server/town/bonds'
import type { User } from '../../../dev/server/world'
import type { SendExtra } from './send/outboxStore'

givePhones()

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

let chat: Chat
/** Waits, because a busy machine may be slow. */
const waitUntil = (check: () => unknown) => vi.waitFor(check, { interval: 20 })

async function openApp(user: User, stored?: Map<string, string>) {
  const phone = startPhone(stored)
  const { runOnPhone, disk } = phone
  const app = await runOnPhone(async () => {
    const { buildSettings } = await import('#/core/build/buildSettings')
    buildSettings.realtimeOrigin = server.origin
    await server.signIn({ id: user.id })
    const [{ useMessages }, reading, live, { FILE_TIMEOUT }, { RETRY_PAUSES }, { useOutbox }, socket, deeds] = await Promise.all([
      import('./messagesStore'),
      import('./receive/readMessages'),
      import('./receive/live'),
      import('./send/sendMessages'),
      import('#/core/net/writing/unsentQueues'),
      import('./send/outboxStore'),
      import('#/core/realtime/socket'),
      import('#/core/net/writing/writeQueue'),
    ])
    RETRY_PAUSES.fill(20)
    socket.startRealtime()
    socket.watchUserChannel(String(user.id))
    await socket.waitForEvents(String(user.id))
    await live.startMessages()
    return { useMessages, useOutbox, FILE_TIMEOUT, ...reading, ...socket, ...deeds }
  })
  const messages = () => app.useMessages.getState().threads.find(({ id }) => id === chat.id)?.messages ?? []
  return {
    ...phone,
    user,
    messages,
    filePatience: app.FILE_TIMEOUT,
    act: (work: (state: ReturnType<typeof app.useMessages.getState>) => void) => runOnPhone(() => work(app.useMessages.getState())),
    sync: () => runOnPhone(() => app.syncThread(chat.id)),
    restart: () => openApp(user, phone.kill()),
    /** Waits until everything has been sent, and loads the whole conversation. */
    waitUntilSent: async () => {
      const left = () => app.useOutbox.getState().entries.length
      // Hundreds of messages take long on a busy machine, so each one gets its own timeout.
      for (let before = left(); before; before = left()) await waitUntil(() => expect(left()).toBeLessThan(before))
      await waitUntil(async () => {
        await runOnPhone(app.sendQueuedWrites)
        expect(app.useOutbox.getState().entries).toEqual([])
        expect(disk.get('kv.writes') ?? '[]').toContain('[]')
      })
      await runOnPhone(() => app.syncThread(chat.id))
      while (await runOnPhone(() => app.loadOlder(chat.id)));
    },
  }
}
type App = Awaited<ReturnType<typeof openApp>>

test('two users with three phones end up with the same messages in the same order, whatever happens', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phones = [await openApp(sara), await openApp(reza), await openApp(sara)]
  for (const phone of phones) await phone.sync()

  const random = mulberry32(7)
  const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)]
  /** The messages that each phone has written, in order, and the deleted ones. */
  const written = phones.map((): string[] => [])
  const gone = new Set<string>()
  const nameOf = (text: string) => text.replace(/!+$/, '')
  const ownMessages = (app: App) => app.messages().filter(({ mine, deleted, kind }) => mine && !deleted && !kind)
  const deeds: [share: number, run: (k: number, n: number) => unknown][] = [
    [
      60,
      (k, n) => {
        const text = `${k}-${n}`
        written[k]!.push(text)
        phones[k]!.act(({ send }) => send(chat.id, text))
      },
    ],
    [
      8,
      (k) => {
        const message = pick(ownMessages(phones[k]!).slice(-6))
        if (!message) return
        gone.add(nameOf(message.text))
        phones[k]!.act(({ deleteMessage }) => deleteMessage(chat.id, message.id))
      },
    ],
    [
      5,
      (k) => {
        const message = pick(ownMessages(phones[k]!).slice(-6))
        // An edit changes only the end of the text. Its beginning identifies the message.
        if (message && !message.state) phones[k]!.act(({ edit }) => edit(chat.id, message.id, `${message.text}!`))
      },
    ],
    [6, (k) => phones[k]!.act(({ react }) => react(chat.id, pick(phones[k]!.messages())?.id ?? '', pick(['love', 'fire'])!))],
    [6, (k) => phones[k]!.loseReply()],
    [5, (k) => phones[k]!.setOnLine(false)],
    [8, (k) => phones[k]!.setOnLine(true)],
    [
      2,
      async (k) => {
        phones[k] = await phones[k]!.restart()
      },
    ],
    [2, () => server.standIn.realtime.cut()],
    [3, () => new Promise((resolve) => setTimeout(resolve, 5))],
  ]
  const dice = deeds.flatMap(([share, run]) => Array<typeof run>(share).fill(run))
  for (let n = 0; n < 1000; n++) {
    const k = Math.floor(random() * 3)
    await pick(dice)!(k, n)
  }

  for (const phone of phones) phone.setOnLine(true)
  for (const phone of phones) await phone.waitUntilSent()
  // The last phone may have found and deleted withdrawn messages.
  for (const phone of phones) await phone.waitUntilSent()
  const stored = chat.messages.filter(({ deleted }) => !deleted)
  const kept = stored.map(({ text }) => nameOf(text!))
  expect([...kept].sort()).toEqual(['hello', ...written.flat()].filter((text) => !gone.has(text)).sort())
  for (const [k, texts] of written.entries())
    expect(kept.filter((text) => text.startsWith(`${k}-`))).toEqual(texts.filter((text) => !gone.has(text)))
  for (const phone of phones) {
    const shown = () =>
      phone
        .messages()
        .filter(({ deleted }) => !deleted)
        .map(({ id, text, state, reactions = [] }) => [id, text, state, reactions.map(({ emoji, mine }) => [emoji, mine]).sort()])
    const isMine = (id: number) => id === phone.user.id
    // Older pages are reread in the background.
    await waitUntil(() =>
      expect(shown()).toEqual(
        stored.map(({ id, text, reactions }) => [
          String(id),
          text,
          undefined,
          reactions!.map(({ emoji, user_id }) => [emoji, isMine(user_id)]).sort(),
        ]),
      ),
    )
  }
})

const src = 'data:image/gif;base64,R0lGODlhAQABAAAAACw='
const words = 'a'
/** One message of every kind, in the order in which they are sent. */
const kinds: Record<string, SendExtra> = {
  text: {},
  photo: { photo: { src, w: 1, h: 1 } },
  voice: { voice: { src, duration: 2, peaks: [0.5] } },
  post: { post: { id: 0, src, art: '', caption: words, author: { id: 1, name: words, photo: '', fallback: '' } } },
  game: { game: { game: 'chess', state: 'invite' } },
  sticker: { sticker: { set: 'noto', code: 'love', char: '❤️' } },
  last: {},
}

test.each(Object.keys(kinds))(
  'if the server can never process a message (%s), the others arrive, and this one is shown as failed',
  async (bad) => {
    const { world } = server.standIn
    const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
    chat = chatBetween(world, sara, reza)
    sendMessage(server.standIn, chat, reza, { text: 'hello' })
    kinds.post!.post!.id = publishPost(world, reza, { media: [], caption: '' }).id
    let phone = await openApp(sara)
    const peer = await openApp(reza)
    for (const { sync } of [phone, peer]) await sync()
    const ids: Record<string, string> = {}
    phone.act(({ send }) => {
      for (const [kind, extra] of Object.entries(kinds)) {
        send(chat.id, kind, extra)
        ids[kind] = phone.messages().at(-1)!.id
      }
    })
    server.standIn.trouble({ on: 'POST /conversations/:id/messages', saying: `${ids[bad]}`, status: 500, times: 999 })
    const others = Object.keys(kinds).filter((kind) => kind !== bad)
    const sent = (app: App) => app.messages().flatMap(({ clientId, state }) => (clientId && !state ? clientId : []))
    const arrived = (kindsOf: string[]) => kindsOf.map((kind) => ids[kind])
    await waitUntil(() => expect(sent(phone)).toEqual(arrived(others)))
    await waitUntil(() => expect(peer.messages()).toHaveLength(1 + others.length))
    expect(chat.messages.flatMap(({ client_id }) => client_id ?? [])).toEqual(arrived(others))

    // No message behind the last one can show that the server works. So it is retried, also after a restart, and lets new messages pass.
    // Files are stored in the database, which only a browser has.
    if (bad !== 'photo' && bad !== 'voice') phone = await phone.restart()
    phone.act(({ send }) => send(chat.id, 'new'))
    await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ text: 'new' }))
    await waitUntil(() => expect(phone.messages().at(-1)).toMatchObject({ id: ids[bad], state: 'failed' }))
    server.standIn.endTroubles()
    phone.act(({ retry }) => retry(chat.id, ids[bad]!))
    await waitUntil(() => expect(chat.messages.at(-1)).toMatchObject({ client_id: ids[bad] }))
    await waitUntil(() => expect(peer.messages()).toHaveLength(2 + Object.keys(kinds).length))
  },
)

test('a photo whose connection breaks every time doesn’t block the others', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phone = await openApp(sara)
  await phone.sync()
  phone.act(({ send }) => {
    for (const text of ['first', 'second']) send(chat.id, text, kinds.photo)
    send(chat.id, 'words')
  })
  const first = phone.messages().find(({ text }) => text === 'first')!
  server.standIn.trouble({ on: 'POST /conversations/:id/messages', saying: first.id, drop: 'before', times: 999 })
  const arrived = () => chat.messages.map(({ text }) => text)
  await waitUntil(() => expect(arrived()).toEqual(['hello', 'second', 'words']))
  server.standIn.endTroubles()
  phone.act(({ retry }) => retry(chat.id, first.id))
  await waitUntil(() => expect(arrived()).toEqual(['hello', 'second', 'words', 'first']))
})

test('text overtakes a slow photo, a reply to the photo waits, and both users see the same order', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phone = await openApp(sara)
  await phone.sync()
  phone.filePatience.ms = 0
  const letGo = server.standIn.hold('POST /conversations/:id/messages', { saying: 'photo', status: 503 })
  phone.act(({ send }) => {
    send(chat.id, 'photo', kinds.photo)
    const { id, text, mine } = phone.messages().at(-1)!
    send(chat.id, 'answer', { replyTo: { id, text, mine, kind: 'photo' } })
    send(chat.id, 'words')
  })
  const shown = () => phone.messages().map(({ text, state }) => [text, state])
  await waitUntil(() =>
    expect(shown()).toEqual([
      ['hello', undefined],
      ['words', undefined],
      ['photo', 'sending'],
      ['answer', 'sending'],
    ]),
  )
  letGo()
  await waitUntil(() => expect(chat.messages.map(({ text }) => text)).toEqual(['hello', 'words', 'photo', 'answer']))
  expect(chat.messages.at(-1)!.reply_to).toBe(chat.messages.at(-2)!.id)
  await waitUntil(() => expect(phone.messages().map(({ id }) => Number(id))).toEqual(chat.messages.map(({ id }) => id)))
})

test('a photo that the user deletes during its upload never reaches the other user', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phone = await openApp(sara)
  await phone.sync()
  const upload = vi.spyOn(Upload.prototype, 'send')
  phone.delayRequests(...Array.from({ length: 9 }, (): [number, number] => [200, 0]))
  phone.act(({ send }) => send(chat.id, 'wrong photo', kinds.photo))
  await waitUntil(() => expect(upload).toHaveBeenCalled())
  phone.act(({ deleteMessage }) => deleteMessage(chat.id, phone.messages().at(-1)!.id))
  await upload.mock.results[0]!.value
  expect(chat.messages).toHaveLength(1)
})

test('the notifications of a deleted conversation don’t return after a restart', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  const { at } = sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phone = await openApp(sara)
  await phone.act(({ clearThread }) => clearThread(chat.id))
  const { runOnPhone } = await phone.restart()
  const feed = await runOnPhone(async () => {
    const { useNotificationsStore } = await import('#/notifications/notificationsStore')
    const { watchReadMessages } = await import('#/notifications/readMessages')
    watchReadMessages()
    const params = { threadId: chat.id, preview: 'hello' }
    useNotificationsStore.getState().receive([{ id: '1', type: 'message.new', params, at, seen: true }])
    await Promise.resolve()
    return useNotificationsStore.getState().feed
  })
  expect(feed).toEqual([])
})

test('what somebody has written during a block arrives when it ends, before the user writes again and seems to have read it', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  sendMessage(server.standIn, chat, reza, { text: 'hello' })
  const phone = await openApp(sara)
  await phone.sync()
  const { block: blocked } = blocksOf(world, sara)
  phone.act(({ block }) => block(chat.id))
  await waitUntil(() => expect(blocked.size).toBe(1))
  sendMessage(server.standIn, chat, reza, { text: 'Friday at six?' })
  phone.act(({ unblock }) => unblock(chat.id))
  await waitUntil(() => expect(blocked.size).toBe(0))
  phone.act(({ send }) => send(chat.id, 'hi'))
  const texts = () => phone.messages().flatMap(({ text }) => text || [])
  await waitUntil(() => expect(texts()).toEqual(['hello', 'Friday at six?', 'hi']))
})
