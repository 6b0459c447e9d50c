/*
 * Runs the sheet in a real browser and checks what a user would notice: its position, the focus,
 * what screen readers find and what a touch hits. Many tests mount `Page` through `openSheet`,
 * which returns only once the sheet is at rest, so positions measured afterwards can be compared.
 * They then drag with a simulated finger, press keys, or imitate the on-screen keyboard with CSS
 * variables on the root element and a `kv:keyboard` event. These variables and the `playSfx` mock
 * outlive a test: `beforeEach` resets `--kv-vh` and the recorded calls, so a test that sets
 * another variable has to remove it.
 */
import { type ReactNode, useLayoutEffect, useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { playSfx } from '#/core/sound/sfx'
import '#/ui/theme.css'
import { PlainButton } from '../buttons/PlainButton'
import { Wheel } from '../fields/Wheel'
import { Scroller } from '../scrolling/Scroller'
import { swipe, tap, touch } from '../taps/finger.testing'
import { Sheet } from './Sheet'
import { SheetSound } from './SheetSound'

vi.mock('#/core/sound/sfx', () => ({ playSfx: vi.fn() }))
beforeEach(() => {
  vi.mocked(playSfx).mockClear()
  // The sheet computes its size limits from this variable. Setting it before each test also undoes
  // the screen heights that earlier tests have tried.
  document.documentElement.style.setProperty('--kv-vh', `${innerHeight}px`)
})

/**
 * `Sheet` doesn't export its props type, so it is derived from the function. Partial, because
 * `Page` has defaults for the required ones.
 */
type Props = Partial<Parameters<typeof Sheet>[0]>

/**
 * The props are spread last, so a test can replace `open` and `onClose` and control the sheet
 * itself. Otherwise the sheet closes as soon as it asks to.
 */
function Page(props: Props) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        open
      </button>
      <Sheet title="Sheet" open={open} onClose={() => setOpen(false)} {...props} />
    </>
  )
}

const dialog = (name = 'Sheet') => page.getByRole('dialog', { name })
/**
 * Rounded, because layout and transforms can give fractions of a pixel, which would break the
 * exact comparisons.
 */
const top = () => Math.round(dialog().element().getBoundingClientRect().top)
const height = () => Math.round(dialog().element().getBoundingClientRect().height)
/** The heading moves with the panel and does not scroll. */
const grip = () => dialog().getByRole('heading').element()
const rows = Array.from({ length: 60 }, (_, k) => <p key={String(k)}>row {k}</p>)

const frame = () => new Promise(requestAnimationFrame)
/** Waits until the sheet has stopped. A busy machine may draw no frames for a while, so running animations are checked too. */
async function waitUntilStill(): Promise<void> {
  // Starts at the layer, not at the dialog, because the backdrop and the wrapper around the dialog
  // are animated too.
  const moving = () => dialog().element().closest('[data-layer]')!.getAnimations({ subtree: true })
  await expect
    .poll(async () => {
      // The sheet counts as still if nothing is animated and its upper edge is the same two frames
      // later. The second condition notices movement that doesn't come from a browser animation.
      const before = top()
      await frame()
      await frame()
      return moving().length === 0 && top() === before
    })
    .toBe(true)
}

async function openSheet(props: Props = {}) {
  await render(<Page {...props} />)
  // With `open: true` the sheet is there from the first render, and its modal layer would be in
  // the way of the button.
  if (!props.open) await page.getByRole('button', { name: 'open' }).click()
  await expect.element(dialog()).toBeVisible()
  await waitUntilStill()
}

/**
 * The dialog stays in the document until its exit animation has ended, so this has to retry
 * instead of looking once.
 */
const closed = () => expect.element(dialog()).not.toBeInTheDocument()

// Neither speed nor distance decides alone. 150 px close the sheet in a flick, but not in 600 ms.
// A flick of 60 px is too short, while 300 px are enough even in 900 ms.
test.for([
  { by: 150, ms: 600, closes: false },
  { by: 150, ms: 0, closes: true },
  { by: 60, ms: 0, closes: false },
  { by: 300, ms: 900, closes: true },
])('a drag down by $by px in $ms ms: closes $closes', async ({ by, ms, closes }) => {
  await openSheet({ size: 0.6 })
  const place = top()
  await swipe(grip(), by, ms)
  if (closes) {
    await closed()
  } else {
    await waitUntilStill()
    expect(top()).toBe(place)
  }
})

