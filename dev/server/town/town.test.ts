import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/request/apiClient'
import type { ApiConversation, ApiMessage } from '#/messages/wire'
import type { ApiPost } from '#/posts/post'
import { playAction, setAway } from '../matches/matches'
import { openRoom, takeSeat } from '../matches/rooms'
import { acceptInvite, createInvite } from '../routes/invites'
import { commentsOf, postsOf } from '../routes/posts'
import { startStandIn } from '../standIn'
import type { User } from '../world'
import { likesOf, visitsTo } from './bonds'
import { cityId } from './card'

let town: Awaited<ReturnType<typeof startStandIn>>
/**
 * The server's own record of the signed-in user, not a copy from a response. Tests write to it to
 * set a city or a time of activity.
 */
let visitor: User
beforeAll(async () => {
  town = await startStandIn({ town: true })
  visitor = await town.signIn({ name: 'Sara' })
})
afterAll(() => town.stop())

/**
 * The envelope of a list. `total` and `unread` are optional because they depend on the list that
 * is asked for.
 */
interface Page<T> {
  data: T[]
  meta: { cursor: string | null; total?: number; unread?: number }
}
/**
 * The cast isn't checked at run time: `T` is what the caller claims about the items, and a wrong
 * one shows only in a failing expectation.
 */
const get = <T>(path: string) => apiRequest(path) as Promise<Page<T>>

test('a new user finds friends, visitors, posts with pictures, conversations and notifications', async () => {
  const [friends, viewers, feed, inbox, notifications] = await Promise.all([
    get('/me/friends'),
    get('/me/viewers'),
    get<ApiPost>('/explore?limit=24'),
    get<ApiConversation>('/conversations?limit=50'),
    get('/me/notifications?limit=40'),
  ])
  // `total` counts the whole list, while `data` holds just one page of it.
  expect(friends.meta.total).toBeGreaterThan(10)
  expect(viewers.data.length).toBeGreaterThan(0)
  expect(feed.data.every(({ media, author }) => media?.[0]?.src && author.name)).toBe(true)
  expect(inbox.data.filter(({ unread }) => unread > 0).length).toBeGreaterThan(1)
  expect(notifications.meta.unread).toBeGreaterThan(0)
  // Nobody has joined by their invitation yet.
  expect(await apiRequest('/me/referral')).toMatchObject({ qualified: 0, invited: [] })
})

test('cards begin with users of the same city', async () => {
  const mashhad = cityId('mashhad')
  Object.assign(visitor.me, { place: { mode: 'manual', city_id: mashhad } })
  const { data } = await get<{ city: { id: number } | null }>('/around?limit=100&scope=everywhere')
  const areNeighbours = data.map(({ city }) => city?.id === mashhad)
  // The last neighbour's index marks the end of the block that must be unbroken. [true, true,
  // true, false] gives 2, and nothing before index 2 is false, so it passes. [true, false, true]
  // also gives 2, but has a stranger at index 1 and fails. Requiring more than 1 means that at
  // least three neighbours lead the list, so that the order is really tested.
  const last = areNeighbours.lastIndexOf(true)
  expect(last).toBeGreaterThan(1)
  expect(areNeighbours.slice(0, last)).not.toContain(false)
})

test('a resident answers after a while, and once for two messages in a row', async () => {
  const { world, life } = town.standIn
  // The friend must write Persian, because the end of the test looks for the Persian name of the
  // city. Residents with `onlyLikes` are passed over, as the test needs one who writes.
  const friend = world.findUser(({ ways }) => !!ways?.quick && ways.lang === 'fa' && !ways.onlyLikes)!
  const { data: chat } = (await apiRequest(`/conversations/with/${friend.id}`, { method: 'POST', fireAndForget: true })) as {
    data: ApiConversation
  }
  const messages = async () => (await get<ApiMessage>(`/conversations/${chat.id}/messages`)).data
  // The conversation may already have messages, so the later lengths are measured from here.
  const before = (await messages()).length
  // The requests are awaited one by one, which keeps the question as the later message. The text
  // doubles as `client_id`, which gives each message its own.
  for (const text of ['سلام', 'کجایی؟'])
    await apiRequest(`/conversations/${chat.id}/messages`, {
      method: 'POST',
      fireAndForget: true,
      json: { kind: 'text', text, client_id: text },
    })
  // No town time has passed yet, so only the two sent messages may have been added.
  expect((await messages()).length).toBe(before + 2)
  life.advanceTime(60)
  // The newest message comes first. With 3 messages before, there are 5 after sending and 6 after
  // the answer, so `rest` must have 5. A second answer would make it 6 and fail.
  const [answer, ...rest] = await messages()
  expect(rest.length).toBe(before + 2)
  expect(answer).toMatchObject({ sender_id: friend.id, kind: 'text' })
  const city = (await apiRequest(`/users/${friend.username}`)) as { data: { city: { name: { fa: string } } } }
  // "کجایی؟" matches the first topic in talk.ts, and each Persian line there contains `{city}`, so
  // this holds whichever line is picked. A reply to the greeting alone would name no city.
  expect(answer!.text).toContain(city.data.city.name.fa)
})

