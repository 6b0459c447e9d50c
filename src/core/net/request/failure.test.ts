import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { readList } from '#/lib/readFields'
import type { Trouble } from '../../../../dev/server/standIn'
import { startStandIn } from '../../../../dev/server/standIn'
import { apiRequest } from './apiClient'
import { ApiError } from './apiErrors'
import { failureOf, mayHaveSucceeded } from './failure'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  await server.signIn()
})
afterAll(() => server.stop())

const loginPage = '<html>Sign in to our Wi-Fi</html>'
const fails = async (call: Promise<unknown>) => failureOf(await call.catch((error) => error))

test.each<[Trouble, string]>([
  [{ drop: 'before' }, 'offline'],
  [{ status: 200, body: loginPage }, 'offline'],
  [{ status: 403, body: loginPage }, 'offline'],
  [{ status: 500 }, 'server'],
  [{ status: 502, body: '<html>Bad Gateway</html>' }, 'server'],
  [{ status: 429, body: { error: 'too_many' } }, 'busy'],
  [{ status: 503 }, 'busy'],
  [{ status: 403, body: { error: 'sanctioned', sanction_id: 1 } }, 'restricted'],
  [{ status: 403, body: { error: 'access', feature: 'social' } }, 'restricted'],
  [{ status: 403, body: { error: 'forbidden' } }, 'refused'],
  [{ status: 404 }, 'refused'],
])('%j is reported as %s', async (error, why) => {
  server.standIn.endTroubles()
  server.standIn.trouble({ on: 'GET /posts', ...error })
  expect(await fails(apiRequest('/posts'))).toBe(why)
  server.standIn.trouble({ on: 'POST /me/totp/setup', times: 3, ...error })
  expect(await fails(apiRequest('/me/totp/setup', { method: 'POST', changes: [] }))).toBe(why)
})

test('a response without its list is the server’s fault', () => {
  expect(() => readList(null, 'string')).toThrow(expect.toSatisfy((error) => failureOf(error) === 'server'))
})

test('a write whose answer was lost may have been executed, one that was refused or never sent not', () => {
  const afterLoss = Object.assign(new ApiError(409, null), { isRepeated: true })
  expect([new Error('network'), new ApiError(500, null), afterLoss].map(mayHaveSucceeded)).toEqual([true, true, true])
  const unsent = new ApiError(401, { error: 'account' })
  expect([new ApiError(409, null), new ApiError(429, null), unsent].map(mayHaveSucceeded)).toEqual([false, false, false])
})

test('a request that never left the phone counts as not executed, unless an earlier attempt may have arrived', async () => {
  server.standIn.endTroubles()
  const tap = () => apiRequest('/me/totp/setup', { method: 'POST', changes: [], once: true }).catch((error) => error)
  const line = { onLine: false }
  const online = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => void vi.unstubAllGlobals())
  onTestFinished(() => online.mockRestore())
  vi.stubGlobal('navigator', line)
  online.mockRejectedValue(new TypeError('Failed to fetch'))
  const errors = [await tap(), await tap()]
  expect(errors.map((error) => [mayHaveSucceeded(error), failureOf(error)])).toEqual([
    [false, 'offline'],
    [false, 'offline'],
  ])
  line.onLine = true
  expect(mayHaveSucceeded(await tap())).toBe(true)
  line.onLine = false
  expect(mayHaveSucceeded(await tap())).toBe(true)
})
