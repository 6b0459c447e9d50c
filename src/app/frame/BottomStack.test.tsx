/*
 * Tests in a real browser, with the real style sheet, where the bottom stack appears and how much
 * room pages leave for it. The `App` helper switches messages, a screen and a sheet on or off
 * through its props, and the test rerenders it step by step. Positions are measured from layout,
 * and visibility by asking which element lies at a point.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { BottomStack } from './BottomStack'
import { StackSlot } from './StackSlot'
import '#/ui/theme.css'

/**
 * The button sits on the page's bottom inset, so its lower edge shows where the page's content
 * ends.
 */
const Page = ({ name, overTabs }: { name: string; overTabs?: boolean }) => (
  <div className="ends-above-stack fixed inset-0 bg-bg">
    <button type="button" className="absolute bottom-[var(--kv-safe-bottom)]">
      {name}’s foot
    </button>
    <StackSlot overTabs={overTabs} />
  </div>
)

/**
 * The wrappers stay mounted even when their message is absent, so an empty wrapper must take no
 * room in the stack.
 */
const App = ({ told, screen, sheet }: { told: string[]; screen?: boolean; sheet?: boolean }) => (
  <>
    <Page name="tab" overTabs />
    {screen && <Page name="screen" />}
    {sheet && <div className="fixed inset-0 z-50 bg-surface">sheet</div>}
    <BottomStack>
      {['voice', 'upload', 'update'].map((name) => (
        <div key={name}>{told.includes(name) && <p className="pointer-events-auto h-10">{name}</p>}</div>
      ))}
    </BottomStack>
  </>
)

const box = (text: string) => page.getByText(text, { exact: true }).element().getBoundingClientRect()
/**
 * An element counts as seen if it is the topmost one 4 px inside its corner. The messages need
 * `pointer-events-auto` for this, because `elementFromPoint` skips elements that ignore the
 * pointer.
 */
const isSeen = (text: string) => {
  const element = page.getByText(text, { exact: true }).element()
  const { left, top } = element.getBoundingClientRect()
  return document.elementFromPoint(left + 4, top + 4) === element
}

test('elements at the bottom edge are stacked on the top page, whose content ends above them', async () => {
  const { rerender } = await render(<App told={['voice', 'upload']} />)
  // The first child is the lowest: `voice` lies at the edge and `upload` above it.
  const isStacked = () => box('upload').bottom <= box('voice').top && isSeen('voice') && isSeen('upload')
  // Polled, because the stack's height reaches the page through a `ResizeObserver`, after the
  // render.
  await expect.poll(() => box('tab’s foot').bottom <= innerHeight - (box('voice').bottom - box('upload').top)).toBe(true)
  expect(isStacked()).toBe(true)

  await rerender(<App told={['voice', 'upload']} screen />)
  expect([isStacked(), box('screen’s foot').bottom <= box('upload').top]).toEqual([true, true])
  await rerender(<App told={['voice', 'upload']} screen sheet />)
  expect(isSeen('upload')).toBe(false)

  // Shrinking is written only once the user is idle, so the foot may return to the window's edge
  // with a delay.
  await rerender(<App told={[]} />)
  await expect.poll(() => box('tab’s foot').bottom).toBe(innerHeight)
})