test('follows the finger, and returns if the caller keeps it open', async () => {
  const onClose = vi.fn()
  await openSheet({ size: 0.6, open: true, onClose })
  const place = top()
  const finger = await touch(grip())
  await finger.move(0, 100)
  await finger.move(0, 200)
  // The finger is still down here: after 200 px, the sheet is 200 * 0.35 = 70 px below its place.
  await expect.poll(top).toBe(place + 200 * 0.35)
  await finger.move(0, 260)
  await finger.lift()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  // `onClose` is a mock that leaves `open` true, so the sheet has to come back by itself after
  // asking to close.
  await expect.poll(top).toBe(place)
})

test('a double tap next to the sheet closes it only once', async () => {
  const onClose = vi.fn()
  const sheet = (open: boolean) => <Sheet title="Sheet" open={open} onClose={onClose} />
  const { rerender } = await render(sheet(true))
  // Set only now because `rerender` doesn't exist before the first render. From here on, the first
  // tap really starts the exit.
  onClose.mockImplementation(() => rerender(sheet(false)))
  await waitUntilStill()
  const scrim = page.getByRole('button', { name: 'Close' }).element()
  // The second tap comes 150 ms after the first, while the backdrop is still there for the exit
  // animation. It has to be swallowed, without a second call of `onClose`.
  await tap(scrim, (await tap(scrim)) + 150)
  await closed()
  expect(onClose).toHaveBeenCalledOnce()
})

test('a focused text field stays visible above the keyboard', async () => {
  const root = document.documentElement.style
  await openSheet({ children: Array.from({ length: 12 }, (_, k) => <input key={String(k)} aria-label={`field ${k}`} className="h-12" />) })
  const field = page.getByRole('textbox', { name: 'field 11' }).element() as HTMLElement
  field.focus()
  // The variable lifts the panel above the keyboard, and the event makes the sheet scroll the
  // focused field into view. The variable comes first, so that the scrolling works with the
  // reduced space.
  root.setProperty('--kv-kb', '500px')
  dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open: true } }))
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThan(innerHeight - 500)
  // `beforeEach` doesn't reset this variable. If it stayed, the sheets of later tests would sit
  // 500 px too high.
  root.removeProperty('--kv-kb')
})

test('a drag on a scrolled list scrolls it; at the top of the list, it moves the sheet', async () => {
  await openSheet({ size: 0.6, children: rows })
  const place = top()
  const list = dialog().getByText('row 5', { exact: true }).element()
  const scroller = list.parentElement!
  scroller.scrollTop = 60
  // The drag is longer than the 60 px the list is scrolled by. Even so, a drag that starts on a
  // scrolled list must not pass on to the sheet.
  await swipe(list, 90, 200)
  await waitUntilStill()
  expect(top()).toBe(place)
  scroller.scrollTop = 0
  await swipe(list, 150)
  await closed()
})

test('a drag on a wheel turns only the wheel, even beyond its first row', async () => {
  const items = Array.from({ length: 20 }, (_, k) => ({ value: k, label: `value ${k}` }))
  await openSheet({ size: 0.6, children: <Wheel label="wheel" items={items} value={0} onChange={() => {}} /> })
  const place = top()
  // The wheel is at its first value, so a drag down has nothing left to turn. On a plain list at
  // its top, 150 px already close the sheet.
  await swipe(dialog().getByRole('listbox').element(), 250)
  await waitUntilStill()
  expect(top()).toBe(place)
})

/**
 * Blocks the main thread for 250 ms before the first paint, then reports the next frame. An
 * animation whose clock ran during that time would already be well under way by then.
 */
function Heavy({ onFrame }: { onFrame: () => void }) {
  useLayoutEffect(() => {
    const until = performance.now() + 250
    while (performance.now() < until);
    requestAnimationFrame(onFrame)
  }, [onFrame])
  return <p style={{ height: 400 }}>heavy</p>
}

test('shows the whole opening animation, however long its content keeps the phone busy', async () => {
  let first = 0
  const measureTop = () => {
    first = top()
  }
  await openSheet({ children: <Heavy onFrame={measureTop} /> })
  // In the first frame, the panel must still be almost entirely below the screen. `first` starts
  // at 0, so the test also fails if the frame callback never ran.
  expect(first).toBeGreaterThan(innerHeight - 30)
})

