/*
 * Plays the residents' side of direct conversations. A new visitor gets ready-made chats with
 * resident friends and a news channel. After that, a message from the user sets off a chain of
 * scheduled events: `chats.said` waits, `chats.read` marks the chat as read, `chats.write`
 * composes the reply and shows typing, and `chats.answer` sends it. The chain shares one set of
 * chat ids with a pending reply, filled at its start and cleared where it ends. Openers skip the
 * first steps and go straight to `chats.answer`.
 */
import { SCENES } from '#/core/rules/pictures'
import { allCities } from '#/core/text/cities'
import { type Chat, chatBetween, chatById, markRead, openChat, sendMessage, showTyping, toggleReaction } from '../routes/chats'
import { keepBytes } from '../routes/files'
import { createInvite } from '../routes/invites'
import type { User } from '../world'
import { friendsOf } from './bonds'
import { createVoiceMessage } from './createVoiceMessage'
import { DIALOGUES, NEWS } from './dialogues'
import { type Habits, type Moment, scheduleEvent } from './life'
import { answerTo, findWish } from './talk'

const MINUTE = 60_000

/**
 * Events carry the chat's id and not the chat, so each handler looks up the current state when it
 * runs.
 */
interface ChatData {
  chat: number
}

/**
 * City ids count from 1, so id 1 is entry 0 of the list. A resident without a city id counts as
 * living in the first city.
 */
const cityOf = ({ me }: User) => allCities()[((me.place as { city_id?: number } | undefined)?.city_id ?? 1) - 1]!.name

/** The resident in a conversation, and the user they talk to. */
function sidesOf({ world }: Moment, { chat: id }: ChatData) {
  const chat = chatById(world, id)
  // Members whose account no longer exists drop out here, and the result is then null.
  const members = chat?.members.flatMap((member) => world.users.get(member) ?? []) ?? []
  // Only residents have `ways`, which tells the two sides apart.
  const person = members.find(({ ways }) => ways)
  const visitor = members.find(({ ways }) => !ways)
  return chat?.kind === 'direct' && person && visitor ? { chat, person, visitor } : null
}

/** Sends a photo, or a hummed tune as a voice message. */
function sendMedia(moment: Moment, chat: Chat, sender: User, kind: string, more: { text?: string; at?: number } = {}): void {
  const scene = moment.pick(SCENES)
  if (kind === 'photo' && scene) {
    const payload = { src: scene.src, w: scene.width, h: scene.height }
    // `more` is spread last, so a given `text` replaces the scene's caption, even when it is
    // empty.
    sendMessage(moment, chat, sender, { kind, text: scene[sender.ways?.lang ?? 'fa'], payload, ...more })
  } else if (kind === 'voice') {
    const { bytes, duration, peaks } = createVoiceMessage(moment.random)
    sendMessage(moment, chat, sender, { kind, payload: { src: keepBytes(moment.world, bytes, 'audio/wav'), duration, peaks }, ...more })
  }
}

/** Conversations with a pending reply, so that two messages in a row get one reply. */
const pendingReplies = ({ world }: Moment) => world.dataOf('answering', () => new Set<number>())

