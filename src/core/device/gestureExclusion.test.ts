import { expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

test('edge swipes belong to the game, except while a sheet is open', async () => {
  const shell = startOnPhone({ GestureExclusion: { set: { delay: 5 } } })
  const { holdGestureExclusion, suspendGestureExclusion } = await import('./gestureExclusion')
  const states = () => shell.calls.map(({ options }) => (options as { on: boolean }).on)
  holdGestureExclusion(false)
  const leave = holdGestureExclusion(true)
  const leaveOther = holdGestureExclusion(true)
  const close = suspendGestureExclusion()
  leave()
  leave()
  close()
  // One call after another: a slow phone must not end in an older state.
  await vi.waitFor(() => expect(states()).toEqual([true, false, true]))
  leaveOther()
  await vi.waitFor(() => expect(states()).toEqual([true, false, true, false]))
})

test('a browser has no such gesture', async () => {
  startInBrowser()
  const { holdGestureExclusion } = await import('./gestureExclusion')
  expect(() => holdGestureExclusion(true)()).not.toThrow()
})