test('hides the page behind it from screen readers, except for announcements', async () => {
  const opener = page.getByRole('button', { name: 'open' })
  await render(<p data-heard>a notice</p>)
  await openSheet()
  // Role queries skip whatever is hidden from screen readers. The button is still in the document,
  // but must not be found.
  expect(opener.query()).toBeNull()
  expect(page.getByText('a notice').element().closest('[aria-hidden]')).toBeNull()
  await userEvent.keyboard('{Escape}')
  await closed()
  expect(opener.query()).not.toBeNull()
})

test('a horizontal drag doesn’t move the sheet', async () => {
  await openSheet({ size: 0.6 })
  const place = top()
  const finger = await touch(grip())
  // The first move is mostly sideways, which settles the direction. The 90 px down in the second
  // one must then have no effect.
  await finger.move(60, 8)
  await finger.move(120, 90)
  // Measured before the finger lifts, because a released sheet could return to its place and hide
  // that it had moved.
  await waitUntilStill()
  expect(top()).toBe(place)
  await finger.lift()
})

test('rests at several heights, and reopens at the requested one', async () => {
  await openSheet({ detents: [0.42, 0.9], openAt: 1, children: rows })
  // The fractions apply to the screen height minus 8 px. A screen of 808 px gives 0.42 * 800 = 336
  // and 0.9 * 800 = 720.
  const [small, large] = [0.42, 0.9].map((share) => Math.round(share * (innerHeight - 8)))
  expect(height()).toBe(large)
  await swipe(grip(), 260)
  await expect.poll(height).toBe(small)
  await swipe(grip(), -260)
  await expect.poll(height).toBe(large)
  const keyboard = (open: boolean) => dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open } }))
  // The sheet notes the index of its current height, here 1, and goes to the smallest one. When
  // the keyboard closes, it returns to the noted height.
  keyboard(true)
  await expect.poll(height).toBe(small)
  keyboard(false)
  await expect.poll(height).toBe(large)
  keyboard(true)
  await expect.poll(height).toBe(small)
  await swipe(grip(), 200)
  await closed()
  await page.getByRole('button', { name: 'open' }).click()
  await waitUntilStill()
  expect(height()).toBe(large)
  // The keyboard has closed together with the sheet, so this time nothing is left to restore.
  await swipe(grip(), 260)
  await expect.poll(height).toBe(small)
  // This notes index 0, so closing the keyboard keeps the small height. An index 1 left over from
  // before the sheet was closed would raise it to the large one.
  keyboard(true)
  keyboard(false)
  await waitUntilStill()
  expect(height()).toBe(small)
})

test('a sheet that opens above the keyboard gets its usual height when the keyboard closes', async () => {
  const root = document.documentElement.style
  const whole = innerHeight
  root.setProperty('--kv-vh', `${whole - 270}px`)
  root.setProperty('--kv-shrunk', '270px')
  await openSheet({ detents: [0.62, 0.94], children: rows })
  expect(height()).toBeLessThanOrEqual(whole - 270 - 8)
  // No `kv:keyboard` event follows, so nothing computes the height again. It must have been right
  // for the whole screen since the opening, with only the maximum height holding it down.
  root.setProperty('--kv-vh', `${whole}px`)
  root.removeProperty('--kv-shrunk')
  await expect.poll(height).toBe(Math.round(0.62 * (whole - 8)))
})

test('after the phone was turned, the sheet rests at the heights of the new screen', async () => {
  const root = document.documentElement.style
  const before = root.getPropertyValue('--kv-vh')
  onTestFinished(() => root.setProperty('--kv-vh', before))
  const turnTo = (high: number) => {
    root.setProperty('--kv-vh', `${high}px`)
    dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open: false } }))
  }
  turnTo(408)
  await openSheet({ detents: [0.5, 0.9], children: rows })
  // (408 - 8) * 0.5 = 200. After the turn to 608 px, the two heights are 600 * 0.5 = 300 and 600 *
  // 0.9 = 540.
  expect(height()).toBe(200)
  turnTo(608)
  await expect.poll(height).toBe(300)
  // Shows that dragging uses the new heights as well: with the old ones, the upper rest would be
  // 400 * 0.9 = 360.
  await swipe(grip(), -150)
  await expect.poll(height).toBe(540)
})

