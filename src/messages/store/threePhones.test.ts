import { AsyncLocalStorage } from 'node:async_hooks'
import { setMaxListeners } from 'node:events'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket as Socket } from 'ws'
import { mulberry32 } from '#/lib/mulberry32'
import { type Chat, chatBetween, say } from '../../../dev/server/routes/chats'
import { startStandIn } from '../../../dev/server/standIn'
import type { User } from '../../../dev/server/world'

/** What belongs to one run of the app on one phone: a killed one touches nothing any more. */
interface Phone {
  disk: Map<string, string>
  page: EventTarget
  onLine: boolean
  isDead: boolean
  /** Replies that get lost on their way back. */
  losing: number
  sockets: Set<Socket>
}
/** Whatever the app's modules do, they do on the phone on which it was begun. */
const here = new AsyncLocalStorage<Phone>()
const phone = () => here.getStore()!
const never = new Promise<never>(() => {})

const storage = {
  getItem: (key: string) => phone().disk.get(key) ?? null,
  setItem: (key: string, value: string) => void (phone().isDead || phone().disk.set(key, value)),
  removeItem: (key: string) => void (phone().isDead || phone().disk.delete(key)),
}
const page = {
  addEventListener: (name: string, listener: EventListener) => phone().page.addEventListener(name, listener),
  removeEventListener: (name: string, listener: EventListener) => phone().page.removeEventListener(name, listener),
}
vi.stubGlobal(
  'localStorage',
  new Proxy(storage, {
    ownKeys: () => [...phone().disk.keys()],
    getOwnPropertyDescriptor: (_, key) => ({ value: phone().disk.get(String(key)), configurable: true, enumerable: true }),
  }),
)
vi.stubGlobal('document', { ...page, hidden: false, documentElement: { lang: 'en' } })
vi.stubGlobal('addEventListener', page.addEventListener)
vi.stubGlobal('removeEventListener', page.removeEventListener)
vi.stubGlobal('navigator', {
  get onLine() {
    return phone().onLine
  },
})
vi.stubGlobal(
  'WebSocket',
  class extends Socket {
    constructor(address: string) {
      super(phone().onLine && !phone().isDead ? address : 'ws://127.0.0.1:1')
      phone().sockets.add(this)
    }
  },
)
const realFetch = fetch
vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
  const own = phone()
  if (own.isDead) return never
  if (!own.onLine) throw new TypeError('fetch failed')
  const reply = await realFetch(address, options)
  if (own.isDead) return never
  if (!own.onLine || (options?.method !== 'GET' && own.losing-- > 0)) throw new TypeError('fetch failed')
  return reply
})

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterAll(() => server.stop())

let chat: Chat
/** A busy machine takes its time. */
const until = (check: () => unknown) => vi.waitFor(check, { timeout: 30_000, interval: 20 })

