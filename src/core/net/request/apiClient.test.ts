import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { useAccessStore } from '#/core/access/accessStore'
import { useAccountStore } from '#/core/access/accountStore'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { buildSettings } from '#/core/build/buildSettings'
import { changeSession, SessionEnded } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { getAccessToken, hasSession, storeTokens } from '#/core/session/tokens'
import { changeOwner } from '#/core/storage/persistedStore'
import { MINUTE, pause } from '#/lib/time'
import { giveLocalStorage } from '../../../../dev/localStorage'
import { gameSettings } from '../../../../dev/server/matches/matches'
import { startStandIn } from '../../../../dev/server/standIn'
import { apiRequest, apiUpload } from './apiClient'
import { ApiError, isRefusal } from './apiErrors'
import { failureOf } from './failure'
import { refreshTokens } from './refreshTokens'
import { setClientHeaders } from './requestHeaders'
import { onResponseLost } from './requestOnce'
import { sampleId } from './sampleIds'
import { trackWrite } from './topics'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  buildSettings.apiRoot = `${server.origin}/v1`
})
afterAll(() => server.stop())

const callsTo = (path: string) => server.standIn.calls.filter((call) => call.path === path)

async function signIn(fields = {}) {
  const user = server.standIn.world.addUser(fields)
  await storeTokens(server.standIn.world.issueTokens(user))
  return user
}

beforeEach(async () => {
  server.standIn.endTroubles()
  server.standIn.calls.length = 0
  useAccountStore.getState().clear()
  await signIn()
})

test('requests that meet an expired token share one refresh, including late ones', async () => {
  server.standIn.world.expireTokens()
  const letGo = server.standIn.hold('GET /handles', { status: 401 })
  const late = apiRequest('/handles')
  await letGo.reached
  const replies = [await apiRequest('/me'), await apiRequest('/auth/devices')]
  letGo()
  replies.push(await late)
  expect(replies).toMatchObject([{ user: {} }, { data: [] }, { data: expect.any(Array) }])
  expect(callsTo('/auth/refresh')).toHaveLength(1)
})

test('a response to another account’s token doesn’t affect the current session', async () => {
  const headers = { Authorization: 'Bearer dead' }
  await expect(apiRequest('/me', { headers })).rejects.toMatchObject({ status: 401 })
  server.standIn.trouble({ status: 401, body: { error: 'banned', at: 1, reason: 'spam', until: null, appeal_token: 'a' } })
  await expect(apiRequest('/me', { headers })).rejects.toMatchObject({ status: 401 })
  expect([hasSession(), useAccountStore.getState().banned, callsTo('/auth/refresh')]).toEqual([true, null, []])
})

const form = new FormData()
form.append('mentions[]', String(sampleId(2)))
test.each([
  ['the path', () => apiRequest(`/users/${sampleId(1)}/gifts`)],
  ['the JSON', () => apiRequest('/blocks', { method: 'POST', json: { user_id: sampleId(12), kind: 'block' }, fireAndForget: true })],
  ['a form', () => apiUpload('/posts', form, { idempotencyKey: 'k', changes: [] })],
])('a request with a sample in %s is refused without being sent', async (_, ask) => {
  const error = await ask().catch((reason) => reason)
  expect([isRefusal(error), failureOf(error), server.standIn.calls]).toEqual([true, 'account', []])
})

test('a number in a text isn’t mistaken for a sample', async () => {
  const json = { target_kind: 'user', target_id: '7', reason: 'scam', note: 'call me: 8264179350001' }
  await apiRequest('/reports', { method: 'POST', json, fireAndForget: true })
  expect(callsTo('/reports')).toHaveLength(1)
})

test('a POST repeated after a refresh has the same idempotency key, and a GET has none', async () => {
  server.standIn.world.expireTokens()
  await apiRequest('/me/totp/setup', { method: 'POST', fireAndForget: true })
  const [first, second] = callsTo('/me/totp/setup').map(({ headers }) => headers['idempotency-key'])
  expect(first).toBeTruthy()
  expect(second).toBe(first)

  server.standIn.world.expireTokens()
  await apiRequest('/me')
  expect(callsTo('/me').map(({ headers }) => headers['idempotency-key'])).toEqual([undefined, undefined])
})

