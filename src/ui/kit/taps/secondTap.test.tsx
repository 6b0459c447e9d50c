import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { pause } from '#/lib/time'
import '#/ui/theme.css'
import { provideInterruptionCheck } from '#/ui/navigation/guardNavigation'
import { Sheet } from '../sheets/Sheet'
import { tap } from './finger.testing'

const act = vi.fn()
beforeEach(() => {
  act.mockClear()
  document.documentElement.style.setProperty('--kv-vh', `${innerHeight}px`)
})

const cover = (open: boolean) =>
  open && (
    <button type="button" className="fixed inset-0 z-50 text-start" onClick={act}>
      inside
    </button>
  )
/** Content that appears over the button that opens it, or replaces the button. */
const COMES = {
  sheet: (open: boolean) => (
    <Sheet title="Sheet" open={open} onClose={act}>
      inside
    </Sheet>
  ),
  screen: cover,
  'button that pays': () => null,
}

/** Each test has its own position, away from the previous tap. */
function Opener({ what, place }: { what: keyof typeof COMES; place: number }) {
  const [open, setOpen] = useState(false)
  return (
    <div>
      <button
        type="button"
        data-pays={what === 'button that pays' ? open : undefined}
        className="fixed h-10 w-40"
        style={{ top: place * 60 }}
        onClick={() => (open ? act() : setOpen(true))}
      >
        {what === 'button that pays' && open ? 'inside' : 'open'}
      </button>
      {COMES[what](open)}
    </div>
  )
}

/** The page measures its own age with another clock, so the first tap must be clearly later than the touched element. */
async function afterPage(): Promise<number> {
  await pause(50)
  return Date.now()
}
const opener = () => page.getByRole('button', { name: 'open', exact: true }).element()

test.each(['sheet', 'screen', 'button that pays'] as const)(
  'a %s that appears under the finger ignores the second tap, but not the next one',
  async (what) => {
    const place = Object.keys(COMES).indexOf(what)
    await render(<Opener what={what} place={place} />)
    const finger = opener()
    const first = await afterPage()
    await tap(finger, first)
    await expect.element(page.getByText('inside')).toBeInTheDocument()
    await tap(finger, first + 150)
    // If this tap weren't ignored, it would be handled before the next one.
    await tap(finger, Date.now() + 400)
    await expect.poll(() => act.mock.calls.length).toBe(1)
  },
)

test('taps elsewhere work at once, and so do quick taps on a button that stays', async () => {
  await render(<Opener what="screen" place={4} />)
  await tap(opener(), await afterPage())
  const inside = page.getByText('inside')
  await expect.element(inside).toBeInTheDocument()
  const at = Date.now()
  for (const later of [1, 60, 120]) await tap(inside.element(), at + later)
  await expect.poll(() => act.mock.calls.length).toBe(3)
})

/** Decides on one person after the other. */
function Decisions() {
  const [person, setPerson] = useState(1)
  const decide = () => {
    act()
    setPerson(person + 1)
  }
  return <button type="button" aria-label="Like" data-fresh={person} className="size-11" onClick={decide} />
}

test('the second tap of a double tap doesn’t decide on the next person, but the next tap does', async () => {
  await render(<Decisions />)
  const like = page.getByRole('button').element()
  const first = await afterPage()
  await tap(like, first)
  await expect.poll(() => like.getAttribute('data-fresh')).toBe('2')
  await tap(like, first + 300)
  await pause(50)
  expect(act).toHaveBeenCalledOnce()
  await tap(like, first + 800)
  await expect.poll(() => act.mock.calls.length).toBe(2)
})

/** A page with a cover that a tap closes. */
function Covered({ onClose }: { onClose: () => void }) {
  const [open, setOpen] = useState(true)
  function close() {
    setOpen(false)
    onClose()
  }
  return (
    <>
      <button type="button" className="fixed inset-0" onClick={act}>
        page
      </button>
      {open && (
        <button type="button" className="fixed inset-0 z-50" onClick={close}>
          cover
        </button>
      )}
    </>
  )
}

test.each([1, 2])('after the tap that closes a cover, %d quick taps don’t reach the page below, but the next one does', async (quick) => {
  const close = vi.fn()
  await render(<Covered onClose={close} />)
  const under = page.getByText('page').element()
  const first = Date.now() + quick * 2000
  await tap(under, first)
  await expect.element(page.getByText('cover')).not.toBeInTheDocument()
  for (let k = 1; k <= quick; k++) await tap(under, first + 100 * k)
  await tap(under, first + 800)
  await expect.poll(() => act.mock.calls.length).toBe(1)
  expect(close).toHaveBeenCalledOnce()
})

