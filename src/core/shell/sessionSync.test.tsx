import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { useProfileStore } from '#/account/profileStore'
import { refreshMe, resyncSession } from '#/core/net/resync'
import { useSessionStore } from '#/core/net/sessionStore'
import { storeTokens } from '#/core/net/tokens'
import { keepSessionInSync, syncSession } from './sessionSync'

const post = async (path: string, body: object = {}) => {
  const headers = { 'Content-Type': 'application/json' }
  const reply = await fetch(`/v1${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
  return reply.status === 204 ? null : reply.json()
}

/** A new account on this device; gives its id. */
async function signIn(): Promise<string> {
  const { user, ...pair } = await post('/auth/guest', { device_id: crypto.randomUUID() })
  await storeTokens(pair)
  useSessionStore.setState({ userId: String(user.id) })
  return String(user.id)
}

beforeAll(() => keepSessionInSync())
beforeEach(async () => {
  await syncSession()
  useCountsStore.setState({ counts: null })
})

test('the network returns while a failing run still waits, and the account is read after all', async () => {
  await signIn()
  await post('/dev/trouble', { on: 'GET /app/bootstrap', delayMs: 200, status: 503 })
  const failing = syncSession()
  dispatchEvent(new Event('online'))
  await failing
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('a late answer about the account before changes nothing', async () => {
  await signIn()
  await syncSession()
  await post('/dev/trouble', { on: 'GET /me', delayMs: 300 })
  const late = refreshMe()
  await new Promise((resolve) => setTimeout(resolve, 50))
  const next = await signIn()
  await resyncSession()
  await late
  expect(useProfileStore.getState().forUser).toBe(next)
})
