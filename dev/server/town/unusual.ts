/*
 * Fills the town with accounts whose names, photos, possessions or crowds are at the limits of
 * what the app must show. `addUnusualPeople` writes the small part straight into the world, with
 * ids of its own. `greetUnusualPerson` adds messages, gifts and the crowd once somebody signs in
 * as one of these people. The crowd then keeps itself going: `gatherCrowd` schedules two events,
 * and their handlers in `unusual` each schedule the next one. Clock times here are in
 * milliseconds, but the delays given to `scheduleEvent` are in seconds.
 */
import { PORTRAITS } from '#/core/rules/pictures'
import { STYLE_ITEMS } from '#/core/rules/styleCatalogue'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { INTERESTS } from '#/people/interests'
import { BADGES } from '#/rewards/badges/badges'
import { GIFTS } from '#/rewards/gifts/gifts'
import { TOP_XP } from '#/rewards/level/progressStore'
import { medalsOf, setCount } from '../routes/badges'
import { chatBetween, openChat, sendMessage } from '../routes/chats'
import { keepBytes } from '../routes/files'
import { giveGift } from '../routes/gifts'
import { GOODS, ownedOf } from '../routes/market'
import { type Comment, commentsOf, likePost, type Post, postsOf, publishPost } from '../routes/posts'
import { paidStepsIn } from '../routes/profile'
import { creditOf } from '../routes/promotion'
import { wardrobeOf } from '../routes/style'
import type { User, World } from '../world'
import { befriend, follow, followersOf, friendsOf, visit } from './bonds'
import { cityId } from './card'
import { type Habits, type Moment, scheduleEvent } from './life'
import { RESIDENTS } from './residents'
import { SNAPSHOTS, type Snapshot } from './snapshots'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR

/** Username, name, photos and bio. The server has older names that the app no longer accepts. */
const PEOPLE: readonly (readonly [username: string, name: string, photos: Snapshot[], bio: string])[] = [
  ['standing', 'Standing', ['standing'], 'My friend stepped back until my shoes were in.'],
  ['selfie', 'Selfie', ['selfie', 'standing'], 'The sea is the point. I’m at the edge.'],
  ['group', 'Group', ['group'], 'Guess which one I am.'],
  ['screenshot', 'Screenshot', ['screenshot'], 'Wrong picture. It stays.'],
  ['white', 'White', ['white'], 'White coat, white snow, white sky.'],
  ['dark', 'Dark', ['dark'], 'The flash was off.'],
  ['wide_name', 'W'.repeat(30), ['standing', 'group', 'dark'], 'W'.repeat(160)],
  ['one_letter', 'م', ['selfie'], 'م'],
  ['emoji_name', '🦋', ['group'], '🦋🦋🦋'],
  ['latin_name', 'Jean-Luc (JL)', ['standing'], 'اسمم لاتین است و فارسی می‌نویسم.'],
  ['persian_name', 'نیلوفر (نیلو)', ['selfie'], 'Persian name, English bio.'],
  ['persian_yeh', 'علی کریمی', ['standing'], 'با «ی» و «ک» فارسی.'],
  ['arabic_yeh', 'علي كريمي', ['white'], 'با «ي» و «ك» عربی.'],
  ['invisible_name', '\u3164', ['dark'], 'My name has only a blank.'],
  ['direction_mark', '\u202eSara', ['selfie'], 'My name turns the text around it.'],
  ['popular', 'Popular', ['standing', 'selfie', 'group'], 'Sorry, I can’t answer everybody.'],
  ['everything', 'Everything', ['selfie', 'standing', 'group'], 'No, there’s nothing that I need.'],
]

/** The town's own ids begin at 1001. With lower ones, these people change neither those nor anything that follows from them. */
const FIRST_ID = 700

/**
 * Adds people with data that the other residents don't have. They are real accounts, so the town doesn't act for them. They live next to each
 * other at the edge of Tehran and are friends, so each of them meets the others everywhere.
 */
