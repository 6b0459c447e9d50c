import { vi } from 'vitest'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { startPhone } from '../phones'
import { chatBetween, markRead, openChat, sendMessage } from '../server/routes/chats'
import { commentOn, likePost, postsOf, publishPost } from '../server/routes/posts'
import { startStandIn } from '../server/standIn'
import { follow } from '../server/town/bonds'
import type { User } from '../server/world'
import { watchBlocks } from './blocks'
import { startClock } from './clock'
import { openPhone, openScreens, type Phone, sendUnsent } from './phone'
import { prepareValues } from './values'
import { startWishes } from './wishes'

export const BEGINNING = Date.UTC(2027, 0, 5, 8)

/** Node's own timeout would follow the real clock. */
function timeoutSignal(ms: number): AbortSignal {
  const ending = new AbortController()
  setTimeout(() => ending.abort(new DOMException('too late', 'TimeoutError')), ms)
  return ending.signal
}

/** What the users may be like, as described in the README. */
export const KINDS = ['popular', 'ordinary', 'newcomer', 'oddNames'] as const
export type Kind = (typeof KINDS)[number]

/** Older versions of the app have accepted these: twice the same name, a blank, and an emoji after a mark that turns the text around. */
const ODD_NAMES: Record<string, string> = { Sara: 'علی کریمی', Reza: 'علي كريمي', Mina: '\u3164', Guest: '\u202e🦋' }

const FANS = 1000
const STRANGERS = 120

export type Town = Awaited<ReturnType<typeof startTown>>