export const chats: Habits = {
  name: 'chats',
  // Must run before `greetVisitor`, which finds the official account through the id stored here.
  startTown({ world }) {
    const kivora = world.addUser({
      username: 'kivora',
      name: 'کیورا',
      me: { flags: { official: true }, avatar: '/icon.svg', photos: [] },
    })
    world.dataOf('official', () => ({ id: kivora.id }))
  },
  // The visitor's friendships must exist already: the conversations are only with friends who are
  // residents, speak the visitor's language and do more than like.
  greetVisitor(moment, visitor) {
    const { world, random } = moment
    const friends = friendsOf(world, visitor)
    const lang = visitor.lang ?? 'fa'
    for (const [k, { minutesAgo, lines }] of DIALOGUES[lang].entries()) {
      // The first dialogue goes to the first suitable friend, the second to the next. With three
      // such friends, only three dialogues are used.
      const friend = friends.filter(({ ways }) => ways?.lang === lang && !ways.onlyLikes)[k]
      if (!friend) break
      const chat = chatBetween(world, friend, visitor)
      const start = Date.now() - minutesAgo * MINUTE
      for (const [n, line] of lines.entries()) {
        const mine = line.startsWith('> ')
        const at = Math.round(start + n * (40_000 + random() * 50_000))
        // The cap keeps every line at least 61 seconds in the past, so nothing in the history
        // looks as if it had just arrived.
        const sent = { text: mine ? line.slice(2) : line, at: Math.min(at, Date.now() - 61_000) }
        if (line === 'voice' || line === 'photo') sendMedia(moment, chat, friend, line, { at: sent.at, text: '' })
        else sendMessage(moment, chat, mine ? visitor : friend, sent)
      }
      // Messages after the user's last one are unread.
      const lastOwn = chat.messages.findLast(({ sender_id }) => sender_id === visitor.id)
      if (lastOwn) markRead(moment, chat, friend)
      // Without a line of the user's own, 0 leaves the whole conversation unread.
      chat.read.set(visitor.id, lastOwn?.id ?? 0)
      const liked = chat.messages.find(({ sender_id }) => sender_id === visitor.id)
      // Every other conversation, from the first on, gets a reaction to the user's first line.
      if (liked && k % 2 === 0) toggleReaction(moment, chat, liked, friend, 'love')
    }
    // A message in the first minute shows that the town is alive.
    const caller = friends.find(({ ways }) => ways?.quick && ways.lang === lang && !ways.onlyLikes)
    if (caller) scheduleEvent(world, 'chats.answer', 35, { chat: chatBetween(world, caller, visitor).id, text: moment.pick(OPENERS[lang]) })
    const official = world.users.get(world.dataOf('official', () => ({ id: 0 })).id)
    if (!official) return
    const channel = openChat(world, 'channel', [official, visitor])
    for (const [k, text] of NEWS[lang].entries()) {
      // Posts are 26 hours apart, oldest first. With three of them, they are 78, 52 and 26 hours
      // old.
      const post = sendMessage(moment, channel, official, { text, at: Date.now() - (NEWS[lang].length - k) * 26 * 60 * MINUTE })
      Object.assign(post, {
        reactions_summary: [
          { emoji: 'love', count: 120 + Math.floor(random() * 900) },
          { emoji: 'party', count: 20 + Math.floor(random() * 200) },
        ],
        my_reaction: null,
      })
    }
    // Reading stops at the last post but one, so exactly the newest is unread.
    channel.read.set(visitor.id, channel.messages.at(-2)?.id ?? 0)
  },
  on: {
    'chats.said'(moment, data: ChatData & { message: number }) {
      const { world, random } = moment
      const sides = sidesOf(moment, data)
      // A message that comes while a reply is pending starts no second chain. If it arrives before
      // `chats.write`, that step still picks it up as the latest message.
      if (!sides || pendingReplies(moment).has(data.chat)) return
      const { ways } = sides.person
      // Seconds: 1 to 4 for a quick resident, 6 to 31 for the others.
      const wait = ways?.quick ? 1 + random() * 3 : 6 + random() * 25
      pendingReplies(moment).add(data.chat)
      scheduleEvent(world, 'chats.read', wait, { chat: data.chat })
    },
    'chats.read'(moment, data: ChatData) {
      const { world, random } = moment
      const sides = sidesOf(moment, data)
      if (!sides) return
      const { chat, person, visitor } = sides
      markRead(moment, chat, person)
      if (person.ways?.onlyLikes) {
        // The chain ends here for residents who only like, so the chat is released. Otherwise
        // their later messages would be ignored.
        pendingReplies(moment).delete(data.chat)
        const last = chat.messages.findLast(({ sender_id, deleted }) => sender_id === visitor.id && !deleted)
        // A message that has a reaction is left alone, because toggling the same one again could
        // remove it.
        if (last && !last.reactions?.length) toggleReaction(moment, chat, last, person, 'love')
        return
      }
      scheduleEvent(world, 'chats.write', 0.5 + random() * 1.5, { chat: data.chat })
    },
    'chats.write'(moment, data: ChatData) {
      const sides = sidesOf(moment, data)
      if (!sides) return
      const { chat, person, visitor } = sides
      const heard = chat.messages.findLast(({ sender_id, deleted }) => sender_id === visitor.id && !deleted)
      // The user may have deleted everything in the meantime. Then there is nothing to answer, and
      // the chat is released.
      if (!heard) return void pendingReplies(moment).delete(data.chat)
      const said = chat.messages.flatMap(({ sender_id, text }) => (sender_id === person.id && text ? [text] : [])).slice(-12)
      const text = answerTo(person, heard, cityOf(person), said, moment.random)
      // Longer replies take longer to type, up to 7 seconds: 28 characters take 1.2 + 2 = 3.2
      // seconds.
      const seconds = Math.min(7, 1.2 + text.length / 14)
      // Typing is shown for 2 seconds more than the wait, so that it doesn't stop before the
      // message is there.
      showTyping(moment, chat, person, true, seconds * 1000 + 2000)
      scheduleEvent(moment.world, 'chats.answer', seconds, { chat: data.chat, text, wish: findWish(heard.text) })
    },
    'chats.answer'(moment, data: ChatData & { text: string; wish?: string | null }) {
      // Released before the check of the two sides, so that an early return can't leave the chat
      // pending.
      pendingReplies(moment).delete(data.chat)
      const sides = sidesOf(moment, data)
      if (!sides) return
      const { chat, person, visitor } = sides
      // Covers messages that came after `chats.read`.
      markRead(moment, chat, person)
      sendMessage(moment, chat, person, { text: data.text })
      if (data.wish === 'game') createInvite(moment, person, visitor, 'monch2')
      else if (data.wish) sendMedia(moment, chat, person, data.wish)
    },
  },
  every: {
    /** A resident whom the user knows starts a conversation. */
    greet: [
      9 * 60,
      (moment) => {
        const { world, visitors, pick } = moment
        const visitor = pick(visitors)
        if (!visitor) return
        const friend = pick(friendsOf(world, visitor).filter(({ ways }) => ways && !ways.onlyLikes))
        if (!friend) return
        const chat = chatBetween(world, friend, visitor)
        // A resident whose message wasn't answered doesn't write again.
        if (chat.messages.at(-1)?.sender_id === friend.id) return
        const text = pick(OPENERS[friend.ways!.lang])!
        showTyping(moment, chat, friend, true)
        // The text is ready, so this enters the chain at its last step. Without a `wish`, only the
        // text is sent.
        scheduleEvent(world, 'chats.answer', 4, { chat: chat.id, text })
      },
    ],
  },
}

/**
 * Read only inside functions, which is why it can stand below them.
 */
const OPENERS = {
  fa: [
    'یه سؤال مهم: پنیر با گردو یا پنیر با خیار؟',
    'امروز یکی رو دیدم شبیه تو. سلام کردم، نبودی.',
    'بیداری؟ یه چیز خنده‌دار دیدم یادت افتادم.',
    'این هفته کی وقت داری؟',
    'اون آهنگی که گفته بودی اسمش چی بود؟',
  ],
  en: [
    'Important question: window seat or aisle?',
    'Saw somebody who looked just like you. Said hello. It wasn’t you.',
    'Are you up? Something funny happened.',
    'Are you free at some point this week?',
    'What was that song you mentioned?',
  ],
}