test('a day passes without an error and brings new events', async () => {
  // Catches errors that are logged instead of thrown, which would otherwise leave the test green.
  const log = vi.spyOn(console, 'error')
  const { meta } = await get('/me/notifications')
  visitor.seenAt = Date.now()
  town.standIn.life.advanceTime(24 * 60 * 60)
  expect(log).not.toHaveBeenCalled()
  expect((await get('/me/notifications')).meta.unread).toBeGreaterThan(meta.unread!)
})

/** The types of a user's notifications about games. */
const gameNotices = ({ id }: User) =>
  (town.standIn.world.dataOf('notifications', () => new Map<number, { type?: string }[]>()).get(id) ?? []).flatMap(({ type }) =>
    type?.startsWith('game.') ? [type] : [],
  )

test('when the match of a public table begins, players who don’t open it are notified, unless they have left it', () => {
  const { standIn } = town
  const [away, looking, gone, last] = [1, 2, 3, 4].map(() => standIn.world.addUser()) as [User, User, User, User]
  // Replaces the server's own method, so that `looking` alone counts as connected. It is restored
  // below, because later tests use the same server.
  const listening = vi.spyOn(standIn.realtime, 'isListening').mockImplementation(({ id }) => id === looking.id)
  const table = openRoom(standIn, away, 'monch')
  for (const player of [looking, gone, last]) takeSeat(standIn, table, player)
  // `gone` gives up the match and `last` is marked as away and out: two different ways to have
  // left before it begins. Both must come before the clock moves.
  playAction(standIn, gone, table.match, 'leave', {})
  setAway(standIn, last, table.match, { away: true, out: true })
  standIn.life.advanceTime(11)
  listening.mockRestore()
  // `away` is the one player who neither listens nor has left. Comparing whole lists also proves
  // that this player got one notice and not two.
  expect([away, looking, gone, last].map(gameNotices)).toEqual([['game.ready'], [], [], []])
})

test('when a friend’s acceptance begins the match of a public table, each player who waited there is notified once', () => {
  const { standIn } = town
  const [host, player, friend] = [1, 2, 3].map(() => standIn.world.addUser()) as [User, User, User]
  // The host opens the table and the player sits down, so both are waiting when the friend arrives
  // through the player's invitation.
  takeSeat(standIn, openRoom(standIn, host, 'monch'), player)
  acceptInvite(standIn, createInvite(standIn, player, friend, 'monch'))
  standIn.life.advanceTime(11)
  // The player who invited learns of the start from `game.accepted`, so a `game.ready` on top
  // would be a second notice of the same event. The host, who invited nobody, gets `game.ready`.
  expect([host, player].map(gameNotices)).toEqual([['game.ready'], ['game.accepted']])
})

/** Inconsistent counts in the whole town, by subject. */
async function oddFigures(): Promise<string[]> {
  const { world } = town.standIn
  // Problems are collected instead of thrown, so one failing run lists them all.
  const odd: string[] = []
  // Whoever reacted to something must also count among those who saw it. `seen` needs no more than
  // `has`, so a set and a map both fit.
  const expectAll = (name: string, ids: Iterable<number>, seen: { has: (id: number) => boolean }) => {
    for (const id of ids) if (!seen.has(id)) odd.push(`${name}: ${id} has seen nothing`)
  }
  const comments = [...commentsOf(world).values()]
  for (const post of postsOf(world).values()) {
    // There is no filter on `removed`: a writer has seen the post whether or not the comment still
    // stands.
    const said = comments.filter((comment) => comment.post === post.id)
    // A mark begins with the id of the person who shared, and `parseInt` stops at the first
    // character that isn't a digit: "17:42" would give 17. Marks are counted and not people, so
    // somebody with two marks adds two shares.
    const sharers = [...(post.sharings ?? [])].map((mark) => Number.parseInt(mark, 10))
    expectAll(
      `post ${post.id}`,
      [...post.likes, ...(post.vote?.votes.keys() ?? []), ...said.map(({ author }) => author), ...sharers],
      post.viewers,
    )
    const { counts } = ((await apiRequest(`/posts/${post.id}`)) as { data: ApiPost }).data
    // One item a page is enough, as the figure compared is `meta.total`.
    const lists = ['viewers', 'likers', 'comments'].map((list) => get(`/posts/${post.id}/${list}?limit=1`).then(({ meta }) => meta.total))
    const [views, likes, comments_] = await Promise.all(lists)
    const told = { views, likes, comments: comments_, shares: sharers.length }
    // Compares text, so the order of keys matters: `told` must list views, likes, comments and
    // shares in the order in which the server sends `counts`. A figure that is undefined drops out
    // of the text and shows up as a difference.
    if (JSON.stringify(told) !== JSON.stringify(counts)) odd.push(`post ${post.id}: ${JSON.stringify([counts, told])}`)
  }
  for (const person of world.users.values()) {
    // Goes through all users for each user, so the work grows with the square of the town's size.
    const lovers = [...world.users.values()].filter((user) => likesOf(world, user).has(person.id))
    expectAll(
      person.username,
      lovers.map(({ id }) => id),
      visitsTo(world, person),
    )
    const { badges } = ((await apiRequest(`/users/${person.id}`)) as { data: { badges: string[] } }).data
    // Applies to residents only, who have `ways`. With 39 likes a missing badge is accepted; with
    // 40 it is reported.
    if (person.ways && lovers.length >= 40 && !badges.length) odd.push(`${person.username} has no badge`)
  }
  return odd
}