test('a request whose response was lost runs once when it is repeated with its key', async () => {
  const user = await signIn({ me: { diamonds: 1000 } })
  server.standIn.trouble({ on: 'POST /me/handle', drop: 'after' })
  const buy = () => apiRequest('/me/handle', { method: 'POST', json: { handle: 'nova' }, changes: [], idempotencyKey: 'purchase' })
  await expect(buy()).rejects.not.toBeInstanceOf(ApiError)
  expect(await buy()).toEqual({ diamonds: 700 })
  expect(user.me.diamonds).toBe(700)
})

test.each([
  [500, true],
  [403, false],
])('a refresh answered with %i: tokens kept %s', async (status, kept) => {
  useSessionStore.getState().signIn('7', null, null, 'sara')
  server.standIn.world.expireTokens()
  server.standIn.trouble({ on: 'POST /auth/refresh', status })
  await expect(apiRequest('/me')).rejects.toMatchObject({ status: 401, code: 'unauthenticated' })
  expect(hasSession()).toBe(kept)
  expect(useSessionStore.getState().userId).toBe(kept ? '7' : null)
})

test('neither a lost refresh nor a proxy’s page signs the user out', async () => {
  server.standIn.world.expireTokens()
  server.standIn.trouble({ on: 'POST /auth/refresh', drop: 'after' })
  server.standIn.trouble({ on: 'POST /auth/refresh', status: 403, body: '<html>' })
  await expect(apiRequest('/me')).rejects.toThrow(ApiError)
  await expect(apiRequest('/me')).rejects.toThrow(ApiError)
  expect(await apiRequest('/me')).toHaveProperty('user')
})

