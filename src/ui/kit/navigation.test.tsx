import { MemoryRouter, useNavigate } from 'react-router'
import { expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { recallScroll, rememberScroll, useCloseOnLeave, useCoverShell, useShellCovered } from './navigation'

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

test('a sheet of the whole app makes way for the screen that somebody goes on to', async () => {
  const close = vi.fn()
  const { result, rerender, act } = await renderHook(
    (open?: boolean) => {
      useCloseOnLeave(open === true, close)
      return useNavigate()
    },
    { wrapper: MemoryRouter, initialProps: false },
  )
  const go = (path: string, replace = false) => act(() => result.current(path, { replace }))
  await go('/explore')
  await rerender(true)
  await go('/explore?q=tea')
  await go('/', true)
  expect(close).not.toHaveBeenCalled()
  await go('/messages/5')
  expect(close).toHaveBeenCalledOnce()
})
