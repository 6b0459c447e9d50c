import { expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { recallScroll, rememberScroll, useCoverShell, useShellCovered } from './navigation'

test('the shell is covered until the last screen over it has gone', async () => {
  const { result } = await renderHook(useShellCovered)
  const first = await renderHook(() => useCoverShell())
  const second = await renderHook((active?: boolean) => useCoverShell(active), { initialProps: true })
  await first.unmount()
  expect(result.current).toBe(true)
  await second.rerender(false)
  expect(result.current).toBe(false)
})

test('a scroll position is kept for three seconds', () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000)
  rememberScroll('/u/7', 420)
  now.mockReturnValue(4000)
  expect(recallScroll('/u/7')).toBe(420)
  now.mockReturnValue(4001)
  expect(recallScroll('/u/7')).toBeNull()
  now.mockReturnValue(1000)
  expect(recallScroll('/u/7')).toBeNull()
  now.mockRestore()
})
