import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { useProfileStore } from '#/account/profileStore'
import { refreshMe, resyncSession } from '#/core/net/resync'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { keepSessionInSync, syncSession } from './sessionSync'

const { script, signIn } = claimStandIn()

beforeAll(() => keepSessionInSync())
beforeEach(async () => {
  await syncSession()
  useCountsStore.setState({ counts: null })
})

test('the network returns while a failing run still waits, and the account is read after all', async () => {
  await signIn()
  await script('trouble', { on: 'GET /app/bootstrap', delayMs: 200, status: 503 })
  const failing = syncSession()
  dispatchEvent(new Event('online'))
  await failing
  expect(useCountsStore.getState().counts).toBeNull()
  await vi.waitFor(() => expect(useCountsStore.getState().counts).not.toBeNull())
})

test('a late answer about the account before changes nothing', async () => {
  await signIn()
  await syncSession()
  await script('trouble', { on: 'GET /me', delayMs: 300 })
  const late = refreshMe()
  await new Promise((resolve) => setTimeout(resolve, 50))
  const next = await signIn()
  await resyncSession()
  await late
  expect(useProfileStore.getState().forUser).toBe(next)
})