describe('several browser tabs', () => {
  afterEach(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })

  /** A browser with a signed-in user whose token has just expired. */
  async function openTabs(locks?: unknown) {
    const entries = giveLocalStorage()
    vi.stubGlobal('navigator', { onLine: true, locks })
    const pair = server.standIn.world.issueTokens(server.standIn.world.addUser())
    entries.set('kv.token', pair.token)
    entries.set('kv.refresh', pair.refresh_token!)
    server.standIn.world.expireTokens()
    const openTab = async () => {
      vi.resetModules()
      const client = await import('./apiClient')
      const { buildSettings: settings } = await import('#/core/build/buildSettings')
      settings.apiRoot = `${server.origin}/v1`
      const { hasSession: isIn } = await import('#/core/session/tokens')
      return { ask: (options = {}) => client.apiRequest('/me', options), isIn }
    }
    return { entries, tabs: [await openTab(), await openTab()] as const }
  }

  test('the second tab uses the tokens that the first has received, because its own are no longer valid', async () => {
    const {
      tabs: [first, second],
    } = await openTabs()
    await first.ask()
    server.standIn.calls.length = 0
    await second.ask()
    expect(callsTo('/auth/refresh')).toEqual([])
  })

  test('without the lock API, the second tab waits for the first one’s refresh', async () => {
    const {
      entries,
      tabs: [first, second],
    } = await openTabs()
    const letGo = server.standIn.hold('POST /auth/refresh')
    const firstResponse = first.ask()
    await letGo.reached
    server.standIn.trouble({ on: 'POST /auth/refresh', status: 401 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const looks = vi.spyOn(entries, 'get')
    const late = second.ask({ timeout: 60_000 })
    // Once before it requests its own tokens, and once after that was refused.
    while (looks.mock.calls.filter(([key]) => key === 'kv.token').length < 2) await new Promise((resolve) => setImmediate(resolve))
    await vi.advanceTimersByTimeAsync(15_000)
    expect(second.isIn()).toBe(true)
    letGo()
    await firstResponse
    await vi.advanceTimersByTimeAsync(2000)
    expect(await late).toHaveProperty('user')
  })

  test('a tab doesn’t wait longer for the lock than for a response', async () => {
    const {
      tabs: [tab],
    } = await openTabs({ request: () => new Promise(() => {}) })
    await expect(tab.ask({ timeout: 1000 })).rejects.toMatchObject({ name: 'TimeoutError' })
    expect(tab.isIn()).toBe(true)
  })

  test('old tokens in full storage aren’t mistaken for another tab’s', async () => {
    const {
      entries,
      tabs: [tab],
    } = await openTabs()
    vi.spyOn(entries, 'set').mockImplementation(() => {
      throw new Error('full')
    })
    await tab.ask()
    server.standIn.world.expireTokens()
    expect(await tab.ask()).toHaveProperty('user')
  })
})

test.each([200, 403])('signing in during a refresh that ends with %i keeps the new tokens', async (status) => {
  const letGo = server.standIn.hold('POST /auth/refresh', { status, body: { token: 'of-the-guest', refresh_token: 'old' } })
  const refreshed = refreshTokens()
  await letGo.reached
  await signIn()
  const token = await getAccessToken()
  letGo()
  expect(await refreshed).toBe(true)
  expect(await getAccessToken()).toBe(token)
})

test('the client’s headers override the caller’s, except for the idempotency key', async () => {
  setClientHeaders({ deviceId: 'phone', appVersion: '2.1.0', model: '' })
  await apiRequest('/crash', {
    method: 'POST',
    changes: [],
    json: { events: [] },
    headers: { 'Idempotency-Key': 'mine', 'X-Device-Id': 'x' },
    idempotencyKey: 'option',
  })
  const { headers } = callsTo('/crash')[0]!
  expect(headers).toMatchObject({
    'idempotency-key': 'mine',
    'x-device-id': 'phone',
    'x-app-version': '2.1.0',
    'accept-language': 'fa',
    'content-type': 'application/json',
    authorization: `Bearer ${await getAccessToken()}`,
  })
  expect(headers).not.toHaveProperty('x-device-model')
})

test('an empty response is null, and a proxy’s page is an error', async () => {
  expect(await apiRequest('/crash', { method: 'POST', json: { events: [] }, fireAndForget: true })).toBeNull()
  server.standIn.trouble({ status: 200, body: ' <html>' })
  await expect(apiRequest('/me')).rejects.toThrow('api: no answer in the reply at /me')
})

test('a ban is stored with its appeal, and causes no token refresh', async () => {
  const until = Date.now() + 60_000
  const receiveBan = async (at: number, more = {}) => {
    server.standIn.trouble({ status: 401, body: { error: 'banned', at, reason: 'spam', until, appeal_token: 'a', ...more } })
    await expect(apiRequest('/me')).rejects.toThrow(ApiError)
    return useAccountStore.getState().banned
  }
  expect(await receiveBan(5)).toMatchObject({ at: 5, reason: 'spam', until, appealToken: 'a' })
  useAccountStore.getState().appealBan('why')
  expect(await receiveBan(5)).toMatchObject({ appeal: { body: 'why' } })
  expect(await receiveBan(5, { appeal: { status: 'rejected', reply: 'No' } })).toMatchObject({
    appeal: { status: 'rejected', reply: { en: 'No' } },
  })
  expect((await receiveBan(6))?.appeal).toBeFalsy()
  expect(callsTo('/auth/refresh')).toHaveLength(0)
})

test.each([
  ['without an end', null],
  ['whose stated end has passed', Date.now() - MINUTE],
])('a restriction %s is stored once, and explained for each thing that it refuses', async (_, until) => {
  const body = { error: 'sanctioned', sanction_id: 3, scope: 'post', reason: 'spam', until }
  server.standIn.trouble({ status: 403, times: 2, body })
  for (let k = 0; k < 2; k++) {
    useSanctionSheet.getState().close()
    await expect(apiRequest('/posts', { method: 'POST', changes: [] })).rejects.toThrow(ApiError)
    expect(useSanctionSheet.getState()).toMatchObject({ scope: 'post', sanction: { id: 3, endsAt: until } })
  }
  expect(useAccountStore.getState().sanctions).toHaveLength(1)
})

test('a restriction that only refuses what nobody waits for is stored, but doesn’t interrupt', async () => {
  useSanctionSheet.getState().close()
  server.standIn.trouble({ status: 403, body: { error: 'sanctioned', sanction_id: 4, scope: 'all', reason: 'spam', until: null } })
  await expect(apiRequest('/me/presence', { method: 'POST', fireAndForget: true })).rejects.toThrow(ApiError)
  expect(useSanctionSheet.getState().sanction).toBeNull()
  expect(useAccountStore.getState().sanctions).toMatchObject([{ id: 4 }])
})

test('a refused feature is disabled, and an unknown one changes nothing', async () => {
  const refuseFeature = (feature: string) => {
    server.standIn.trouble({ status: 403, body: { error: 'access', feature } })
    return expect(apiRequest('/me')).rejects.toThrow(ApiError)
  }
  await refuseFeature('games')
  expect(useAccessStore.getState().phone).toBeNull()
  await refuseFeature('chat')
  expect(useAccessStore.getState().phone).toEqual({ around: 'on', social: 'on', chat: 'off' })
})

test('a request times out after twenty seconds, or when the caller aborts it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (const [timeout, ms] of [
    [undefined, 20_000],
    [500, 500],
  ] as const) {
    const letGo = server.standIn.hold('GET /me')
    const call = apiRequest('/me', { timeout }).catch((error) => error.name)
    await letGo.reached
    vi.advanceTimersByTime(ms - 1)
    expect(await Promise.race([call, new Promise((resolve) => setImmediate(resolve, 'waits'))])).toBe('waits')
    vi.advanceTimersByTime(1)
    expect(await call).toBe('TimeoutError')
  }
  vi.useRealTimers()
})

