import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { givePhones, startPhone } from '../../../dev/phones'
import { type Chat, chatBetween, say } from '../../../dev/server/routes/chats'
import { startStandIn } from '../../../dev/server/standIn'
import type { User } from '../../../dev/server/world'

givePhones()

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterAll(() => server.stop())

let chat: Chat
/** A busy machine takes its time. */
const until = (check: () => unknown) => vi.waitFor(check, { timeout: 30_000, interval: 20 })

async function openApp(user: User, stored?: Map<string, string>) {
  const phone = startPhone(stored)
  const { on, disk } = phone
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
    ...phone,
    user,
    messages,
    act: (work: (state: ReturnType<typeof app.useMessages.getState>) => void) => on(() => work(app.useMessages.getState())),
    sync: () => on(() => app.syncThread(chat.id)),
    restart: () => openApp(user, phone.kill()),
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
