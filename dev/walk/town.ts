import { vi } from 'vitest'
import { pause } from '#/lib/time'
import { startPhone } from '../phones'
import { chatBetween, say } from '../server/routes/chats'
import { postsOf, publishPost } from '../server/routes/posts'
import { startStandIn } from '../server/standIn'
import type { User } from '../server/world'
import { lookAround, openPhone, type Phone } from './phone'

const BEGINNING = Date.UTC(2027, 0, 5, 8)

export type Town = Awaited<ReturnType<typeof startTown>>

/** A server with three users who know each other: Sara with two phones, Reza with one, and Mina with none. */
export async function startTown() {
  vi.useFakeTimers({ toFake: ['Date'], now: BEGINNING })
  const server = await startStandIn()
  const { world } = server.standIn
  const [sara, reza, mina] = ['Sara', 'Reza', 'Mina'].map((name) =>
    world.addUser({
      name,
      email: `${name.toLowerCase()}@example.com`,
      me: {
        birth_date: '1999-04-07',
        gender: 'w',
        coins: 5000,
        diamonds: 500,
        consents: { terms: '1.0' },
        flags: { profile_completed: true },
        settings: { privacy: { ageHidden: false, lastSeen: 'everyone' } },
      },
    }),
  ) as [User, User, User]
  const publish = (author: User, caption: string) =>
    publishPost(world, author, { media: [{ id: world.nextId(), kind: 'photo', src: '/x.webp' }], caption })
  const meet = (one: User, other: User) => {
    const chat = chatBetween(world, one, other)
    say(server.standIn, chat, one, { text: `hello from ${one.name}` })
    say(server.standIn, chat, other, { text: `hello from ${other.name}` })
    return chat.id
  }
  for (const author of [sara, sara, reza, mina]) publish(author, `by ${author.name}`)
  const chats = [meet(sara, mina), meet(reza, mina)]
  meet(sara, reza)

  const phones: Phone[] = []
  for (const user of [sara, reza, sara]) phones.push(await openPhone(server, user))
  await Promise.all(phones.map(lookAround))

  const browser = startPhone()
  /** Makes a user's request from outside the app. */
  async function ask(user: User, call: string, json?: object): Promise<unknown> {
    const [method, path] = call.split(' ')
    const headers = { Authorization: `Bearer ${world.issueTokens(user).token}`, 'Content-Type': 'application/json' }
    const reply = await browser.on(() => fetch(`${server.origin}/v1${path}`, { method, headers, body: json && JSON.stringify(json) }))
    const text = await reply.text()
    return text ? JSON.parse(text) : null
  }
  const taps = new Map<number, number>()

  return {
    server,
    phones,
    /** Mina's conversations. */
    chats,
    get posts() {
      return [...postsOf(world).keys()]
    },
    ask,
    askAsMina: (call: string, json?: object) => ask(mina, call, json),
    publish: (caption: string) => void publish(mina, caption),
    /** Counts the taps that pay for something each time. */
    noteTap: ({ user: { id } }: Phone) => taps.set(id, (taps.get(id) ?? 0) + 1),
    tapsOf: ({ id }: User) => taps.get(id) ?? 0,
    pass: (ms: number) => void vi.setSystemTime(Date.now() + ms),
    restart: async (who: number) => {
      phones[who] = await phones[who]!.restart()
    },
    /** Sara and Reza take turns with a phone. */
    handOver: async (who: number) => {
      const phone = phones[who]!
      phone.setOnLine(true)
      phones[who] = await phone.giveTo(phone.user === sara ? reza : sara)
    },
    /** Waits until all requests are answered. */
    quiet: async () => {
      for (let turns = 0; turns < 3; turns++) {
        await pause(10)
        if (phones.some((phone) => phone.isAsking())) turns = 0
      }
    },
    stop: async () => {
      for (const phone of [...phones, browser]) phone.kill()
      vi.useRealTimers()
      await server.stop()
    },
  }
}