test('keeps the focus inside, and returns it when it closes', async () => {
  await openSheet({
    children: (
      <>
        <button type="button">first</button>
        <input aria-label="last" />
      </>
    ),
  })
  const focused = () => document.activeElement
  // The dialog itself takes the focus first, not a control in it. From there, Shift+Tab wraps to
  // the last element, and Tab from the last one to the first.
  expect(focused()).toBe(dialog().element())
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}')
  expect(focused()).toBe(page.getByRole('textbox', { name: 'last' }).element())
  await userEvent.keyboard('{Tab}')
  expect(focused()).toBe(page.getByRole('button', { name: 'first' }).element())
  await userEvent.keyboard('{Escape}')
  await closed()
  expect(focused()).toBe(page.getByRole('button', { name: 'open' }).element())
})

/**
 * Saving disables the button that has just been pressed, while the sheet stays open.
 */
function Step() {
  const [done, setDone] = useState(false)
  return (
    <>
      <input aria-label="name" />
      <PlainButton disabled={done} onClick={() => setDone(true)}>
        Save
      </PlainButton>
    </>
  )
}

test('keeps the focus inside after the press on its last button has disabled it', async () => {
  await openSheet({ children: <Step /> })
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  await expect.element(save).toBeDisabled()
  await userEvent.keyboard('{Tab}')
  expect(document.activeElement).toBe(page.getByRole('textbox', { name: 'name' }).element())
})

/** A page that doesn't render its button while the sheet is open. */
function Post() {
  const [open, setOpen] = useState(false)
  return (
    <div data-page>
      <button type="button">Like</button>
      {!open && (
        <button type="button" onClick={() => setOpen(true)}>
          Comment
        </button>
      )}
      <Sheet title="Sheet" open={open} onClose={() => setOpen(false)} />
    </div>
  )
}

