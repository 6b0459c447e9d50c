/*
 * Checks that routes and socket actions refuse fields that they don't declare or whose values are
 * invalid, and that each refusal is noted in `world.invalidRequests`. HTTP cases go through a
 * running server, while the action is run directly with a made-up call. The server and its list
 * are shared, so every case empties the list with `splice(0)`, or the next would find old entries.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { actions } from './routes'
import { startStandIn } from './standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const formOf = (fields: Record<string, string>) => {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return form
}

/** Makes a request as a signed-in user and returns the refused fields, if any. */
async function callRoute(place: string, body?: object) {
  const { world } = server.standIn
  const [method, path] = place.split(' ')
  const isForm = body instanceof FormData
  // For a form, `fetch` must set the content type itself, because it includes the boundary between
  // the parts.
  const reply = await fetch(`${server.origin}/v1${path}`, {
    method,
    headers: {
      Authorization: `Bearer ${world.issueTokens(world.addUser()).token}`,
      ...(!isForm && { 'Content-Type': 'application/json' }),
    },
    body: isForm ? body : body && JSON.stringify(body),
  })
  // A reply without JSON counts as one without refused fields.
  const { fields = {} } = (await reply.json().catch(() => ({}))) as { fields?: object }
  return { ok: reply.ok, refused: Object.keys(fields) }
}

const step = { name: 'opened', at: 1 }

// Refused fields are in the order in which they are reported, with unknown query parameters first.
// The long caption has 200 + 1 + 19 = 220 characters here but 221 in the form. Texts are trimmed
// before they are checked, so the spaces around the 160 emoji don't matter.
test.each([
  ['GET /explore?limit=3', undefined, []],
  ['GET /explore?limit=3&colour=red', undefined, ['?colour']],
  ['POST /app/events', { bundle: '7', events: [step, { ...step, props: { tab: 'me' } }] }, []],
  ['POST /app/events', { bundle: 7, events: [step, { ...step, at: '1', colour: 'red' }] }, ['bundle', 'events.1.at', 'events.1.colour']],
  ['POST /app/events', { bundle: '7' }, ['events']],
  ['POST /posts', formOf({ kind: 'text', caption: 'Hello', 'mentions[0]': '7' }), []],
  ['POST /posts', formOf({ kind: 'text', caption: 'Hello', 'mentions[0]': 'Sara', city_id: '7' }), ['mentions', 'city_id']],
  // In a form, a line break has two characters.
  ['POST /posts', formOf({ kind: 'text', caption: `${'a'.repeat(200)}\n${'b'.repeat(19)}` }), ['caption']],
  ['PATCH /me/profile', { bio: ` ${'😀'.repeat(160)} ` }, []],
  ['PATCH /me/profile', { bio: ' ', name: ' ' }, ['name']],
])('%s with %j: the fields %j are refused, and the test learns of it', async (place, body, refused) => {
  expect(await callRoute(place, body)).toEqual({ ok: !refused.length, refused })
  const [method, path] = place.split(/[ ?]/)
  // The split drops the query, so the second case expects "GET /explore: ?colour".
  expect(server.standIn.world.invalidRequests.splice(0)).toEqual(refused.length ? [`${method} ${path}: ${refused.join(', ')}`] : [])
})

test('a request over the socket is validated as strictly', async () => {
  const { world, realtime } = server.standIn
  const echo = actions.find(({ name }) => name === 'echo')!
  // Being async, it turns an error that `run` throws at once into a rejection, which `rejects`
  // needs. `action` and `request_id` are removed before validation, so they are neither refused
  // nor echoed.
  const runEcho = async (data: object) =>
    echo.run({ world, realtime, user: world.addUser(), channel: 'private-match.1', data: { action: 'echo', request_id: 'a', ...data } })
  expect(await runEcho({ roll: 6 })).toEqual({ roll: 6 })
  await expect(runEcho({ roll: 'six', colour: 'red' })).rejects.toMatchObject({ status: 422 })
  expect(world.invalidRequests.splice(0)).toEqual(['the action echo: roll, colour'])
})