test('a response that waits for a write doesn’t reach the next user', async () => {
  const letGo = server.standIn.hold('GET /me/tickets')
  const reading = apiRequest('/me/tickets', { reads: ['tickets'] }).catch((error) => error)
  await letGo.reached
  // Over the socket, a write doesn't notice at once that the user has left.
  let endWrite = () => {}
  void trackWrite(() => new Promise<void>((resolve) => (endWrite = resolve)), ['tickets'])
  letGo()
  await pause(100)
  await changeSession(() => {
    changeOwner('the next user')
    void storeTokens(server.standIn.world.issueTokens(server.standIn.world.addUser()))
  })
  expect(await reading).toBeInstanceOf(SessionEnded)
  endWrite()
})

test.each<[status: number, body: unknown, isNo: boolean]>([
  [400, null, true],
  [404, { error: 'not_found' }, true],
  [409, { error: 'owned' }, true],
  [413, null, true],
  [413, '<html>413 Request Entity Too Large</html>', true],
  [403, '<html>Sign in to our Wi-Fi</html>', false],
  [401, null, false],
  [408, null, false],
  [429, { error: 'too_many' }, false],
  [503, { error: 'busy' }, false],
])('%i with %j is a final refusal: %s', (status, body, isNo) => {
  expect(isRefusal(new ApiError(status, body))).toBe(isNo)
})