export function addUnusualPeople(world: World): void {
  // One counter serves people, photos, files, posts and comments, and is raised before each use,
  // so the first id is 701. With the present list the newcomer, who is last, gets 844. Longer
  // lists must keep the end below 1001, where the town's own ids begin.
  let id = FIRST_ID
  const keepPhoto = (name: Snapshot) => keepBytes(world, Buffer.from(SNAPSHOTS[name]), 'image/svg+xml', ++id)
  // Cards show only real accounts that were active a short time ago.
  const account = { seenAt: Date.now() - HOUR }
  const everyone = PEOPLE.map(([username, name, pictures, bio], k) => {
    // Each photo takes two ids: one for itself and the next for its stored file. The first photo
    // is the avatar.
    const photos = pictures.map((picture, n) => ({ id: ++id, url: keepPhoto(picture), is_avatar: n === 0 }))
    const me = {
      gender: k % 2 ? 'm' : 'w',
      birth_date: `${1985 + k}-05-14`,
      bio,
      interests: ['photo', 'cafe', 'games'],
      place: { mode: 'manual', city_id: cityId('tehran'), lng: 51.53 + (k % 5) / 500, lat: 35.61 + k / 1000 },
      avatar: photos[0]!.url,
      photos,
      flags: { profile_completed: true },
      consents: { terms: '1.0', privacy: '1.0' },
      joined_at: Date.now() - 40 * DAY,
    }
    return world.addUser({ ...account, id: ++id, username, name, email: `${username}@town.example`, me })
  })
  // Visits pairs in both orders, 17 × 16 = 272 of them, because a visit has a direction: A seeing
  // B doesn't mean that B saw A.
  for (const person of everyone)
    for (const other of everyone) {
      if (person === other) continue
      befriend(world, person, other)
      visit(world, person, other, Date.now() - 2 * DAY)
    }

  // The first six people write a post each and the other eleven comment on it, so moving a name in
  // `PEOPLE` across that border changes its role. The posts are 14, 19, 24, 29, 34 and 39 hours
  // old.
  for (const [k, author] of everyone.slice(0, 6).entries()) {
    const at = Date.now() - (14 + 5 * k) * HOUR
    const post = publishPost(world, author, { id: ++id, ...ownPhoto(author, ++id), at })
    // The comments are a minute apart, from the moment of the post to ten minutes later, which
    // gives them a definite order.
    for (const [n, writer] of everyone.slice(6).entries()) addComment(world, post, writer, bioOf(writer), at + n * 60_000, ++id)
    for (const person of everyone) addLike(post, person)
  }

  // Added after the loops above and kept out of `everyone`, so the newcomer has no friends,
  // visits, likes or comments from them.
  const newcomer = world.addUser({
    ...account,
    id: ++id,
    username: 'newcomer',
    name: 'Newcomer',
    email: 'newcomer@town.example',
    isUnknown: true,
  })
  // Replaces the whole profile instead of merging into it, so nothing that `addUser` may have
  // filled in remains.
  newcomer.me = { coins: 0, diamonds: 0 }
  creditOf(world).set(newcomer.id, 0)
  // Otherwise, the name would bring the first coins.
  paidStepsIn(world).set(newcomer.id, ['name'])

  // Relies on "everything" being the last entry of `PEOPLE`.
  giveEverything(world, everyone.at(-1)!)
}

const bioOf = ({ me }: User) => String(me.bio)

/** A post's content: the author's photo. */
const ownPhoto = (author: User, id: number) => ({ caption: bioOf(author), media: [{ id, kind: 'photo', src: String(author.me.avatar) }] })

// Without notifications, of which there would be thousands.

function addLike(post: Post, { id }: User): void {
  // A like without a view would break the rule that whoever reacts to a post has seen it, so both
  // sets change together.
  post.likes.add(id)
  post.viewers.add(id)
}

