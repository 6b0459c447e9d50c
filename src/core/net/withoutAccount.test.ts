import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from './apiClient'
import { failureOf } from './failure'
import { storeTokens } from './tokens'
import { countsLocally, fromServer, hasOnlySamples, orSamples } from './withoutAccount'

beforeEach(() => storeTokens())

test('without an account, no request is made and samples show', async () => {
  const ask = vi.fn(async () => 'answer')
  expect(await fromServer('otherwise', ask, () => 'failed')).toBe('otherwise')
  expect(ask).not.toHaveBeenCalled()
  expect([hasOnlySamples(), countsLocally(), orSamples(null, () => ['sample'])]).toEqual([true, true, ['sample']])
})

test('with an account, the server’s data shows, or the failure’s own result', async () => {
  await storeTokens({ token: 'a' })
  const fails = () => Promise.reject(new Error('lost'))
  expect(await fromServer('otherwise', async () => 'answer')).toBe('answer')
  expect(await fromServer('otherwise', fails)).toBe('otherwise')
  expect(await fromServer('otherwise', fails, (error) => String(error))).toBe('Error: lost')
  expect([hasOnlySamples(), countsLocally(), orSamples(null, () => ['sample'])]).toEqual([false, false, []])
})

test('without an account, only calls for anyone leave the phone', async () => {
  const sent = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ ok: true }))
  const error = await apiRequest('/me/wallet').catch((thrown) => thrown)
  expect([failureOf(error), sent.mock.calls.length]).toEqual(['account', 0])
  expect(await apiRequest('/app/bootstrap')).toEqual({ ok: true })
  sent.mockRestore()
})