test('likes, views, votes, comments, shares and badges are consistent in the whole town, even after a day', async () => {
  const { world } = town.standIn
  // The post needs to accept comments, and to have one already, so that the counts are checked on
  // top of existing data.
  const post = [...postsOf(world).values()].find(
    ({ id, allow_comments }) => allow_comments && [...commentsOf(world).values()].some((comment) => comment.post === id),
  )!
  const read = async () => ((await apiRequest(`/posts/${post.id}`)) as { data: ApiPost }).data.counts!
  const before = await read()
  const { data: comment } = (await apiRequest('/comments', {
    method: 'POST',
    json: { post_id: post.id, body: 'Oops' },
    fireAndForget: true,
  })) as {
    data: { id: number }
  }
  expect((await read()).comments).toBe(before.comments! + 1)
  await apiRequest(`/comments/${comment.id}`, { method: 'DELETE', fireAndForget: true })
  const friend = world.findUser(({ ways }) => !!ways)!
  const { data: chat } = (await apiRequest(`/conversations/with/${friend.id}`, { method: 'POST', fireAndForget: true })) as {
    data: ApiConversation
  }
  // The same post goes twice into the same conversation, under different `client_id`s. Sharing
  // counts once for that: 5 shares before must become 6, not 7.
  for (const client_id of ['once', 'again'])
    await apiRequest(`/conversations/${chat.id}/messages`, {
      method: 'POST',
      fireAndForget: true,
      json: { kind: 'post', payload: { post_id: post.id }, client_id },
    })
  // `comments` is back at its first value, since the comment added above was deleted again.
  expect(await read()).toMatchObject({ comments: before.comments, shares: before.shares! + 1 })
  // Comes last, so the figures include the changes made here and those of the day that an earlier
  // test let pass.
  expect(await oddFigures()).toEqual([])
})

test('a resident whom a user signs in as no longer acts by themselves', async () => {
  const { standIn, signIn } = town
  const { world, life } = standIn
  const neighbour = world.findUser(({ ways }) => !!ways?.quick && !ways.onlyLikes)!
  const { data: chat } = (await apiRequest(`/conversations/with/${neighbour.id}`, { method: 'POST', fireAndForget: true })) as {
    data: ApiConversation
  }
  // This message and the gift below are sent before the sign-in, so that the neighbour has
  // something to react to at the moment when a user takes over the account.
  await apiRequest(`/conversations/${chat.id}/messages`, {
    method: 'POST',
    fireAndForget: true,
    json: { kind: 'text', text: 'Hi', client_id: 'planned' },
  })
  await apiRequest(`/users/${neighbour.id}/gift`, { method: 'POST', fireAndForget: true, json: { gift: 'tea' } })

  await signIn({ id: neighbour.id })
  expect((await get<{ kind: string }>('/me/wallet/history?currency=coins')).data.map(({ kind }) => kind)).toEqual(['welcome'])
  const found = async () => (await get('/me/notifications')).meta.unread!
  const before = await found()
  expect(before).toBeGreaterThan(0)
  expect((await get<ApiConversation>('/conversations?limit=50')).data.filter(({ unread }) => unread > 0).length).toBeGreaterThan(1)
  // Counts what the neighbour has done: comments written, posts liked and people liked. The
  // numbers are compared as a list, so a change in one isn't balanced by another.
  const done = () => [
    [...commentsOf(world).values()].filter(({ author }) => author === neighbour.id).length,
    [...postsOf(world).values()].filter(({ likes }) => likes.has(neighbour.id)).length,
    likesOf(world, neighbour).size,
  ]
  const own = done()
  const log = vi.spyOn(console, 'error')
  life.advanceTime(30 * 60)
  expect(log).not.toHaveBeenCalled()
  expect(done()).toEqual(own)
  // The rest of the town goes on: others still cause notifications while the neighbour stands
  // still.
  expect(await found()).toBeGreaterThan(before)
  const { data } = await get<ApiMessage>(`/conversations/${chat.id}/messages`)
  // The newest message is still the visitor's own, so the neighbour sent no answer even after half
  // an hour.
  expect(data[0]?.text).toBe('Hi')
  // The server is shared, so the usual visitor is signed in again.
  await signIn({ id: visitor.id })
})