/** A server with three users who know each other. `owners`: whose phones there are. Mina has none. */
export async function startTown(owners: readonly ('Sara' | 'Reza')[], kind: Kind = 'ordinary') {
  const phones: Phone[] = []
  const { advanceTime, waitFor, sleep, stop } = startClock(BEGINNING)
  const signals = vi.spyOn(AbortSignal, 'timeout').mockImplementation(timeoutSignal)
  const server = await startStandIn()
  const { world } = server.standIn
  function newUser(name: string): User {
    const me = {
      birth_date: '1999-04-07',
      gender: 'w',
      coins: 5000,
      diamonds: 500,
      consents: { terms: '1.0' },
      flags: { profile_completed: true },
      settings: { theme: 'light', privacy: { ageHidden: false, lastSeen: 'everyone' } },
    }
    const user = world.addUser({ name: (kind === 'oddNames' && ODD_NAMES[name]) || name, email: `${name.toLowerCase()}@example.com`, me })
    prepareValues(world, [user])
    if (kind === 'newcomer') Object.assign(me, { birth_date: null, gender: null, coins: 0, diamonds: 0, photos: [] })
    return user
  }
  const [sara, reza, mina] = [newUser('Sara'), newUser('Reza'), newUser('Mina')]
  let texts = 0
  /** A text that nobody has written before. See `markOf`. */
  const newText = (kind: 'message' | 'post' | 'comment' | 'draft') => `${kind}${++texts}`
  const publishAs = (author: User, caption: string) => {
    const vote = { question: 'Tea?', options: ['Yes', 'No'], votes: new Map(), closes_at: null }
    return publishPost(world, author, { media: [{ id: world.nextId(), kind: 'photo', src: '/x.webp' }], caption, vote })
  }
  const exchangeMessages = (one: User, other: User, times = 2) => {
    const chat = chatBetween(world, one, other)
    for (let k = 0; k < times; k++) for (const user of [one, other]) sendMessage(server.standIn, chat, user, { text: newText('message') })
    return chat
  }
  for (const author of [sara, sara, reza, mina]) {
    const post = publishAs(author, newText('post'))
    for (const user of [sara, reza]) commentOn(server.standIn, post, user, newText('comment'))
  }
  const chats = [exchangeMessages(sara, mina).id, exchangeMessages(reza, mina).id]
  // Phones load only the newest 40 messages.
  const long = exchangeMessages(sara, reza, 20)
  for (const user of [sara, reza]) markRead(server.standIn, long, user)
  exchangeMessages(sara, reza)

  /** Strangers follow Sara and write to her. While time passes, her post gets four likes a second, and every five seconds another one writes. */
  function gatherCrowd(): ReturnType<typeof setInterval> {
    const post = publishAs(sara, newText('post'))
    const addFan = () => {
      const fan = world.addUser({ name: 'Fan' })
      follow(world, fan, sara)
      return fan
    }
    const writeAs = (fan: User) => sendMessage(server.standIn, openChat(world, 'direct', [fan, sara]), fan, { text: newText('message') })
    const fans = Array.from({ length: FANS }, addFan)
    for (const fan of fans.slice(0, STRANGERS)) writeAs(fan)
    let seconds = 0
    return setInterval(() => {
      for (const fan of fans.slice(4 * seconds, 4 * ++seconds)) likePost(server.standIn, post, fan)
      if (seconds % 5 === 0) writeAs(addFan())
    }, SECOND)
  }
  const crowd = kind === 'popular' ? gatherCrowd() : undefined

  for (const owner of owners) phones.push(await waitFor(openPhone(server, owner === 'Sara' ? sara : reza)))
  await waitFor(Promise.all(phones.map(openScreens)))

  const browser = startPhone()
  /** Makes a user's request from outside the app. */
  async function callAs(user: User, call: string, json?: object): Promise<unknown> {
    const [method, path] = call.split(' ')
    const headers = { Authorization: `Bearer ${world.issueTokens(user).token}`, 'Content-Type': 'application/json' }
    const reply = await browser.runOnPhone(() =>
      fetch(`${server.origin}/v1${path}`, { method, headers, body: json && JSON.stringify(json) }),
    )
    const text = await reply.text()
    return text ? JSON.parse(text) : null
  }
  const taps = new Map<number, number>()
  const wishes = startWishes()
  const blocks = watchBlocks(world, [sara, reza], wishes)
  /** Work that still waits for a response. */
  let pending: Promise<unknown>[] = []
  /** From this time on, all earlier requests have arrived or never will. */
  let clearAt = 0

  /** The phone gets another user. Changes that can't be sent before are lost. */
  async function prepareHandOver(phone: Phone): Promise<void> {
    phone.setOnLine(true)
    const left = await waitFor(sendUnsent(phone))
    wishes.ignoreNames(left.length ? /./ : /^drafts/)
  }

  return {
    server,
    phones,
    /** Mina's conversations. */
    chats,
    get posts() {
      return [...postsOf(world).keys()]
    },
    newText,
    wishes,
    blocks,
    /** Places in which phones may differ from the server. */
    ignored: [] as RegExp[],
    /** Who does the same at the same moment: both phones of a person, or everybody. */
    together: null as null | 'person' | 'everybody',
    /** People do everything twice within a second. For most deeds, the second time takes back the first. */
    isUndecided: false,
    endCrowd: () => clearInterval(crowd),
    advanceTime,
    waitFor,
    sleep,
    callAs,
    askAsMina: async (call: string, json?: object) => void (await callAs(mina, call, json)),
    publish: (caption: string) => void browser.runOnPhone(() => publishAs(mina, caption)),
    /** Counts the taps that pay for something each time. */
    noteTap: ({ user: { id } }: Phone) => void taps.set(id, (taps.get(id) ?? 0) + 1),
    tapsOf: ({ id }: User) => taps.get(id) ?? 0,
    /** `isHasty`: the user acts before the account is loaded. */
    restart: async (who: number, isHasty = false) => {
      // Changes that neither fit into storage nor can be sent are lost.
      if (phones[who]!.isFull() && (await waitFor(sendUnsent(phones[who]!))).length) wishes.ignoreNames(/./)
      // For a minute, an interrupted request that arrives late looks like the same choice on another phone.
      if (phones[who]!.disk.get('kv.writes')?.includes('"sentAt"')) clearAt = Date.now() + MINUTE
      phones[who] = await waitFor(phones[who]!.restart(isHasty))
    },
    /** A new phone, whose user has no account yet. */
    beginAsGuest: async (who: number) => {
      await prepareHandOver(phones[who]!)
      phones[who]!.kill()
      // The photos come with the account.
      wishes.ignoreNames(/^values\.photos/)
      phones[who] = await waitFor(openPhone(server, newUser('Guest'), new Map(), true))
    },
    /** Sara and Reza take turns with a phone. */
    handOver: async (who: number) => {
      const phone = phones[who]!
      await prepareHandOver(phone)
      phones[who] = await waitFor(phone.changeUser(phone.user === sara ? reza : sara))
    },
    /** Doesn't wait for work that needs an answer. */
    runInBackground: <T>(work: T | Promise<T>, then: (result: T) => void) => {
      if (work instanceof Promise) pending.push(work.then(then))
      else then(work)
    },
    /** Waits until everything has arrived, but at most a minute, because the work of a phone that was restarted never ends. */
    waitUntilSettled: async () => {
      await waitFor(Promise.race([Promise.all(pending), pause(MINUTE)]))
      pending = []
      const left = await waitFor(Promise.all(phones.map(sendUnsent)))
      if (!left.flat().length && Date.now() >= clearAt) wishes.markSettled()
    },
    stop: async () => {
      for (const phone of [...phones, browser]) phone.kill()
      stop()
      signals.mockRestore()
      await server.stop()
    },
  }
}