function addComment(
  world: World,
  post: Post,
  author: User,
  body: string,
  at: number,
  id = world.nextId(),
  parent: number | null = null,
): Comment {
  const comment = { id, post: post.id, parent, author: author.id, body, at, likes: new Set<number>(), removed: false }
  commentsOf(world).set(id, comment)
  // As with likes, the writer must count as a viewer.
  post.viewers.add(author.id)
  return comment
}

/** All reactions that players can buy. The module that lists them would also load the app's stores. */
const REACTIONS = [
  ...(['dizzy', 'tired', 'love', 'cry', 'wink', 'sleep', 'happy', 'rage', 'hand'] as const),
  ...(['dog', 'cat', 'monkey', 'laugh', 'kiss', 'eyes', 'hearts', 'cool'] as const),
] satisfies ReactionId[]

/** The last day that four digits can write. */
const NEVER = Date.UTC(9999, 11, 31)

/**
 * Expects an account whose `me.flags` already exists. The flags are merged in place, which keeps
 * `profile_completed`.
 */
function giveEverything(world: World, user: User): void {
  Object.assign(user.me, { coins: 1_234_567_890, diamonds: 12_345_678, xp: TOP_XP, gold_until: NEVER, starred: true })
  Object.assign(user.me, { interests: INTERESTS.map(({ id }) => id), telegram: { username: user.username, linked_at: Date.now() } })
  Object.assign(user.me.flags as object, { photo_verified: true, official: true, staff: true, good: true })
  // `push` changes the list that `ownedOf` returns, so the goods are added to what the user
  // already has. Reactions are joined on as one more kind.
  for (const [kind, refs] of [...GOODS, ['reaction', REACTIONS] as const]) ownedOf(world, user, kind).push(...refs)
  const { grants, worn } = wardrobeOf(world, user)
  for (const { id, slot } of STYLE_ITEMS) {
    grants[id] = NEVER
    // A slot holds one item, so later items replace earlier ones: all are granted, and the last
    // one of each slot is worn.
    worn[slot] = id
  }
  // Several badges can share a metric, so a count may rise but not fall. Targets of 50 and then 10
  // leave 50, where a plain assignment would leave 10 and lose the first badge.
  for (const { metric, target } of BADGES) setCount(world, user, metric, Math.max(target, medalsOf(world, user).counts[metric] ?? 0))
  // Runs after the counts are set, so that whatever they left in `unseen` is emptied.
  Object.assign(medalsOf(world, user), { unseen: [], featured: BADGES.slice(-3).map(({ id }) => id) })
}

const FANS = 3000
const COMMENTS = 8000
/**
 * At fifty a day, 900 strangers reach back 18 days.
 */
const STRANGERS = 900
const STRANGERS_A_DAY = 50

const FIRST_WORDS = ['سلام!', 'Hi!', 'سلام، خوبی؟', 'I love your posts', 'عالی بود', 'Are you real?']

/** Fifty strangers have written each day, and nobody got an answer. */
function gatherCrowd(moment: Moment, star: User): void {
  const { world, pick } = moment
  // Names repeat, as they are drawn from the residents, but the index at the end keeps usernames
  // distinct. Each third fan, from the first on, has no picture.
  const fans = Array.from({ length: FANS }, (_, k) => {
    const { name, username } = pick(RESIDENTS)!
    const avatar = k % 3 ? PORTRAITS[k % PORTRAITS.length]!.src : null
    return world.addUser({ username: `${username}_${k}`, name, me: { avatar } })
  })
  for (const fan of fans) follow(world, fan, star)
  // Goes from the oldest message to the newest: the first is 18 days old and the last is a
  // fiftieth of a day, about 29 minutes.
  for (const [k, fan] of fans.slice(0, STRANGERS).entries())
    sendMessage(moment, openChat(world, 'direct', [fan, star]), fan, {
      text: pick(FIRST_WORDS),
      at: Date.now() - ((STRANGERS - k) * DAY) / STRANGERS_A_DAY,
    })
  const post = publishPost(world, star, { ...ownPhoto(star, world.nextId()), at: Date.now() - DAY })
  // The first 600 fans like the post at once. The other 2,400 are left for `crowd.likes`, which
  // needs 600 seconds for them at four a second.
  for (const fan of fans.slice(0, FANS / 5)) addLike(post, fan)
  let asked: Comment | null = null
  for (let k = 0; k < COMMENTS; k++) {
    // Spreads the comments over 23 of the 24 hours since the post, about ten seconds apart, so
    // none lies in the future.
    const at = post.at + (k * (DAY - HOUR)) / COMMENTS
    // Each tenth comment answers the one before it: number 9 answers number 8. Replies don't
    // become `asked`, so no reply hangs under another reply, and `asked` is set long before its
    // first use. Of 8,000 comments, 800 are replies.
    const said = addComment(world, post, fans[k % FANS]!, pick(FIRST_WORDS)!, at, world.nextId(), k % 10 === 9 ? asked!.id : null)
    if (k % 10 < 9) asked = said
  }
  scheduleEvent(world, 'crowd.likes', 1, { post: post.id })
  // 86,400 seconds divided by 50 gives a message each 1,728 seconds, which continues the pace of
  // the past messages.
  scheduleEvent(world, 'crowd.writes', DAY / 1000 / STRANGERS_A_DAY, { star: star.id })
}

