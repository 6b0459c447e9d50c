import { expect, onTestFinished, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import type { Person } from '#/people/person'
import { useCardGift } from './useCardGift'

test('the suggested gift changes only while its tab is open', async () => {
  const before = location.href
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => {
    vi.useRealTimers()
    history.replaceState(null, '', before)
  })
  history.replaceState(null, '', '/post/7')
  const { result, act } = await renderHook(() => useCardGift({ id: 7 } as Person))
  const first = result.current!.id
  await act(() => vi.advanceTimersToNextTimer())
  expect(result.current!.id).toBe(first)
  history.replaceState(null, '', '/')
  await act(() => vi.advanceTimersToNextTimer())
  expect(result.current!.id).not.toBe(first)
})
