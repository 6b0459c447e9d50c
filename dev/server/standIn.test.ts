import Pusher, { type Channel } from 'pusher-js'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openMatch } from './matches/matches'
import { publishPost } from './routes/posts'
import { StandIn, startStandIn } from './standIn'

/**
 * Set in beforeAll, so tests may read it only inside their bodies.
 */
let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

/**
 * Points the public client at the local server. With plain sockets as the only transport, it can't
 * fall back to another one and hide a failure. The bearer token tells the authorization endpoint
 * whose channels may be joined.
 */
const connect = (origin: string, token: string) =>
  new Pusher('0123456789abcdef0123', {
    cluster: '',
    wsHost: '127.0.0.1',
    wsPort: Number(new URL(origin).port),
    forceTLS: false,
    enabledTransports: ['ws'],
    channelAuthorization: { endpoint: `${origin}/broadcasting/auth`, transport: 'ajax', headers: { Authorization: `Bearer ${token}` } },
  })
/**
 * Binds at the moment of the call, so call it before the action that causes the event, and await
 * it afterwards. Later events of that name change nothing, because a promise resolves once.
 */
const once = (source: Pick<Channel, 'bind'>, event: string) => new Promise<unknown>((resolve) => source.bind(event, resolve))

test('the realtime service works with the public client library: private channels, events, reconnecting, and no access to other users’ channels', async () => {
  const { standIn, origin } = server
  const user = standIn.world.addUser()
  const { token } = standIn.world.issueTokens(user)
  const client = connect(origin, token)
  const name = `private-user.${user.id}`
  const own = client.subscribe(name)
  await once(own, 'pusher:subscription_succeeded')

  const heard = once(own, 'message.sent')
  standIn.realtime.publish(name, 'message.sent', { id: 7 })
  expect(await heard).toEqual({ id: 7 })

  // The client reconnects and subscribes again by itself, which fires the same event a second
  // time. The listener must exist before the cut.
  const again = once(own, 'pusher:subscription_succeeded')
  standIn.realtime.cut()
  await again

  const refusal = (await once(client.subscribe('private-user.1'), 'pusher:subscription_error')) as { status: number }
  expect(refusal.status).toBe(403)
  client.disconnect()
})

test('a repeated socket request gets the first response', async () => {
  const { standIn, origin } = server
  const user = standIn.world.addUser()
  const client = connect(origin, standIn.world.issueTokens(user).token)
  const name = `private-user.${user.id}`
  const own = client.subscribe(name)
  await once(own, 'pusher:subscription_succeeded')
  // Takes the next reply on the channel without comparing request ids, so actions have to be sent
  // one after another.
  const sendAction = async (data: object) => {
    const reply = once(own, 'ludo.reply')
    client.send_event('kv:ludo', data, name)
    return reply
  }
  expect(await sendAction({ action: 'echo', request_id: 'a', roll: 6 })).toMatchObject({ roll: 6 })
  // The id "a" is known, so the roll of 1 is ignored and the stored answer with 6 comes back. The
  // new id "b" below runs normally.
  expect(await sendAction({ action: 'echo', request_id: 'a', roll: 1 })).toMatchObject({ roll: 6 })
  expect(await sendAction({ action: 'echo', request_id: 'b', roll: 1 })).toMatchObject({ roll: 1 })
  client.disconnect()
})

test('an invalid body or an aborted upload fails only that request', async () => {
  const { origin } = server
  // Node's fetch demands `duplex: 'half'` when the body is a stream, as in the aborted upload
  // below.
  const post = (body: BodyInit, signal?: AbortSignal) =>
    fetch(`${origin}/v1/crash`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      signal,
      duplex: 'half',
    } as RequestInit)
  expect((await post('{')).status).toBe(400)
  // Sends ten bytes and never closes, so the server is still reading the body when the abort comes
  // after 50 ms.
  const unfinished = new ReadableStream({ start: (stream) => stream.enqueue(new Uint8Array(10)) })
  await expect(post(unfinished, AbortSignal.timeout(50))).rejects.toThrow()
  expect((await post('{"events":[]}')).status).toBe(204)
})

