import type { PointerEvent } from 'react'
import { expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { useTaps } from './useTaps'

test.each([
  { what: 'one double tap', apart: 100, single: 0, double: 1 },
  { what: 'two taps', apart: 300, single: 2, double: 0 },
])('on a busy page, two touches with $apart ms between them are $what', async ({ apart, single, double }) => {
  const [onTap, onDoubleTap] = [vi.fn(), vi.fn()]
  const { result } = await renderHook(() => useTaps({ onTap, onDoubleTap }))
  // No timer runs between them.
  for (const timeStamp of [1000, 1000 + apart]) {
    const event = { clientX: 9, clientY: 9, isPrimary: true, timeStamp } as PointerEvent
    result.current.onPointerDown(event)
    result.current.onPointerUp(event)
  }
  await vi.waitFor(() => expect([onTap.mock.calls.length, onDoubleTap.mock.calls.length]).toEqual([single, double]))
})
