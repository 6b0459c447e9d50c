/*
 * Renders fixed boxes in a browser and records the name each one reports through `useImpression`.
 * The hook needs time before it reports, so the tests poll the recorded calls instead of reading
 * them once.
 */
import { type CSSProperties, useRef } from 'react'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { InFrontContext } from '#/core/device/inFront'
import { useImpression } from './useImpression'

interface CardProps {
  name: string | null
  onShown: (name: string | null) => void
  style?: CSSProperties
}

function Card({ name, onShown, style }: CardProps) {
  const box = useRef<HTMLDivElement>(null)
  useImpression(box, name, () => onShown(name))
  return <div ref={box} style={{ position: 'fixed', left: 0, top: 0, width: 80, height: 80, ...style }} />
}

/**
 * Its 90 px cover the whole 80 px card in the corner, but not the cards that start at 100.
 */
const Cover = () => <div style={{ position: 'fixed', left: 0, top: 0, width: 90, height: 90, background: 'black' }} />

test('only what the user can see counts as shown, and only once', async () => {
  const count = vi.fn()
  const screen = (isCovered: boolean, name = 'covered') => (
    <>
      <Card name={name} onShown={count} />
      <InFrontContext value={false}>
        <Card name="behind another tab" onShown={count} style={{ left: 100 }} />
      </InFrontContext>
      <Card name="further down" onShown={count} style={{ top: '150vh' }} />
      <Card name={null} onShown={count} style={{ top: 100 }} />
      {isCovered && <Cover />}
      <Card name="in sight" onShown={count} style={{ left: 100, top: 100 }} />
    </>
  )
  const { rerender } = await render(screen(true))
  // The full list in order is compared, so a repeated or unwanted name fails the next poll too.
  const counted = () => count.mock.calls.flat()
  await expect.poll(counted).toEqual(['in sight'])
  await rerender(screen(false))
  await expect.poll(counted).toEqual(['in sight', 'covered'])
  // The same box stays mounted, and its new name alone makes it count again.
  await rerender(screen(false, 'the next card'))
  await expect.poll(counted).toEqual(['in sight', 'covered', 'the next card'])
})

test('nothing counts as shown on a locked phone', async () => {
  const count = vi.fn()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await render(<Card name="one" onShown={count} />)
  // The observer has found the element, and the hook checks again and again whether the page is visible.
  await expect.poll(() => hidden.mock.calls.length).toBeGreaterThan(6)
  // Checks come at once and then every 250 ms, so seven of them span 1500 ms, more than the second
  // needed.
  expect(count).not.toHaveBeenCalled()
  hidden.mockRestore()
  await expect.poll(() => count.mock.calls.length).toBe(1)
})
