import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { withoutSignature } from '#/lib/fileAddress'
import { spinGemCost, BUILT_IN_TABLES as TABLES } from '#/rewards/wheel/wheelTables'
import { openMatch, playAction } from './matches/matches'
import { openRoom, takeSeat } from './matches/rooms'
import { openCup } from './routes/competitions'
import { actorOf, notifyUser } from './routes/notifications'
import { publishPost } from './routes/posts'
import { issueRewardCard } from './routes/rewardCards'
import { holdingsOf } from './routes/session'
import { startStandIn } from './standIn'
import { blocksOf } from './town/bonds'
import type { User } from './world'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

/** A real user, and the requests of their app under the host that it knows. */
function createPhone(name: string, me: User['me'] = {}) {
  const { world } = server.standIn
  const user = world.addUser({ name, me })
  const { token } = world.issueTokens(user)
  // The place is a method and a path with one space between them, so the path itself can't contain
  // a space. Passing another origin sends the same request to the server under a different host
  // name.
  const callServer = async (place: string, body?: object, origin = server.origin) => {
    const [method, path] = place.split(' ')
    // A form goes out without a content type, because fetch must add the multipart boundary
    // itself. Other bodies are sent as JSON.
    const reply = await fetch(`${origin}/v1${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, ...(!(body instanceof FormData) && { 'Content-Type': 'application/json' }) },
      body: body instanceof FormData ? body : body && JSON.stringify(body),
    })
    const text = await reply.text()
    // An empty reply can't be parsed, so its status is returned instead. Failed requests don't
    // throw: their body comes back like any other, and tests compare its error field.
    return text ? JSON.parse(text) : { status: reply.status }
  }
  const heard = async () => (await callServer('GET /me/notifications')).data.map(({ type }: { type: string }) => type)
  return { user, ask: callServer, heard }
}
type Phone = ReturnType<typeof createPhone>

const like = ({ ask }: Phone, { user }: Phone) => ask(`POST /users/${user.id}/like`, { source: 'card' })

// Each row pairs a notification type with the action that causes it: the first phone acts and the
// second is notified. Mentions appear twice, once by a picked id and once by a name in the
// caption, where the full stop after the name must not count as part of it.
test.each<[string, (who: Phone, whom: Phone) => Promise<unknown>]>([
  ['people.like', like],
  ['people.follow', ({ ask }, { user }) => ask(`POST /users/${user.id}/follow`)],
  ['post.mention', ({ ask }, { user }) => ask('POST /posts', { kind: 'text', caption: 'Us', mentions: [user.id] })],
  ['post.mention', ({ ask }, { user }) => ask('POST /posts', { kind: 'text', caption: `Us, @${user.username}.` })],
  [
    'comment.like',
    async ({ user, ask }, whom) => {
      // The post belongs to the one who will like the comment. Writing that comment therefore
      // doesn't notify its own author, whose list holds the like alone.
      const post = publishPost(server.standIn.world, user, { media: [], caption: 'sea' })
      const { id } = await whom.ask('POST /comments', { post_id: post.id, body: 'Lovely' })
      return ask(`POST /comments/${id}/like`)
    },
  ],
  ['referral.joined', ({ ask }, { user }) => ask('POST /me/referral/redeem', { code: user.username.toUpperCase(), source: 'manual' })],
])('a user is notified of %s by another newcomer, but never by a blocked one', async (type, run) => {
  const [sara, reza, omid] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid')]
  await run(reza, sara)
  expect(await sara.heard()).toEqual([type])
  // The block is set only after the first run, so the list already has one entry. The same action
  // by the blocked user must leave it at exactly that one.
  blocksOf(server.standIn.world, sara.user).block.add(omid.user.id)
  await run(omid, sara)
  expect(await sara.heard()).toEqual([type])
})

test('a block hides a public table and its match from the other user, but not from other people', async () => {
  const { standIn } = server
  const [sara, reza, omid, mina] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid'), createPhone('Mina')]
  blocksOf(standIn.world, sara.user).block.add(omid.user.id)
  const table = openRoom(standIn, sara.user, 'nard')
  // Taking the second seat yields the match, whose id the views below need.
  const match = takeSeat(standIn, table, reza.user)!
  // Looks for the match in three ways: in the list of tables, by its id alone, and by its id under
  // the game's name. An error reply has no data, so a hidden match reads as undefined.
  const view = async ({ ask }: Phone) => [
    (await ask('GET /games/rooms')).data.some(({ id }: { id: number }) => id === table.id),
    (await ask(`GET /games/matches/${match.id}`)).data?.id,
    (await ask(`GET /games/nard/matches/${match.id}`)).data?.id,
  ]
  expect([await view(sara), await view(mina), await view(omid)]).toEqual([
    [true, match.id, match.id],
    [true, match.id, match.id],
    [false, undefined, undefined],
  ])
})

test('a daily game goes on after a block, and both players still hear of their turns', async () => {
  const phones = [createPhone('Sara'), createPhone('Reza')]
  const users = phones.map(({ user }) => user)
  const match = openMatch(server.standIn, 'chess', users, null, null, { tc: 'daily' })
  await phones[0]!.ask('POST /blocks', { user_id: users[1]!.id, kind: 'block' })
  // The index serves both as the version that the move builds on and as the seat whose turn it is:
  // e2e4 is version 0 by seat 0, e7e5 is version 1 by seat 1. Looking the user up by seat keeps
  // the test independent of who was given which seat.
  for (const [version, uci] of ['e2e4', 'e7e5'].entries())
    playAction(server.standIn, users.find(({ id }) => id === match.seats[version]!.user)!, match.id, 'play', { uci, version })
  // Each move notifies the opponent once, so two moves leave one notification on each side. The
  // block was made before both of them.
  expect(await Promise.all(phones.map(({ heard }) => heard()))).toEqual([['turn.yours'], ['turn.yours']])
})

test('people who answer each other below a comment are notified, but nobody whom a block separates', async () => {
  const [owner, sara, reza, omid, nora] = ['Owner', 'Sara', 'Reza', 'Omid', 'Nora'].map((name) => createPhone(name))
  const post = publishPost(server.standIn.world, owner!.user, { media: [], caption: 'Who comes?' })
  // Without a parent id the comment stands directly below the post; with one it is a reply in that
  // comment's talk.
  const write = ({ ask }: Phone, body: string, parent_id?: number) => ask('POST /comments', { post_id: post.id, body, parent_id })
  const { id } = await write(sara!, 'I come!')
  await write(reza!, 'Shall I fetch you?', id)
  await write(omid!, 'Me too', id)
  await omid!.ask('POST /blocks', { user_id: reza!.user.id, kind: 'block' })
  // The mentioned user has written nothing here, so the name in the text is the only reason to
  // notify them.
  await write(sara!, `Yes, at seven. Ask @${nora!.user.username}`, id)
  // The writer has blocked one of the earlier participants, so this reply reaches the post's owner
  // and the comment's author but not that participant.
  await write(omid!, 'Good', id)
  await owner!.ask('POST /blocks', { user_id: omid!.user.id, kind: 'block' })
  // There is no block between this writer and the one whom the owner has just blocked. That person
  // still gets nothing, because the block separates them from the post's owner.
  await write(sara!, 'Come!', id)
  // The owner hears of all six comments, including the replies. The comment's author hears of the
  // three replies by others. The third user hears of the replies at steps three, four and six, and
  // the fourth only of step four, before the owner's block. The mentioned user isn't drawn into
  // the talk, so the last reply adds nothing for them.
  expect(await Promise.all([owner, sara, reza, omid, nora].map((phone) => phone!.heard()))).toEqual([
    Array(6).fill('post.comment'),
    Array(3).fill('comment.reply'),
    Array(3).fill('comment.reply'),
    ['comment.reply'],
    ['post.mention'],
  ])
})

test('in a long talk below a comment, a reply notifies its author and the three who wrote last', async () => {
  const [sara, ...others] = Array.from({ length: 6 }, (_, k) => createPhone(`User ${k}`))
  const post = publishPost(server.standIn.world, sara!.user, { media: [], caption: 'Who comes?' })
  const { id } = await sara!.ask('POST /comments', { post_id: post.id, body: 'With cake' })
  // Replies are sent one after another, since the expected numbers depend on who wrote last.
  for (const { ask } of others) await ask('POST /comments', { post_id: post.id, body: 'Me', parent_id: id })
  const heard = await Promise.all([sara!, ...others].map((phone) => phone.heard()))
  // The first user wrote both the post and the comment, yet gets one notification per reply, five
  // in all. The fourth reply notifies the first three repliers, and the fifth notifies the second,
  // third and fourth. That leaves 3, 3, 2, 1 and 0 for the repliers in order.
  expect(heard.map(({ length }) => length)).toEqual([5, 3, 3, 2, 1, 0])
})

test('a block closes the posts of both to each other, and hides a tag from everybody', async () => {
  const [sara, reza, omid] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid')]
  const { id } = (await sara.ask('POST /posts', { kind: 'text', caption: 'Us', mentions: [reza.user.id] })).data
  // Gives the number of tagged people, or undefined where the post can't be opened at all.
  const tags = async ({ ask }: Phone) => (await ask(`GET /posts/${id}`)).data?.mentions.length
  expect(await tags(omid)).toBe(1)
  await reza.ask('POST /blocks', { user_id: sara.user.id, kind: 'block' })
  // The tag is gone for the uninvolved reader and for the author, who can both still open the
  // post. For the tagged user who made the block, the post itself is closed.
  expect([await tags(omid), await tags(sara), await tags(reza)]).toEqual([0, 0, undefined])
  expect(await reza.ask('POST /comments', { post_id: id, body: 'Hello' })).toEqual({ error: 'not_found' })
})

test('a deleted message or a closed account takes its notifications along, and the returning owner brings them back', async () => {
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  const identity = 'sara@example.com'
  // Gives the account an address to sign in with, which is needed to return after closing it.
  sara.user.email = identity
  const { data: chat } = await sara.ask(`POST /conversations/with/${reza.user.id}`)
  const messages = `/conversations/${chat.id}/messages`
  // The text doubles as the client id, so each message in this test needs a different text.
  const send = async (text: string) => (await sara.ask(`POST ${messages}`, { kind: 'text', text, client_id: text })).data.id
  // Sorted by text, so the comparisons don't depend on the order of the notifications.
  const quotes = async () =>
    (await reza.ask('GET /me/notifications')).data.map(({ params }: { params: { preview: string } }) => params.preview).sort()
  const first = await send('Secret')
  await send('Hello')
  expect(await quotes()).toEqual(['Hello', 'Secret'])
  // The message is edited before it is deleted, so its notification must disappear even though the
  // text is no longer the one first sent.
  await sara.ask(`PATCH ${messages}/${first}`, { text: 'Nothing' })
  await sara.ask(`DELETE ${messages}/${first}`)
  expect(await quotes()).toEqual(['Hello'])
  await sara.ask('POST /me/delete', { reason: 'privacy', note: null })
  expect(await quotes()).toEqual([])
  // The other user's phone sends these sign-in requests. The identity in the body decides which
  // account returns, not the token that comes along.
  await reza.ask('POST /auth/otp/request', { device_id: null, identity })
  await reza.ask('POST /auth/otp/verify', { device_id: null, identity, code: '123456' })
  // Only the notification hidden by closing the account returns. The one for the deleted message
  // stays away.
  expect(await quotes()).toEqual(['Hello'])
})

test('when two users like each other, both are notified and get a conversation', async () => {
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  // Liking oneself is refused, and the lists below show that it left no notification.
  expect(await like(sara, sara)).toEqual({ error: 'validation' })
  await like(sara, reza)
  await like(reza, sara)
  // The first to like hears only of the match. The other one had already been told of the like, so
  // the match comes on top of it.
  expect([await sara.heard(), await reza.heard()]).toEqual([['match.new'], ['match.new', 'people.like']])
  for (const { ask } of [sara, reza]) expect((await ask('GET /conversations')).data).toHaveLength(1)
})

test('an invited friend is announced by name, even if the code is used before the first steps ask for it', async () => {
  const [sara, newcomer] = [createPhone('Sara'), createPhone('')]
  await newcomer.ask('POST /me/referral/redeem', { code: sara.user.username.toUpperCase(), source: 'link' })
  // The newcomer has no name yet, so the announcement waits although the code has been accepted.
  expect(await sara.heard()).toEqual([])
  // The first name triggers the announcement. The second change must neither repeat it nor alter
  // the name that it shows.
  for (const name of ['Reza', 'Reza K']) await newcomer.ask('PATCH /me/profile', { name })
  const { data } = await sara.ask('GET /me/notifications')
  expect(data.map(({ params }: { params: { actor: User } }) => params.actor.name)).toEqual(['Reza'])
})

test('nobody learns that a like was taken back and renewed after a match, and no card asks for it', async () => {
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  await like(sara, reza)
  await like(reza, sara)
  const before = await reza.heard()
  await sara.ask(`DELETE /users/${reza.user.id}/like`)
  const isListed = async (path: string) => (await sara.ask(`GET ${path}`)).data.some(({ id }: User) => id === reza.user.id)
  // With peek the list contains the person, which proves that they are within reach. Their absence
  // from the ordinary list therefore comes from the earlier match.
  expect([await isListed('/around?limit=100&peek=1'), await isListed('/around?limit=100')]).toEqual([true, false])
  await like(sara, reza)
  // The renewed like restores the match silently: the list is the same as before it was taken
  // back.
  expect(await reza.heard()).toEqual(before)
  // After both have taken their likes back, they match anew.
  for (const [one, other] of [[sara, reza] as const, [reza, sara] as const]) await one.ask(`DELETE /users/${other.user.id}/like`)
  // This like is one-sided, since both had been taken back. The match returns only with the answer
  // further down.
  await like(sara, reza)
  // If the conversation disappeared, each of them would learn that the other one has taken the like back.
  expect((await reza.ask('GET /conversations')).data).toHaveLength(1)
  await like(reza, sara)
  // A match that both sides had ended is announced again when it comes about anew, unlike the
  // one-sided renewal above.
  expect(await sara.heard()).toEqual(['match.new', 'match.new'])
})

test('after a block, neither of the two finds the other in lists or sees when they are online', async () => {
  const [sara, reza, omid] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid')]
  // Both are tagged in a third person's post, and below they also follow that person and like the
  // post. Each list thus holds two entries before the block.
  const { id } = publishPost(server.standIn.world, omid.user, { media: [], caption: 'Friends', mentions: [sara.user.id, reza.user.id] })
  for (const { ask } of [sara, reza]) {
    await ask(`POST /users/${omid.user.id}/follow`)
    await ask(`POST /posts/${id}/like`)
  }
  const { data: chat } = await sara.ask(`POST /conversations/with/${reza.user.id}`)
  // Collects the numbers of tagged people, likers and followers, and whether the chat partner
  // appears online.
  const seenBy = async ({ ask }: Phone) => {
    const { mentions, likers } = (await ask(`GET /posts/${id}`)).data
    const { data: followers } = await ask(`GET /users/${omid.user.id}/followers`)
    return [mentions.length, likers.length, followers.length, (await ask(`GET /conversations/${chat.id}`)).data.with.online]
  }
  expect(await seenBy(reza)).toEqual([2, 2, 2, true])
  await sara.ask('POST /blocks', { user_id: reza.user.id, kind: 'block' })
  // Each side now finds only themselves in the three lists. The conversation can still be opened,
  // but the partner no longer appears online.
  for (const phone of [reza, sara]) expect(await seenBy(phone)).toEqual([1, 1, 1, false])
  // Asking for the person's posts directly gives an error instead of a shortened list.
  expect(await reza.ask(`GET /users/${sara.user.id}/posts`)).toEqual({ error: 'not_found' })
})

test('after a block, the person’s notifications no longer count as new, except for turns in a running match', async () => {
  const [sara, reza, omid] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid')]
  for (const phone of [reza, omid]) await like(phone, sara)
  // A turn is notified directly, without a real match behind it. With the two likes that makes
  // three unread.
  notifyUser(server.standIn, sara.user, 'turn.yours', { actor: actorOf(reza.user) })
  const unread = async () => (await sara.ask('GET /me/notifications')).meta.unread
  expect(await unread()).toBe(3)
  await sara.ask('POST /blocks', { user_id: reza.user.id, kind: 'block' })
  // The blocked person's like stops counting, while the turn from the same person and the other
  // user's like remain.
  expect(await unread()).toBe(2)
})

test('a user who limits who can reach them gets no more messages from people whom they have never answered', async () => {
  const sara = createPhone('Sara')
  // A map keeps the order of insertion, and the expected results of the attempts rely on it.
  const chats = new Map<Phone, number>()
  const write = ({ ask }: Phone, chat: unknown, text: string) => ask(`POST /conversations/${chat}/messages`, { kind: 'text', text })
  // Each call creates a new person who writes a message and sends a game invitation, then lets the
  // callback answer in its own way. All of this happens before the limit is switched on, so it
  // can't refuse those first contacts.
  const meet = async (answer: (person: Phone, chat: unknown, message: unknown) => Promise<unknown>) => {
    const person = createPhone('Somebody')
    const { data: chat } = await person.ask(`POST /conversations/with/${sara.user.id}`)
    const { data: message } = await write(person, chat.id, 'Hi')
    await person.ask('POST /games/invites', { user_id: sara.user.id, game: 'chess' })
    await answer(person, chat.id, message.id)
    chats.set(person, chat.id)
    return person
  }
  // Keeps the id of the unanswered message, which is edited later on.
  let first: unknown
  const stranger = await meet(async (_, __, message) => {
    first = message
  })
  const answered = await meet((_, chat) => write(sara, chat, 'Hello'))
  await meet((_, chat, message) => sara.ask(`POST /conversations/${chat}/messages/${message}/react`, { emoji: 'love' }))
  await meet((_, chat) => sara.ask(`POST /conversations/${chat}/messages`, { kind: 'game', payload: { game: 'chess', state: 'declined' } }))
  await meet(({ user }) => sara.ask(`POST /users/${user.id}/gift`, { gift: 'tea' }))
  // A match that has become one-sided is still a match.
  await meet(async (person) => {
    for (const [one, other] of [[person, sara] as const, [sara, person] as const]) await like(one, other)
    await sara.ask(`DELETE /users/${person.user.id}/like`)
  })
  await sara.ask('PATCH /me/settings', { privacy: { messageFrom: 'mutual' } })
  const attempts = () => Promise.all([...chats].map(async ([person, chat]) => (await write(person, chat, 'Again')).error ?? 'sent'))
  // In order of meeting: no answer, a message, a reaction, a declined game, a gift, and a match
  // since taken back. Declining a game doesn't count as an answer, so the first and the fourth
  // person are refused.
  expect(await attempts()).toEqual(['message_from', 'sent', 'sent', 'message_from', 'sent', 'sent'])
  const edit = `PATCH /conversations/${chats.get(stranger)}/messages/${first}`
  // Editing counts as writing. Otherwise an old message could be filled with new text despite the
  // limit.
  expect(await stranger.ask(edit, { text: 'Rude words' })).toEqual({ error: 'message_from' })
  // Six people sent an invitation. Those of the two whose messages are refused are left out, which
  // makes four.
  expect((await sara.ask('GET /games/invites')).data).toHaveLength(4)
  // Sara tidies up. An old friend isn't shut out by that.
  await sara.ask(`DELETE /conversations/${chats.get(answered)}`)
  expect(await write(answered, chats.get(answered), 'Are you there?')).toMatchObject({ data: { text: 'Are you there?' } })
})

test('a block hides comments below other people’s posts, but not the replies to them', async () => {
  const [sara, reza, omid] = [createPhone('Sara'), createPhone('Reza'), createPhone('Omid')]
  const { id: post_id } = publishPost(server.standIn.world, omid.user, { media: [], caption: 'Friends' })
  const write = async ({ ask }: Phone, body: string, parent_id?: number) => ask('POST /comments', { post_id, body, parent_id })
  const { id } = await write(sara, 'I come!')
  await write(omid, 'Good', id)
  await sara.ask('POST /blocks', { user_id: reza.user.id, kind: 'block' })
  // The post has a single top-level comment, so the first entry is the one under test.
  const read = async ({ ask }: Phone) => (await ask(`GET /posts/${post_id}/comments`)).data[0]
  // The comment stays as an empty placeholder with its reply count, which keeps the replies below
  // it reachable.
  expect(await read(reza)).toMatchObject({ removed: true, body: '', counts: { replies: 1 } })
  expect(await read(omid)).toMatchObject({ removed: false, body: 'I come!' })
  // The placeholder accepts no replies from the blocked user, although the post itself belongs to
  // somebody else.
  expect(await write(reza, 'Stay away', id)).toEqual({ error: 'not_found' })
})

// Each row holds a word for the title, the request method and its body. Deleting needs no body,
// while archiving changes the state and keeps the post.
test.each([
  ['deleted', 'DELETE', undefined],
  ['archived', 'PATCH', { state: 'archived' }],
])('a post that is %s takes along the notifications that quote its comments', async (_, method, body) => {
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  const { id } = publishPost(server.standIn.world, sara.user, { media: [], caption: 'My view' })
  await reza.ask('POST /comments', { post_id: id, body: 'Rude words' })
  expect(await sara.heard()).toEqual(['post.comment'])
  await sara.ask(`${method} /posts/${id}`, body)
  expect(await sara.heard()).toEqual([])
})

test('only reading marks messages as read, visibly unless receipts are off; nothing arrives from blocked users', async () => {
  const { standIn } = server
  // The spy lets the calls through and records them, so the server behaves as usual while the test
  // counts its events.
  const tell = vi.spyOn(standIn.realtime, 'sendToUser')
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  const { data: chat } = await sara.ask(`POST /conversations/with/${reza.user.id}`)
  const sendText = ({ ask }: Phone, text: string) => ask(`POST /conversations/${chat.id}/messages`, { kind: 'text', text, client_id: text })
  /** Number of events that told a user that the other one has read the conversation. Events about the user's own reading don't count. */
  const read = ({ user }: Phone) =>
    tell.mock.calls.filter(
      ([to, event, data]) => to.id === user.id && event === 'conversation.read' && (data as { user_id: number }).user_id !== user.id,
    ).length
  // The server lists the latest message first; reversing gives the order of writing.
  const texts = async ({ ask }: Phone) =>
    (await ask(`GET /conversations/${chat.id}/messages`)).data.map(({ text }: { text: string }) => text).reverse()

  // Reading takes two requests: the first finds the last message, and the second marks everything
  // up to it as read.
  const see = async ({ ask }: Phone) => {
    const { data } = await ask(`GET /conversations/${chat.id}`)
    await ask(`POST /conversations/${chat.id}/read`, { up_to: data.last.message_id })
  }

  await sendText(sara, 'Hi')
  await sendText(reza, 'Hello')
  // Answering a message doesn't mark it as read; only the explicit request after this does.
  expect(read(sara)).toBe(0)
  await see(reza)
  expect(read(sara)).toBe(1)
  await sara.ask('PATCH /me/settings', { privacy: { readReceipts: false } })
  await sendText(sara, 'How are you?')
  await see(sara)
  // With receipts off, the reader's progress is neither sent as an event nor shown when the other
  // one opens the conversation.
  expect(read(reza)).toBe(0)
  expect((await reza.ask(`GET /conversations/${chat.id}`)).data.their_read_up_to).toBe(null)

  await sara.ask('POST /blocks', { user_id: reza.user.id, kind: 'block' })
  // Forgets the earlier events, so that the next check sees only what follows the block.
  tell.mockClear()
  await sendText(reza, 'Fine')
  expect(tell.mock.calls.filter(([to]) => to.id === sara.user.id)).toEqual([])
  // The blocked writer still finds the message in their own copy of the conversation and gets no
  // hint of the block. The other side's copy ends before it, and its preview and unread count
  // don't change either.
  expect([await texts(sara), await texts(reza)]).toEqual([
    ['Hi', 'Hello', 'How are you?'],
    ['Hi', 'Hello', 'How are you?', 'Fine'],
  ])
  expect((await sara.ask('GET /conversations')).data).toMatchObject([{ unread: 0, last: { preview: 'How are you?' } }])
  // The server is shared, so the original function must be back before the next test.
  tell.mockRestore()
})

test('a form’s texts are stored trimmed and with its line breaks, and empty ones as null', async () => {
  const { ask } = createPhone('Sara')
  const form = new FormData()
  // Encoding a form turns the line feed into a carriage return and a line feed, hence the
  // different line break in the result. The question consists of one space, is empty once trimmed,
  // and so becomes null.
  for (const [name, value] of Object.entries({ kind: 'text', caption: ' Sea\nsand ', vote_question: ' ' })) form.append(name, value)
  // A list is sent by repeating the field, with brackets after its name.
  for (const option of ['Yes', 'No']) form.append('vote[]', option)
  expect((await ask('POST /posts', form)).data).toMatchObject({ caption: 'Sea\r\nsand', vote: { question: null } })
})

test('a picture is served under any host, even if its address was stored with another one', async () => {
  const sara = createPhone('Sara')
  const form = new FormData()
  form.append('file', new Blob(['picture'], { type: 'image/jpeg' }), 'photo.jpg')
  const { photo } = await sara.ask('POST /me/photos', form)
  expect(photo.url).toContain(server.origin)
  // Each response signs it anew.
  expect((await sara.ask('GET /me')).user.photos[0].url).not.toBe(photo.url)
  // The same server under another host name, as a device that knows it by that name would call it.
  const inTheNetwork = server.origin.replace('127.0.0.1', 'localhost')
  // Asks for the profile under the other host and then fetches the picture from the address
  // received, so both the host and the signature have to be right.
  const picture = async () => {
    const { user } = await sara.ask('GET /me', undefined, inTheNetwork)
    expect(user.photos[0].url).toContain(inTheNetwork)
    return (await fetch(user.photos[0].url)).text()
  }
  expect(await picture()).toBe('picture')
  ;(sara.user.me.photos as { url: string }[])[0]!.url = withoutSignature(photo.url).replace(server.origin, 'http://192.0.2.7:5173')
  // The stored address now names a different host and has lost its signature. The picture still
  // arrives only if both are supplied anew for the request.
  expect(await picture()).toBe('picture')
})

test('others see a user’s rented items for as long as they are paid for', async () => {
  const [sara, reza] = [createPhone('Sara'), createPhone('Reza')]
  await sara.ask('POST /style/aura.glow/rent')
  const seen = async () => (await reza.ask(`GET /users/${sara.user.id}`)).data.style
  expect(await seen()).toEqual({ aura: 'aura.glow' })
  // Only the date is faked, since the requests need real timers to complete. Forty days take the
  // clock past the end of the rental.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 40 * 86_400_000 })
  // This user is created after the jump, so their token is issued at the new time.
  const later = createPhone('Omid')
  expect((await later.ask(`GET /users/${sara.user.id}`)).data.style).toEqual({})
  vi.useRealTimers()
})

test('the wallet calls each prize by its name', async () => {
  const { world } = server.standIn
  const sara = createPhone('Sara')
  await sara.ask('GET /me/wallet')
  const card = issueRewardCard(world, sara.user, { kind: 'gem', amount: 3 })
  await sara.ask(`POST /me/rewards/${card.id}/scratch`)
  const cup = openCup(world)
  await sara.ask(`POST /cups/${cup.id}/enter`)
  // A won match is entered directly into the cup, which saves playing one.
  cup.entrants.get(sara.user.id)!.matches.push({ id: '1', at: Date.now(), won: true, points: 9, flags: [], place: 1, seats: 2 })
  // Moves the cup's end three hours into the past, so it is over without any waiting.
  Object.assign(cup, { startsAt: 0, endsAt: Date.now() - 3 * 3_600_000 })
  await sara.ask('GET /cups')
  const { data } = await sara.ask('GET /me/wallet/history?currency=diamonds')
  // Newest first: the prize of the cup, the gems from the scratched card, and the entry that was
  // there from the start.
  expect(data.map(({ kind }: { kind: string }) => kind)).toEqual(['cup_prize', 'admin_grant', 'welcome'])
})

test('the wallet lists the price of a spin and the gems that it wins separately', async () => {
  const sara = createPhone('Sara')
  const gems = TABLES.sockets.find(({ base }) => base.kind === 'gem')!
  // Queues a socket that holds gems for the next spin, so the result doesn't depend on chance.
  server.standIn.world.dataOf('wheel.next', () => [] as number[]).push(gems.at)
  const { payout } = await sara.ask('POST /wheel/spin', { level: 1, source: 'gem', client_seed: 'a' })
  const { data } = await sara.ask('GET /me/wallet/history?currency=diamonds')
  const amounts = data.map(({ amount }: { amount: number }) => amount)
  // The price is booked before the prize, each as an entry of its own, instead of one entry with
  // the difference. The oldest entry was there before the spin, and its amount doesn't matter
  // here.
  expect(amounts).toEqual([payout.amount, -spinGemCost(1, TABLES), expect.any(Number)])
})

test('invited friends who reach the level earn every reward of the ladder', async () => {
  const sara = createPhone('Sara')
  await sara.ask('GET /me/referral')
  // The copy holds the amounts of this moment, so later changes to the holdings can't reach it.
  const before = { ...holdingsOf(sara.user) }
  for (let k = 0; k < 15; k++) {
    // The friends arrive with a birth date, a photo and enough experience to count at once when
    // they use the code.
    const friend = createPhone('Reza', { birth_date: '1999-01-01', photos: [{}], xp: 5000 })
    await friend.ask('POST /me/referral/redeem', { code: sara.user.username.toUpperCase(), source: 'manual' })
  }
  const now = Date.now()
  await sara.ask('GET /me/referral')
  const { coins, diamonds, gold_until } = holdingsOf(sara.user)
  const { data: gifts } = await sara.ask('GET /me/inventory/unseen')
  expect(gifts).toEqual([expect.objectContaining({ source: { kind: 'chest' } })])
  // The coins of the chest are taken off first, which leaves the fixed 2,000. The diamonds are 15
  // times 30, or 450, plus 3,300 from the three larger amounts: 3,750 together.
  expect([coins - before.coins - gifts[0].cut, diamonds - before.diamonds]).toEqual([2000, 15 * 30 + 300 + 900 + 2100])
  // Rounding to whole hours absorbs the time that the requests take. The results are 168 hours of
  // gold and 3 of boost.
  const hours = [gold_until, sara.user.me.boost_until].map((until) => Math.round((Number(until) - now) / 3_600_000))
  expect(hours).toEqual([7 * 24, 3])
})

test.each([
  ['name', 'Sara 09121234567'],
  ['bio', 'احمق پفیوز'],
])('a %s that breaks the rules is refused', async (field, text) => {
  const sara = createPhone('Sara')
  expect(await sara.ask('PATCH /me/profile', { [field]: text })).toEqual({ error: 'validation', fields: { [field]: ['words'] } })
  // A refused change leaves nothing behind: the name is the one from the start, and the bio was
  // never set.
  expect([sara.user.name, sara.user.me.bio]).toEqual(['Sara', undefined])
})