/** Screens on top of each other, each with an icon button at the same position. */
function Screens({ sign, onTap }: { sign: (k: number) => string; onTap: () => void }) {
  const [left, setLeft] = useState(4)
  return Array.from({ length: left }, (_, k) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the screen
    <div key={k} className="fixed inset-0 bg-bg">
      <button
        type="button"
        aria-label={sign(k)}
        className="size-11"
        onClick={() => {
          onTap()
          setLeft(k)
        }}
      />
    </div>
  ))
}

test.each([
  ['reach only the first one if the buttons have different labels', (k: number) => `Close ${k}`, 1],
  ['all count if the buttons have the same label', () => 'Back', 3],
] as const)('quick taps on the buttons of several screens %s', async (_, sign, taken) => {
  await render(<Screens sign={sign} onTap={act} />)
  // Later than the taps of the previous tests.
  const at = (await afterPage()) + 5000 + 500 * taken
  const place = document.querySelector('button')!.getBoundingClientRect()
  for (let k = 0; k < 3; k++) {
    await tap(place, at + 100 * k)
    await expect.poll(() => document.querySelectorAll('button').length).toBe(4 - Math.min(k + 1, taken))
  }
  expect(act).toHaveBeenCalledTimes(taken)
})

test('quick clicks with the mouse close several screens too', async () => {
  await render(<Screens sign={() => 'Back'} onTap={act} />)
  await userEvent.tripleClick(page.getByRole('button').last())
  expect(act).toHaveBeenCalledTimes(3)
})

test('what opens by itself ignores a tap that was already on its way, but not the next one', async () => {
  provideInterruptionCheck(() => true)
  onTestFinished(() => provideInterruptionCheck(() => false))
  const { rerender } = await render(cover(false))
  const place = new DOMRect(100, 300, 0, 0)
  await tap(new DOMRect(300, 600, 0, 0))
  await pause(1100)
  // On a busy machine, the change and the tap may take long.
  const changedAt = Date.now()
  await rerender(cover(true))
  await tap(place, changedAt)
  await tap(place, Date.now() + 400)
  await expect.poll(() => act.mock.calls.length).toBe(1)
})

const rowsOf = (rows: number[]) =>
  rows.map((row) => (
    <div key={row} className="h-15">
      <button type="button" className="size-full" onClick={() => act(row)}>
        row {row}
      </button>
    </div>
  ))
/** Each row pushes the ones below it down. */
const list = (...rows: number[]) => <div className="fixed inset-x-0 top-0 flex flex-col">{rowsOf(rows)}</div>
/** The same with an ad after the first rows. */
const withAd = (above: number[], below: number[]) => (
  <div className="fixed inset-x-0 top-0 flex flex-col">
    {rowsOf(above)}
    <button type="button" className="h-15" onClick={() => act('ad')}>
      ad
    </button>
    <div>{rowsOf(below)}</div>
  </div>
)

test.each([
  ['a new row', [9, 1, 2, 3, 4, 5, 6, 7, 8]],
  ['a row from below', [8, 1, 2, 3, 4, 5, 6, 7]],
])('%s moves the others, which ignore taps that were already on their way to another row', async (_, after) => {
  const { rerender } = await render(list(1, 2, 3, 4, 5, 6, 7, 8))
  const places = [0, 2, 6].map((k) => new DOMRect(100, 60 * k + 30, 0, 0))
  for (const place of places) {
    await rerender(list(1, 2, 3, 4, 5, 6, 7, 8))
    // A change within half a second of a tap counts as caused by it.
    await pause(1100)
    const changedAt = Date.now()
    await rerender(list(...after))
    await new Promise(requestAnimationFrame)
    await tap(place, changedAt + 100)
  }
  await tap(places[0]!, Date.now() + 600)
  await expect.poll(() => act.mock.calls).toEqual([[after[0]]])
})

test('a row that stays where it is takes taps while others move', async () => {
  const { rerender } = await render(list(1, 2, 3))
  await pause(1100)
  await rerender(list(1, 9, 2, 3))
  await new Promise(requestAnimationFrame)
  await tap(new DOMRect(100, 30, 0, 0), Date.now() + 100)
  await expect.poll(() => act.mock.calls).toEqual([[1]])
})

