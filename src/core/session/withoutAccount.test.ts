/*
 * Checks what is shown and what is sent with and without a session, which `storeTokens` switches
 * on and off.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/request/apiClient'
import { failureOf } from '#/core/net/request/failure'
import { storeTokens } from './tokens'
import { orSamples } from './withoutAccount'

beforeEach(() => storeTokens())

test('samples show only without an account', async () => {
  expect(orSamples(null, () => ['sample'])).toEqual(['sample'])
  await storeTokens({ token: 'a' })
  // With a token, null rows mean that the answer hasn't arrived yet, so the list is empty.
  expect(orSamples(null, () => ['sample'])).toEqual([])
})

test('without an account, only calls for anyone leave the phone', async () => {
  const sent = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ ok: true }))
  const error = await apiRequest('/me/wallet').catch((thrown) => thrown)
  // Zero calls prove that the request was refused before `fetch`, not by the server.
  expect([failureOf(error), sent.mock.calls.length]).toEqual(['account', 0])
  for (const path of ['/app/bootstrap', '/gifs/topics']) expect(await apiRequest(path)).toEqual({ ok: true })
  sent.mockRestore()
})
