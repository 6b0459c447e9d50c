/*
 * Checks on a mocked clock that a position lasts exactly 3000 ms.
 */
import { expect, test, vi } from 'vitest'
import { recallScroll, rememberScroll } from './keptScroll'

test('a scroll position is remembered for three seconds', () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000)
  rememberScroll('/u/7', 420)
  now.mockReturnValue(4000)
  expect(recallScroll('/u/7')).toBe(420)
  now.mockReturnValue(4001)
  expect(recallScroll('/u/7')).toBeNull()
  // Back at 1000, the entry would be fresh again; null shows that the late read deleted it.
  now.mockReturnValue(1000)
  expect(recallScroll('/u/7')).toBeNull()
  now.mockRestore()
})