test('gives the focus to the button that has replaced the one which opened the sheet', async () => {
  await render(<Post />)
  // A locator searches anew at each use, so at the end it finds the new button. The element that
  // had the focus at the opening is gone by then.
  const opener = page.getByRole('button', { name: 'Comment' })
  ;(opener.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(dialog()).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(opener).toHaveFocus()
})

test.each([
  ['closes under another one', 'Store'],
  ['returns without the button that opened another one', 'Item'],
])('when a sheet %s, the page below doesn’t get the focus', async (_, left) => {
  const sheets = (open: string, children?: ReactNode) => (
    <div data-page>
      <button type="button">Open</button>
      <Sheet title="Item" open={open.includes('Item')} onClose={vi.fn()}>
        {children}
      </Sheet>
      <Sheet title="Store" open={open.includes('Store')} onClose={vi.fn()} />
    </div>
  )
  const { rerender } = await render(sheets(''))
  ;(page.getByRole('button', { name: 'Open' }).element() as HTMLElement).focus()
  await rerender(sheets('Item', <button type="button">Buy</button>))
  await expect.element(dialog('Item')).toHaveFocus()
  ;(page.getByRole('button', { name: 'Buy' }).element() as HTMLElement).focus()
  // Without children, "Buy" disappears in the same render that opens the second sheet. The element
  // that had the focus can't get it back later.
  await rerender(sheets('Item Store'))
  await expect.element(dialog('Store')).toHaveFocus()
  await rerender(sheets(left))
  // A closing sheet keeps its layer until its animation ends, so the focus is checked when only
  // the remaining one is left.
  await expect.poll(() => document.querySelectorAll('[data-layer]').length).toBe(1)
  await expect.element(dialog(left)).toHaveFocus()
})

test('of two sheets, screen readers read only the upper one, and Escape closes it', async () => {
  const inner = vi.fn()
  const outer = vi.fn()
  await render(
    <Sheet open onClose={outer} title="Outer">
      <Sheet open onClose={inner} title="Inner">
        inner
      </Sheet>
    </Sheet>,
  )
  await expect.element(dialog('Inner')).toBeVisible()
  expect(dialog('Outer').query()).toBeNull()
  await userEvent.keyboard('{Escape}')
  expect(inner).toHaveBeenCalledOnce()
  expect(outer).not.toHaveBeenCalled()
})

test('the back button closes a sheet, but not a locked one', async () => {
  await openSheet()
  history.back()
  await closed()
  const onClose = vi.fn()
  await render(<Sheet open locked onClose={onClose} title="Locked" />)
  await expect.element(dialog('Locked')).toBeVisible()
  // A locked sheet must not claim a history entry, or going back would be used up by a sheet that
  // can't close.
  expect(history.state?.kvOverlay).toBeUndefined()
})

test('a locked sheet lets touches next to it through while it is open, but blocks them while it closes', async () => {
  // Finds what a touch near the upper edge of the screen would hit, beside the panel. Elements
  // with `pointer-events: none` are skipped.
  const behind = () => document.elementFromPoint(innerWidth / 2, 20)?.id
  const screen = (open: boolean) => (
    <>
      <button type="button" id="behind" aria-label="behind" className="fixed inset-0" />
      <Sheet open={open} locked onClose={() => {}} title="Sheet" />
    </>
  )
  const { rerender } = await render(screen(true))
  await waitUntilStill()
  expect(behind()).toBe('behind')
  await rerender(screen(false))
  // Checked at once, because the layer catches touches only until the exit animation is over.
  expect(behind()).not.toBe('behind')
  await closed()
  expect(behind()).toBe('behind')
})

test('covers the whole screen, wherever it is rendered', async () => {
  // These styles would each spoil a full-screen layer inside: the transform makes fixed elements
  // relative to it, and the mask and the stacking order affect everything within.
  await render(
    <div style={{ position: 'relative', zIndex: 1, height: 100, overflow: 'hidden', maskImage: 'linear-gradient(black, transparent)' }}>
      <div style={{ transform: 'translateX(40px)', width: 100 }}>
        <Page />
      </div>
    </div>,
  )
  await page.getByRole('button', { name: 'open' }).click()
  await waitUntilStill()
  const scrim = page.getByRole('button', { name: 'Close' }).element()
  expect(scrim.getBoundingClientRect()).toMatchObject({ x: 0, y: 0, width: innerWidth, height: innerHeight })
  // A mask changes how the layer looks but not its rectangle, so the check above wouldn't notice
  // it.
  expect(scrim.closest('[style*=mask]')).toBeNull()
})

test('keeps its backdrop and upper edge when the page below becomes long enough to scroll', async () => {
  const screen = (long: boolean) => (
    <Scroller axis="y" style={{ height: 300 }}>
      <Sheet title="Sheet" open onClose={() => {}} />
      {long && rows}
    </Scroller>
  )
  const { rerender } = await render(screen(false))
  await waitUntilStill()
  await rerender(screen(true))
  // Without this wait, the last check could pass merely because the edges haven't started to fade
  // yet.
  await expect.poll(() => document.querySelector('.is-fading[data-fade=on]')).not.toBeNull()
  expect(dialog().element().closest('[data-fade=on]')).toBeNull()
})

test('plays sounds inside SheetSound, also when its screen is removed', async () => {
  await openSheet()
  expect(playSfx).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  await closed()
  const screen = await render(
    <SheetSound>
      <Sheet open onClose={() => {}} title="Sheet" />
    </SheetSound>,
  )
  expect(vi.mocked(playSfx).mock.calls).toEqual([['sheet-open']])
  // `open` never becomes false here. Removing the component must play the closing sound by itself,
  // and exactly once.
  await screen.unmount()
  expect(vi.mocked(playSfx).mock.calls).toEqual([['sheet-open'], ['sheet-close']])
})

test('a sheet that made way for another one returns as it was left, and can also close while it is hidden', async () => {
  const list = (aside: boolean, open = true) => (
    <>
      <Sheet title="List" open={open} aside={aside} onClose={vi.fn()} size={0.5}>
        {rows}
        <button type="button">Sara</button>
      </Sheet>
      <Sheet title="Person" open={open && aside} onClose={vi.fn()} />
    </>
  )
  const { rerender } = await render(list(false))
  const row = dialog('List').getByRole('button', { name: 'Sara' })
  ;(row.element() as HTMLElement).focus()
  await rerender(list(true))
  await expect.element(dialog('Person')).toHaveFocus()
  // The list is still mounted, but invisible, so the role query doesn't find it. That is how it
  // keeps its scroll position and its focused row.
  await expect.element(dialog('List')).not.toBeInTheDocument()
  await rerender(list(false))
  await expect.element(row).toHaveFocus()
  await expect.element(row).toBeInViewport()
  await rerender(list(true))
  // The list is already hidden, so closing it shows no further change. Its layer must still be
  // removed in the end.
  await rerender(list(true, false))
  await expect.poll(() => document.querySelector('[data-layer]')).toBeNull()
})