test('a request with an idempotency key runs once, even when its response was lost', async () => {
  const { standIn, origin } = server
  const crash = () =>
    fetch(`${origin}/v1/crash`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'Idempotency-Key': 'one' },
      body: '{"events":[{"id":"one"}]}',
    })
  // The request runs and then loses its connection. A trouble applies once by default, so the
  // repeat gets through and receives the stored 204.
  standIn.trouble({ on: 'POST /crash', drop: 'after' })
  await expect(crash()).rejects.toThrow()
  expect((await crash()).status).toBe(204)
  // A single entry shows that the repeat didn't run the route again.
  expect(standIn.world.dataOf<unknown[]>('crashes', () => [])).toEqual([{ id: 'one' }])
})

/** Makes requests as a user's app does. */
const caller =
  (origin: string, token: string) =>
  async (place: string, body?: object, headers: Record<string, string> = {}) => {
    const [method, path] = place.split(' ')
    const reply = await fetch(`${origin}/v1${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json', ...headers },
      body: body && JSON.stringify(body),
    })
    // Read as text first, since a 204 has an empty body, which JSON.parse would reject.
    const text = await reply.text()
    return { status: reply.status, body: text ? JSON.parse(text) : undefined }
  }

/**
 * Takes the token straight from the world, so no sign-in request appears among the server's calls.
 */
function createSession({ standIn, origin }: Awaited<ReturnType<typeof startStandIn>>, name = 'Sara') {
  const user = standIn.world.addUser({ name })
  return { user, call: caller(origin, standIn.world.issueTokens(user).token) }
}

test('errors in parsing a request or writing a response are answered and logged', async () => {
  const [error, warning] = [vi.spyOn(console, 'error').mockReturnValue(), vi.spyOn(console, 'warn').mockReturnValue()]
  const { call } = createSession(server)
  // JSON has no form for a BigInt, so the route succeeds but writing its response fails.
  server.standIn.world.dataOf<Record<string, unknown>>('bootstrap', () => ({})).odd = 1n
  expect((await call('GET /app/bootstrap')).status).toBe(500)
  // Without this, the request for the same route at the end would fail too.
  server.standIn.world.dropBag('bootstrap')
  // The percent-encoding breaks off in the middle of a character, so it can't be decoded.
  expect((await call('GET /users/%E0%A4%A')).status).toBe(500)
  expect(error).toHaveBeenCalledTimes(2)
  expect((await call('GET /nowhere')).status).toBe(404)
  expect(warning).toHaveBeenCalledWith(expect.stringContaining('GET /nowhere'))
  // Emptying the list while reading it keeps the stop in afterAll from throwing.
  expect(server.standIn.world.invalidRequests.splice(0)).toEqual(['there is no route for GET /nowhere'])
  expect((await call('GET /app/bootstrap')).status).toBe(200)
  vi.restoreAllMocks()
})

test('a repeated request gets the unchanged first response, and only for the same user', async () => {
  const [sara, reza] = [createSession(server), createSession(server, 'Reza')]
  const key = { 'Idempotency-Key': 'same' }
  const first = await sara.call('PATCH /me/settings', { theme: 'dark' }, key)
  await sara.call('PATCH /me/settings', { theme: 'light' })
  // The theme is light by now. Getting the first response again, dark included, shows that it was
  // stored and not computed anew.
  expect(await sara.call('PATCH /me/settings', { theme: 'dark' }, key)).toEqual(first)
  // Stored answers are filed under the caller as well as the key, so Reza's request runs and his
  // settings hold nothing of Sara's.
  expect((await reza.call('PATCH /me/settings', { locale: 'en' }, key)).body.settings).toEqual({ locale: 'en' })
})

test('uploaded files can be downloaded, also in ranges', async () => {
  const { standIn, origin } = server
  const [sara, reza] = [createSession(server), createSession(server, 'Reza')]
  const { data: chat } = (await sara.call(`POST /conversations/with/${reza.user.id}`)).body
  // Names in brackets describe nested data: the fields below become one payload with a duration
  // and a list of peaks. Form values stay text, so 3 arrives as '3'.
  const form = new FormData()
  form.append('kind', 'voice')
  form.append('file', new Blob(['0123456789'], { type: 'audio/webm' }), 'voice.webm')
  form.append('payload[duration]', '3')
  form.append('payload[peaks][0]', '10')
  form.append('payload[peaks][1]', '90')
  const { token } = standIn.world.issueTokens(sara.user)
  // Doesn't use the session's `call`, which sends JSON. Here fetch must set the content type
  // itself, because it contains the boundary between the form's parts.
  const reply = await fetch(`${origin}/v1/conversations/${chat.id}/messages`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: form,
  })
  const { payload } = (await reply.json()).data
  expect(payload).toMatchObject({ duration: '3', peaks: ['10', '90'] })
  // Both ends of a range are included, so 2-4 yields the three bytes '234'.
  const part = await fetch(payload.src, { headers: { Range: 'bytes=2-4' } })
  expect([part.status, part.headers.get('content-type'), await part.text()]).toEqual([206, 'audio/webm', '234'])
})

test('a deleted account leaves nothing behind that breaks other users’ lists', async () => {
  const { standIn } = server
  const [sara, reza] = [createSession(server), createSession(server, 'Reza')]
  const [hers, his] = [sara, reza].map(({ user }) => publishPost(standIn.world, user, { media: [], caption: 'sea' }).id)
  const { id } = (await sara.call('POST /comments', { post_id: his, body: 'Lovely' })).body
  // A reply under Sara's comment. It has to vanish with its parent, or the total below wouldn't be
  // 0.
  await reza.call('POST /comments', { post_id: his, parent_id: id, body: 'Thanks' })
  await sara.call('POST /games/invites', { user_id: reza.user.id, game: 'monch2' })
  const match = openMatch(standIn, 'monch2', [sara.user, reza.user])
  expect((await sara.call('POST /me/delete', { reason: 'other', note: null })).status).toBe(204)
  // Moves the turn back by 24 hours, so that the match counts as overdue without waiting.
  match.turnAt -= 24 * 3_600_000

  expect((await reza.call(`GET /posts/${his}/comments`)).body).toMatchObject({ data: [], meta: { total: 0 } })
  expect((await reza.call(`GET /posts/${hers}`)).status).toBe(404)
  expect((await reza.call('GET /games/invites')).body).toEqual({ data: [] })
  expect((await reza.call('GET /games/active')).body).toEqual({ data: [] })
  // The match stays in Reza's history, with null in place of the deleted opponent.
  expect((await reza.call('GET /games/history')).body.data).toMatchObject([{ id: match.id, opponent: null }])
})

test('a user who returns within a week finds their posts unchanged', async () => {
  const { standIn, origin } = server
  const [sara, reza] = [createSession(server), createSession(server, 'Reza')]
  // The address is what lets her sign in again after the deletion.
  sara.user.email = 'back@example.com'
  const { id } = publishPost(standIn.world, sara.user, { media: [], caption: 'sea' })
  await reza.call('POST /comments', { post_id: id, body: 'Lovely' })
  await sara.call('POST /me/delete', { reason: 'other', note: null })
  expect((await reza.call(`GET /posts/${id}`)).status).toBe(404)
  const anyone = caller(origin, '')
  const who = { identity: 'back@example.com', device_id: null }
  await anyone('POST /auth/otp/request', who)
  // Not fresh and with the same id: the old account came back, and no new one was made.
  expect((await anyone('POST /auth/otp/verify', { ...who, code: '12345' })).body).toMatchObject({
    fresh: false,
    user: { id: sara.user.id },
  })
  expect((await reza.call(`GET /posts/${id}/comments`)).body.data).toMatchObject([{ body: 'Lovely' }])
})

test('a saved world continues with its users, tokens and data', async () => {
  const first = new StandIn({ town: true })
  const user = first.world.addUser({ name: 'Sara' })
  const { token } = first.world.issueTokens(user)
  first.world.dataOf('posts', () => new Map<number, { caption: string }>()).set(1, { caption: 'kept' })
  // A function can't be saved. The bag is reported and left out, while the others are kept.
  first.world.dataOf('broken', () => ({ run: () => {} }))
  const error = vi.spyOn(console, 'error').mockReturnValue()
  const next = new StandIn({ town: true, saved: first.world.save() })
  expect(error).toHaveBeenCalledWith(expect.stringContaining('broken'), expect.anything())
  vi.restoreAllMocks()
  expect(next.world.userOf(token)).toEqual(user)
  expect(next.world.users.size).toBe(first.world.users.size)
  expect(next.world.dataOf('posts', () => new Map()).get(1)).toEqual({ caption: 'kept' })
  // The bag is missing from the saved world, so its initial value is created again.
  expect(next.world.dataOf('broken', () => 'made anew')).toBe('made anew')
})

test('requests of forgotten phones fail, and don’t trigger failures planned for others', async () => {
  const { standIn } = server
  const before = createSession(server)
  // Affects the tokens that exist at this moment, so the session created next still works.
  standIn.forgetPhones()
  const after = createSession(server)
  standIn.trouble({ on: 'GET /me', status: 503 })
  // Refused before planned failures are looked up, which leaves the single 503 for the other
  // phone.
  await expect(before.call('GET /me')).rejects.toThrow()
  expect((await after.call('GET /me')).status).toBe(503)
})

test('after a switch of the VPN, a request that was under way gets no response, and new ones do', async () => {
  // Without idle connections from other tests, which no longer work either.
  const { standIn, origin, stop } = await startStandIn()
  const read = () => fetch(`${origin}/v1/app/bootstrap`)
  const letGo = standIn.hold()
  const first = read().then(() => 'answered')
  // The request must have reached the server before the switch, or it would use a new connection
  // and be answered.
  await letGo.reached
  standIn.switchVpn()
  letGo()
  // If the first request got its response, the text 'answered' could win the race and fail the
  // match. The race also handles that request's rejection when the server stops.
  expect(await Promise.race([first, read()])).toMatchObject({ status: 200 })
  await stop()
})

test('a slowed-down server answers each request so much later', async () => {
  const { call } = createSession(server)
  server.standIn.slowDown(200)
  const start = performance.now()
  await call('GET /me')
  // Leaves 10 ms of tolerance for timers.
  expect(performance.now() - start).toBeGreaterThan(190)
  server.standIn.endTroubles()
})

test('of two requests that run at once, the first one waits for the second', async () => {
  const { standIn } = server
  const [sara, reza] = [createSession(server), createSession(server)]
  standIn.atOnce('POST /me/presence', 'GET /me')
  const calls = [sara.call('POST /me/presence', {})]
  // Makes sure that the presence request is the one that waits, before the second is sent. The two
  // sessions matter: the meeting counts different tokens.
  await vi.waitFor(() => expect(standIn.delayed).toBe(1))
  calls.push(reza.call('GET /me'))
  expect((await Promise.all(calls)).map(({ status }) => status < 300)).toEqual([true, true])
})

test('no request waits for another user, or on a dead connection, after the end of all troubles', async () => {
  const { standIn, origin, stop } = await startStandIn()
  const read = () => fetch(`${origin}/v1/app/bootstrap`)
  // No second phone ever comes, so only the end of all troubles can release this request.
  standIn.atOnce('GET /app/bootstrap')
  const alone = read()
  await vi.waitFor(() => expect(standIn.delayed).toBe(1))
  standIn.endTroubles()
  expect((await alone).status).toBe(200)

  const letGo = standIn.hold()
  const stranded = read()
  await letGo.reached
  standIn.switchVpn()
  standIn.endTroubles()
  // Ending the troubles destroys silent connections, so the app sees an error instead of waiting
  // for ever.
  await expect(stranded).rejects.toThrow()
  await stop()
})