describe('requests with `once`', () => {
  const buy = (once?: true | string) => apiRequest('/me/totp/setup', { method: 'POST', changes: [], once })
  const keys = () => callsTo('/me/totp/setup').map(({ headers }) => headers['idempotency-key'])
  const dropReplies = (times: number) => server.standIn.trouble({ on: 'POST /me/totp/setup', drop: 'after', times })

  test('are repeated automatically if the response was lost, and then the balances are refreshed', async () => {
    const read = vi.fn()
    onResponseLost(read)
    await buy(true)
    dropReplies(1)
    await buy(true)
    await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(1))
    const [first, second, third] = keys()
    expect([first === second, second === third, keys().length]).toEqual([false, true, 3])
  })

  test('lose their key if another user signs in before the repetition', async () => {
    const letGo = server.standIn.hold('POST /me/totp/setup', { drop: 'after' })
    const call = buy(true).catch((error) => error)
    await letGo.reached
    await signIn()
    letGo()
    expect(await call).toBeInstanceOf(SessionEnded)
    await buy(true)
    expect(new Set(keys()).size).toBe(2)
  })

  test('keep their key when tapped again, but not for another purpose or much later', async () => {
    const user = await signIn()
    dropReplies(3)
    await expect(buy('mine')).rejects.toThrow()
    // The session ends, and the same user signs in again.
    await storeTokens()
    await storeTokens(server.standIn.world.issueTokens(user))
    await buy()
    await buy('mine')
    await buy('mine')
    expect(new Set(keys().slice(0, 3)).size).toBe(1)
    expect([keys()[4], new Set(keys()).size]).toEqual([keys()[0], 3])

    server.standIn.calls.length = 0
    dropReplies(3)
    await expect(buy(true)).rejects.toThrow()
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
    await buy(true)
    vi.useRealTimers()
    expect(new Set(keys()).size).toBe(2)
  })

  test('are made again after the user has undone them', async () => {
    const user = await signIn()
    const choose = (tc: string, once?: true) => apiRequest('/games/chess/settings', { method: 'PUT', json: { tc }, changes: [], once })
    server.standIn.trouble({ on: 'PUT /games/chess/settings', drop: 'after', times: 3 })
    await expect(choose('blitz', true)).rejects.toThrow()
    await choose('rapid')
    await choose('blitz', true)
    expect(gameSettings(server.standIn.world, user, 'chess')).toMatchObject({ tc: 'blitz' })
  })

  test('are continued although another one was made meanwhile, such as the invitation of somebody else', async () => {
    await signIn()
    const [reza, mina] = [server.standIn.world.addUser(), server.standIn.world.addUser()]
    const invite = ({ id }: { id: number }) =>
      apiRequest('/games/invites', { method: 'POST', changes: [], json: { user_id: id, game: 'chess' }, once: true })
    server.standIn.trouble({ on: 'POST /games/invites', drop: 'after', times: 3 })
    await expect(invite(reza)).rejects.toThrow()
    await invite(mina)
    expect(await invite(reza)).toMatchObject({ data: { game: 'chess' } })
  })

  test.each([
    ['PUT', '/games/chess/settings', { tc: 'blitz' }, { tc: 'rapid' }],
    ['PATCH', '/me/settings', { theme: 'dark', locale: 'en' }, { theme: 'light' }],
  ] as const)('are repeated before a later %s to the same address, and don’t undo it', async (method, path, first, second) => {
    const user = await signIn()
    const letGo = server.standIn.hold(`${method} ${path}`, { status: 503 })
    const early = apiRequest(path, { method, json: first, changes: [] })
    await letGo.reached
    const late = apiRequest(path, { method, json: second, changes: [] })
    letGo()
    await Promise.all([early, late])
    const held = method === 'PUT' ? gameSettings(server.standIn.world, user, 'chess') : user.me.settings
    expect(held).toMatchObject({ ...first, ...second })
  })

  const chooseTime = (tc: string, signal?: AbortSignal) =>
    apiRequest('/games/chess/settings', { method: 'PUT', json: { tc }, changes: [], signal })

  test('wait for earlier changes, also if one between them was abandoned', async () => {
    const user = await signIn()
    const letGo = server.standIn.hold('PUT /games/chess/settings', { status: 503 })
    const first = chooseTime('blitz')
    await letGo.reached
    const abort = new AbortController()
    const abandoned = chooseTime('bullet', abort.signal)
    const last = chooseTime('rapid')
    abort.abort()
    await expect(abandoned).rejects.toMatchObject({ name: 'AbortError' })
    letGo()
    await Promise.all([first, last])
    expect(gameSettings(server.standIn.world, user, 'chess')).toMatchObject({ tc: 'rapid' })
    expect(callsTo('/games/chess/settings')).toHaveLength(3)
  })

  test('have the whole time for themselves after they have waited', async () => {
    await signIn()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
    const holds = ['blitz', 'rapid', 'bullet'].map(() => server.standIn.hold('PUT /games/chess/settings'))
    const replies = ['blitz', 'rapid', 'bullet'].map((tc) => chooseTime(tc))
    for (const letGo of holds) {
      await letGo.reached
      vi.advanceTimersByTime(8000)
      letGo()
    }
    await Promise.all(replies)
    vi.useRealTimers()
  })
})