/** Creates what would slow down each start of the town, when somebody signs in as one of these people. */
export function greetUnusualPerson(moment: Moment, visitor: User): void {
  const { world } = moment
  // The newcomer isn't in `PEOPLE`, so this also keeps that account empty.
  if (!PEOPLE.some(([username]) => username === visitor.username)) return
  for (const [k, friend] of friendsOf(world, visitor).entries()) {
    if (!PEOPLE.some(([username]) => username === friend.username)) continue
    const chat = chatBetween(world, friend, visitor)
    // A conversation that already has messages is left alone, so a second call sends no second
    // greeting. The greetings are an hour or more apart, which gives the list a clear order.
    if (!chat.messages.length) sendMessage(moment, chat, friend, { text: bioOf(friend), at: Date.now() - (k + 1) * HOUR })
  }
  if (visitor.username === 'popular') gatherCrowd(moment, visitor)
  // The gifts come from the first nine friends in turn, so gifts 0 and 9 have the same giver. Each
  // is a day older than the one before. This needs nine friends at least, and `addUnusualPeople`
  // gives sixteen.
  if (visitor.username === 'everything')
    for (const [k, { id }] of GIFTS.entries())
      giveGift(moment, friendsOf(world, visitor)[k % 9]!, visitor, id, null, Date.now() - k * DAY, true)
}

const LIKES_A_SECOND = 4

export const unusual: Habits = {
  name: 'unusual',
  on: {
    /** Ends when all followers like the post, after ten minutes. */
    'crowd.likes'(moment, { post: id }: { post: number }) {
      // The event carries ids and not objects, so post and author are looked up anew each time. If
      // either is gone, the handler returns without scheduling, and the chain ends.
      const { world } = moment
      const post = postsOf(world).get(id)
      const star = world.users.get(post?.author ?? 0)
      if (!post || !star) return
      const next = followersOf(world, star)
        .filter((fan) => !post.likes.has(fan.id))
        .slice(0, LIKES_A_SECOND)
      // Calls `likePost` and not `addLike`, which is meant for bulk data and skips the
      // notifications.
      for (const fan of next) likePost(moment, post, fan)
      if (next.length) scheduleEvent(world, 'crowd.likes', 1, { post: id })
    },
    'crowd.writes'(moment, { star: id }: { star: number }) {
      const { world, pick } = moment
      const star = world.users.get(id)
      const stranger = star && pick(followersOf(world, star))
      // Covers a star who no longer exists as well as a pick that yields nobody. The messages stop
      // for good then, since the next one is scheduled below.
      if (!stranger) return
      sendMessage(moment, chatBetween(world, stranger, star), stranger, { text: pick(FIRST_WORDS) })
      scheduleEvent(world, 'crowd.writes', DAY / 1000 / STRANGERS_A_DAY, { star: id })
    },
  },
}
