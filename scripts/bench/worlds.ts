// Worlds for the benchmarks: the stand-in's town with a user whose account has any age. Loaded by `benchApp.mjs`.
import { chatBetween, sendMessage } from '../../dev/server/routes/chats'
import { giveGift } from '../../dev/server/routes/gifts'
import { notifyUser } from '../../dev/server/routes/notifications'
import { publishPost } from '../../dev/server/routes/posts'
import { StandIn } from '../../dev/server/standIn'
import { befriend } from '../../dev/server/town/bonds'
import type { User } from '../../dev/server/world'
import { pickHousePawn } from '../../src/games/ludo/bot/pickHousePawn'
import { moveLudoPawn, rollLudo } from '../../src/games/ludo/rules/ludoRules'
import { ludoSeatToMove, newLudoGame } from '../../src/games/ludo/rules/ludoState'

/** A town and a real user. `storage` is the content of their phone's storage. */
export function openTown() {
  const standIn = new StandIn({ town: true })
  const { world } = standIn
  const me = world.addUser({ name: 'Niloufar', username: 'niloufar', email: 'niloufar@example.com' })
  const teheran = { mode: 'manual', city_id: 1 }
  Object.assign(me.me, { gender: 'female', birth_date: '2000-05-05', interests: ['music', 'books', 'travel'], place: teheran })
  const { token, refresh_token } = world.issueTokens(me)
  const storage = {
    'kv.token': token,
    'kv.refresh': refresh_token,
    'kv.session': JSON.stringify({ state: { userId: String(me.id), username: me.username }, version: 0 }),
    'kv.quickstart': '{"state":{"dismissed":true},"version":0}',
  }
  return { standIn, me, storage }
}

/** A ludo game against the computer in progress, with the user to throw, as stored on the phone. */
export function ludoUnderWay(): string {
  let game = newLudoGame([3, 0, 1, 2], 1406)
  // Each pass is one throw or one pawn move, and the bot chooses the pawn for every seat. After
  // 190 passes it goes on until no throw is pending and seat 3 is to move, so the saved game opens
  // with the user's throw.
  for (let turn = 0; turn < 190 || game.dice !== null || ludoSeatToMove(game) !== 3; turn++)
    game = game.dice === null ? rollLudo(game).state : moveLudoPawn(game, pickHousePawn(game)!).state
  return JSON.stringify({ state: { saved: { game, kills: [1, 0, 2, 1], at: Date.now() } }, version: 1 })
}

const DAY = 24 * 60 * 60_000
const PICTURE = { w: 1080, h: 1350 }

/** Years of use: `times` as much data as after the first weeks. */
export function liveOn({ standIn, me }: { standIn: StandIn; me: User }, times: number): void {
  const { world } = standIn
  const now = Date.now()
  // Taken before the friends are added, so it holds only pictures of earlier users with `ways`. At
  // least one is needed, because the loops below pick from it by remainder.
  const photos = [...world.users.values()].flatMap(({ ways, me: own }) => (ways ? ((own.photos as { url: string }[]) ?? []) : []))
  const people = Array.from({ length: 50 * times }, (_, k) => {
    const photo = photos[k % photos.length]!
    return world.addUser({ name: `Friend ${k + 1}`, username: `friend${k + 1}`, me: { photos: [photo], avatar: photo.url } })
  })
  for (const friend of people) befriend(world, me, friend)
  for (const [k, friend] of people.slice(0, 20 * times).entries()) {
    const chat = chatBetween(world, me, friend)
    // The first conversation is the long one.
    const count = k ? 3 : 200 * times
    // With `times` at 1, the first conversation runs from 200 minutes to 1 minute before this time
    // yesterday, and each later one ends 7 minutes earlier. The user writes messages 1, 4, 7 and
    // so on, the friend the rest.
    for (let n = 0; n < count; n++)
      sendMessage(standIn, chat, n % 3 ? friend : me, {
        text: `Message ${n + 1} of ${count}`,
        at: now - (count - n) * 60_000 - k * 7 * 60_000 - DAY,
      })
    // Follows the loop, because it records the newest message as the last one the user has read.
    chat.read.set(me.id, chat.messages.at(-1)!.id)
  }
  for (let k = 0; k < 30 * times; k++) {
    const { url } = photos[k % photos.length]!
    publishPost(world, me, {
      media: [{ id: world.nextId(), kind: 'photo', src: url, ...PICTURE } as never],
      caption: `Post ${k}`,
      at: now - k * DAY,
    })
  }
  // One follow an hour, going back in time. There are twice as many as friends, so each friend
  // appears twice.
  for (let k = 0; k < 100 * times; k++) {
    const { id, name, username } = people[k % people.length]!
    const params = { actor: { id, name, username, avatar: null }, count: 1 }
    notifyUser(standIn, me, 'follow.new', params, now - k * 3_600_000, true)
  }
  // One a day, each from a different friend, because 30 gifts per unit of `times` never use up the
  // 50 friends.
  for (let k = 0; k < 30 * times; k++) giveGift(standIn, people[k % people.length]!, me, 'rose', null, now - k * DAY, true)
}

/** Adds this many posts, and as many users nearby. */
export function fillTown({ standIn: { world } }: { standIn: StandIn }, count: number): void {
  // Picked before the neighbours are added, so the posts below have only the town's earlier people
  // as authors.
  const people = [...world.users.values()].filter(({ me, ways }) => ways && (me.photos as unknown[])?.length)
  const now = Date.now()
  for (let k = 0; k < count; k++) world.addUser({ name: `Neighbour ${k}`, me: { ...people[k % people.length]!.me }, seenAt: now })
  for (let k = 0; k < count; k++) {
    const author = people[k % people.length]!
    const [{ url }] = author.me.photos as [{ url: string }]
    const photo = { id: world.nextId(), kind: 'photo', src: url, ...PICTURE }
    // The posts lie a minute apart, newest first: 500 of them reach back 499 minutes.
    publishPost(world, author, { media: [photo as never], caption: `Post ${k}`, at: now - k * 60_000 })
  }
}
