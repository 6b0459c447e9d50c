import { expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { catchRethrownBugs } from '#/lib/rethrowBug.testing'
import { usePurchase } from './usePurchase'

vi.mock('../recheckPurchase', () => ({ recheckPurchase: vi.fn() }))

test('a bug during a purchase is reported, and nobody reads that nothing was paid', async () => {
  const bugs = catchRethrownBugs()
  const bug = new TypeError('Cannot read properties of undefined')
  const pick = {}
  const { result } = await renderHook(() => usePurchase(pick, vi.fn()))
  await result.current.runPurchase('buy', () => Promise.reject(bug))
  await vi.waitFor(() => expect(result.current).toMatchObject({ phase: 'idle', isUnsure: true }))
  expect(bugs).toEqual([bug])
})
