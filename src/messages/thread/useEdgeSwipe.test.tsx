/*
 * Drives the hook in a real browser with synthetic pointer events, once for a completed swipe and
 * once with the history entry swapped before the hook's timer fires.
 */
import { useRef } from 'react'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useEdgeSwipe } from './useEdgeSwipe'

const leave = vi.fn()
function Thread() {
  const screen = useRef<HTMLDivElement>(null)
  useEdgeSwipe(screen, leave)
  return <div ref={screen} data-testid="thread" style={{ height: 300 }} />
}

test.each([
  ['leaves the conversation', null, 1],
  ['does nothing if a link has led elsewhere by then', 'another place', 0],
])('a swipe from the edge %s', async (_, key, times) => {
  leave.mockClear()
  const { getByTestId } = await render(<Thread />)
  const thread = getByTestId('thread').element() as HTMLElement
  const dispatchPointer = (type: string, clientX: number) =>
    thread.dispatchEvent(new PointerEvent(type, { isPrimary: true, pointerId: 5, clientX, clientY: 100, bubbles: true }))
  dispatchPointer('pointerdown', 4)
  dispatchPointer('pointermove', innerWidth - 10)
  dispatchPointer('pointerup', innerWidth - 10)
  // The release handler writes this transform synchronously, so no frame has to pass first.
  expect(thread.style.transform).toBe(`translateX(${innerWidth}px)`)
  // Changes the key that the hook captured on release, as a navigation would.
  if (key) history.replaceState({ key }, '')
  await new Promise((resolve) => setTimeout(resolve, 250))
  expect(leave).toHaveBeenCalledTimes(times)
  // The hook puts the page back instead of leaving it shifted out of sight.
  if (key) expect(thread.style.transform).toBe('')
  history.replaceState(null, '')
})