async function openApp(user: User, disk = new Map<string, string>()) {
  const run: Phone = { disk, page: new EventTarget(), onLine: true, isDead: false, losing: 0, sockets: new Set() }
  setMaxListeners(0, run.page)
  const on = <T>(work: () => T): T => here.run(run, work)
  const app = await on(async () => {
    vi.resetModules()
    const { buildSettings } = await import('#/lib/buildSettings')
    buildSettings.realtimeOrigin = server.origin
    await server.signIn({ id: user.id })
    const [{ useMessages }, sync, live, { RETRY_AFTER_MS }, { useOutbox }, socket, deeds] = await Promise.all([
      import('./messagesStore'),
      import('./sync'),
      import('./live'),
      import('./outbox'),
      import('./outboxStore'),
      import('#/core/realtime/socket'),
      import('#/core/net/deeds'),
    ])
    RETRY_AFTER_MS.splice(0, 4, 20, 20, 20, 20)
    socket.startRealtime()
    socket.watchUserChannel(String(user.id))
    await live.startMessages()
    return { useMessages, useOutbox, ...sync, ...socket, ...deeds }
  })
  const messages = () => app.useMessages.getState().threads.find(({ id }) => id === chat.id)?.messages ?? []
  return {
    user,
    messages,
    act: (work: (state: ReturnType<typeof app.useMessages.getState>) => void) => on(() => work(app.useMessages.getState())),
    sync: () => on(() => app.syncThread(chat.id)),
    /** From one moment to the next it does nothing more. */
    kill: () => {
      run.isDead = true
      for (const socket of run.sockets) socket.terminate()
      return openApp(user, new Map(disk))
    },
    setOnLine: (onLine: boolean) => {
      run.onLine = onLine
      if (!onLine) for (const socket of run.sockets) socket.terminate()
      on(() => run.page.dispatchEvent(new Event(onLine ? 'online' : 'offline')))
    },
    loseReply: () => {
      run.losing = 1
    },
    /** Everything it has to say has been said, and it has read the whole conversation. */
    settle: async () => {
      await until(async () => {
        await on(app.sendDeeds)
        expect(app.useOutbox.getState().entries).toEqual([])
        expect(disk.get('kv.deeds') ?? '[]').toContain('[]')
      })
      await on(() => app.syncThread(chat.id))
      while (await on(() => app.loadOlder(chat.id)));
    },
  }
}
type App = Awaited<ReturnType<typeof openApp>>

test('two people and a third phone: whatever happens to them, all hold the same words in the same order', async () => {
  const { world } = server.standIn
  const [sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  chat = chatBetween(world, sara, reza)
  say(server.standIn, chat, reza, { text: 'hello' })
  const phones = [await openApp(sara), await openApp(reza), await openApp(sara)]
  for (const one of phones) await one.sync()

  const random = mulberry32(7)
  const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)]
  /** What each phone has written, in its order, and what of it was taken back. */
  const written = phones.map((): string[] => [])
  const gone = new Set<string>()
  const nameOf = (text: string) => text.replace(/!+$/, '')
  const own = (app: App) => app.messages().filter(({ mine, deleted, kind }) => mine && !deleted && !kind)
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
        const message = pick(own(phones[k]!).slice(-6))
        if (!message) return
        gone.add(nameOf(message.text.fa))
        phones[k]!.act(({ deleteMessage }) => deleteMessage(chat.id, message.id))
      },
    ],
    [
      5,
      (k) => {
        const message = pick(own(phones[k]!).slice(-6))
        // The name of the words stays, their end changes.
        if (message && !message.state) phones[k]!.act(({ edit }) => edit(chat.id, message.id, `${message.text.fa}!`))
      },
    ],
    [6, (k) => phones[k]!.act(({ react }) => react(chat.id, pick(phones[k]!.messages())?.id ?? '', pick(['love', 'fire'])!))],
    [6, (k) => phones[k]!.loseReply()],
    [5, (k) => phones[k]!.setOnLine(false)],
    [8, (k) => phones[k]!.setOnLine(true)],
    [
      2,
      async (k) => {
        phones[k] = await phones[k]!.kill()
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

  for (const one of phones) one.setOnLine(true)
  for (const one of phones) await one.settle()
  // What was taken back may have been found by the last of them.
  for (const one of phones) await one.settle()
  const stored = chat.messages.filter(({ deleted }) => !deleted)
  const kept = stored.map(({ text }) => nameOf(text!))
  expect([...kept].sort()).toEqual(['hello', ...written.flat()].filter((text) => !gone.has(text)).sort())
  for (const [k, texts] of written.entries())
    expect(kept.filter((text) => text.startsWith(`${k}-`))).toEqual(texts.filter((text) => !gone.has(text)))
  for (const one of phones)
    expect(
      one
        .messages()
        .filter(({ deleted }) => !deleted)
        .map(({ id, text, state }) => [id, text.fa, state]),
    ).toEqual(stored.map(({ id, text }) => [String(id), text, undefined]))
})
