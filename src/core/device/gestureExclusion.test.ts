import { expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

test('the game gets swipes from the screen’s edge, except while a sheet is open', async () => {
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
  // Calls run one after another, so that a slow phone ends in the latest state.
  await vi.waitFor(() => expect(states()).toEqual([true, false, true]))
  leaveOther()
  await vi.waitFor(() => expect(states()).toEqual([true, false, true, false]))
})

test('a browser has no such gesture', async () => {
  startInBrowser()
  const { holdGestureExclusion } = await import('./gestureExclusion')
  expect(() => holdGestureExclusion(true)()).not.toThrow()
})
