/*
 * Checks for each scope of a restriction which requests it refuses, which it lets through, and
 * that lifting it ends the refusals. Requests are written as text, "METHOD /path body", and
 * `isRefused` turns them into HTTP calls to one server that all cases share. Each case adds its
 * own users, chats and post, so restrictions don't leak into the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { chatBetween, sendMessage } from './routes/chats'
import { publishPost } from './routes/posts'
import { addSanction, liftSanctions } from './routes/standing'
import { startStandIn } from './standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const APPEAL = 'POST /me/appeals {"body":"It wasn’t me"}'
const BIO = 'PATCH /me/profile {"bio":"Hello"}'
/**
 * In the path, `new` stands for the id of the chat with the stranger and `old` for that with the
 * friend.
 */
const GREETING = 'POST /conversations/new/messages {"kind":"text","text":"Hello"}'
const COMMENT = 'POST /comments {"post_id":1,"body":"Hello"}'
const MESSAGE = 'POST /conversations/old/messages {"kind":"text","text":"Hello"}'
const PHOTO = 'POST /conversations/old/messages {"kind":"photo"}'

// The columns are the scope, the calls it must refuse and the calls it must not.
test.each([
  ['comment', [COMMENT], [MESSAGE, BIO]],
  ['message', [MESSAGE, GREETING], [COMMENT]],
  ['message_new', [GREETING], [MESSAGE]],
  ['media', [PHOTO], [MESSAGE]],
  ['bio', [BIO], ['PATCH /me/profile {"interests":["film"]}']],
  ['ranked', ['POST /games/yahtzee/queue {}'], ['POST /games/rooms {"game":"yahtzee","cup_id":null}']],
  ['all', [COMMENT, MESSAGE, BIO, 'PATCH /me/settings {"theme":"dark"}'], [APPEAL, 'GET /me {}']],
])('a restriction of the scope “%s” refuses only what it forbids, and ends', async (scope, forbidden, allowed) => {
  const { world } = server.standIn
  const [user, friend, stranger] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' }), world.addUser({ name: 'Mina' })]
  const known = chatBetween(world, user, friend)
  // The friend's message sets the old chat apart from the new one, which stays empty. The scope
  // `message_new` depends on this difference.
  sendMessage(server.standIn, known, friend, { text: 'Hello' })
  const places = { old: known.id, new: chatBetween(world, user, stranger).id }
  const post = publishPost(world, friend, { media: [], caption: 'Sea' })
  const { token } = world.issueTokens(user)
  async function isRefused(call: string): Promise<boolean> {
    // The pattern needs a second space, so even a GET is written with a body, which is then left
    // out because `fetch` throws on a GET with one.
    const [, method, path = '', body = ''] = /^(\S+) (\S+) (.*)$/.exec(call)!
    const reply = await fetch(`${server.origin}/v1${path.replace(/old|new/, (name) => String(places[name as 'old']))}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: method === 'GET' ? undefined : body.replace('"post_id":1', `"post_id":${post.id}`),
    })
    // Any other error counts as not refused, so the allowed calls needn't succeed.
    return reply.status === 403 && (await reply.json()).error === 'sanctioned'
  }
  addSanction(server.standIn, user, { scope, reason: 'spam' }, null)
  // Comparing pairs makes a failure name the call.
  for (const call of forbidden) expect([call, await isRefused(call)]).toEqual([call, true])
  for (const call of allowed) expect([call, await isRefused(call)]).toEqual([call, false])
  liftSanctions(server.standIn, user)
  for (const call of forbidden) expect([call, await isRefused(call)]).toEqual([call, false])
})