test('an ad that stays where it is takes taps while the rows around it move', async () => {
  const { rerender } = await render(withAd([1, 2, 3, 4], [5, 6, 7, 8, 9]))
  await pause(1100)
  await rerender(withAd([8, 1, 2, 3], [4, 5, 6, 7, 9]))
  await new Promise(requestAnimationFrame)
  await tap(page.getByText('ad', { exact: true }).element(), Date.now() + 100)
  await expect.poll(() => act.mock.calls).toEqual([['ad']])
})

/** A button below some lines of text. */
const underText = (lines: number) => (
  <div className="fixed inset-x-0 top-0 flex flex-col">
    {Array.from({ length: lines }, (_, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the lines are alike
      <p key={k} className="h-15">
        text
      </p>
    ))}
    <button type="button" className="h-15 w-20" onClick={act}>
      go on
    </button>
  </div>
)

test.each([
  ['has moved to where no other control was', [2, 1]],
  ['has moved away and back', [1, 3, 1]],
])('a button takes taps at once if it %s', async (_, steps) => {
  const { rerender } = await render(underText(steps[0]!))
  await pause(1100)
  for (const lines of steps.slice(1)) {
    await rerender(underText(lines))
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
  }
  await tap(page.getByRole('button').element(), Date.now() + 100)
  await expect.poll(() => act.mock.calls.length).toBe(1)
})

/** Removes one row after the other. */
function Removable() {
  const [rows, setRows] = useState([1, 2, 3])
  return rows.map((row) => (
    <div key={row} className="h-15">
      <button
        type="button"
        aria-label="Decline"
        className="size-full"
        onClick={() => {
          act(row)
          setRows(rows.filter((other) => other !== row))
        }}
      />
    </div>
  ))
}

test('the second tap of a double tap doesn’t reach the row that has moved up, but the next tap does', async () => {
  await render(<Removable />)
  const place = page.getByRole('button').nth(1).element().getBoundingClientRect()
  const first = await afterPage()
  await tap(place, first)
  await expect.element(page.getByRole('button').nth(2)).not.toBeInTheDocument()
  await new Promise(requestAnimationFrame)
  await tap(place, Date.now() + 100)
  await tap(place, Date.now() + 700)
  await expect.poll(() => act.mock.calls).toEqual([[2], [3]])
})

/** A press opens a button right under the finger. */
function Blossoming() {
  const [open, setOpen] = useState(false)
  return (
    <div className="fixed inset-x-0 top-20 h-40" onPointerUp={() => setOpen(true)}>
      message
      <span>
        {open && (
          <button type="button" className="absolute inset-0" onClick={act}>
            reaction
          </button>
        )}
      </span>
    </div>
  )
}

test('a button that appears under the finger ignores the touch that has opened it', async () => {
  await render(<Blossoming />)
  const place = page.getByText('message').element().getBoundingClientRect()
  await tap(place)
  await expect.element(page.getByText('reaction')).toBeInTheDocument()
  await tap(place)
  await expect.poll(() => act.mock.calls.length).toBe(1)
})

/** A layer that closes while the finger is lifted, before the click. */
function ClosingAtOnce() {
  const [open, setOpen] = useState(true)
  return (
    <>
      <button type="button" className="fixed inset-0" onClick={act}>
        page
      </button>
      {open && (
        <div className="fixed inset-0 z-50" onPointerUp={() => setOpen(false)}>
          photo
        </div>
      )}
    </>
  )
}

test('the tap that closes a photo doesn’t press what was under it, but the next tap does', async () => {
  await render(<ClosingAtOnce />)
  const place = page.getByText('photo').element().getBoundingClientRect()
  await tap(place)
  await expect.element(page.getByText('photo')).not.toBeInTheDocument()
  await tap(place)
  await expect.poll(() => act.mock.calls.length).toBe(1)
})

test('keys work at once', async () => {
  await render(<Opener what="button that pays" place={6} />)
  // Long after the previous taps.
  await tap(opener(), Date.now() + 60_000)
  await expect.element(page.getByText('inside')).toBeInTheDocument()
  ;(page.getByText('inside').element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  expect(act).toHaveBeenCalledOnce()
})
