/*
 * Checks `Screen` in a real browser, mainly its scrolling: to a row named in the address, back to
 * an earlier place, and to the focused field. The other tests cover the header above a picture and
 * the button that leaves the screen. `open` renders a screen in a box of fixed size and returns
 * its scroll container, whose position the tests read and set. Scroll effects run later than the
 * action that causes them, so most results are polled.
 */
import { MemoryRouter, NavLink } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { pushBackHandler } from '#/ui/navigation/backStack'
import '#/ui/theme.css'
import { Input } from '../fields/Input'
import { ListRow } from '../lists/ListRow'
import { useScrollRestoration } from '../scrolling/useScrollRestoration'
import { HasCloseButton } from './hasCloseButton'
import { Screen } from './Screen'

// The tests find the buttons by their English names.
setLocale('en')
// The keyboard test sets this attribute on the document, where it would outlast the rendered
// screen.
afterEach(() => document.documentElement.removeAttribute('data-kb'))

const ROWS = Array.from({ length: 30 }, (_, k) => `row${k}`)

/**
 * The box is positioned because the screen fills its nearest positioned ancestor. Its fixed height
 * makes the rows overflow.
 */
async function open(screen: React.ReactNode, at = '/settings') {
  const { container } = await render(
    <MemoryRouter initialEntries={[at]}>
      <div style={{ position: 'relative', height: 500, width: 360 }}>{screen}</div>
    </MemoryRouter>,
  )
  return container.querySelector<HTMLElement>('.scroller')!
}
const rows = ROWS.map((id) => <ListRow key={id} id={id} title={id} />)

// The first and last rows can't reach the centre, so the scroller stops at its start or end. An
// unknown id leaves it at the start.
test.for([
  { id: 'row15', place: 'centre' },
  { id: 'row29', place: 'end' },
  { id: 'row0', place: 'start' },
  { id: 'nowhere', place: 'start' },
])('an address with the id $id scrolls to that row, at the $place', async ({ id, place }) => {
  const scroller = await open(<Screen title="Settings">{rows}</Screen>, `/settings?focus=${id}`)
  const row = scroller.querySelector<HTMLElement>(`[data-row=${id}]`)
  // The flash must be seen before its end is awaited below, otherwise a row that never flashed
  // would pass.
  if (row) await expect.poll(() => row.hasAttribute('data-flash')).toBe(true)
  const box = scroller.getBoundingClientRect()
  await expect
    .poll(() => {
      if (place === 'start') return scroller.scrollTop
      if (place === 'end') return scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop
      const { top, height } = row!.getBoundingClientRect()
      // The distance between the centre of the row and the centre of the scroller.
      return top + height / 2 - (box.top + box.height / 2)
    })
    .toSatisfy((distance: number) => Math.abs(distance) < 2)
  if (row) await expect.poll(() => row.hasAttribute('data-flash')).toBe(false)
})

/**
 * `count` imitates content that arrives in steps.
 */
const Kept = ({ count }: { count: number }) => (
  <Screen ref={useScrollRestoration()} title="Settings">
    {rows.slice(0, count)}
  </Screen>
)

test('a screen to which the user returns is scrolled to the same place, even if some of its content loads later', async () => {
  const show = (count: number) => (
    <MemoryRouter>
      <div style={{ position: 'relative', height: 500, width: 360 }}>{count > 0 && <Kept count={count} />}</div>
    </MemoryRouter>
  )
  const { container, rerender } = await render(show(30))
  const scrolled = () => container.querySelector('.scroller')!.scrollTop
  container.querySelector('.scroller')!.scrollTop = 600
  // Unmounts the screen but keeps the router, so the screen returns at the same location.
  await rerender(show(0))
  await rerender(show(5))
  // Five rows are too short for a position of 600. The saved position must survive this until all
  // rows are there.
  expect(scrolled()).toBeLessThan(600)
  await rerender(show(30))
  await expect.poll(scrolled).toBe(600)
})

test('a screen that is still fading out stays where it is', async () => {
  const scroller = await open(
    <>
      <NavLink to="/elsewhere">Leave</NavLink>
      <Kept count={30} />
    </>,
  )
  scroller.scrollTop = 300
  const link = page.getByRole('link')
  ;(link.element() as HTMLElement).click()
  // Shows that the new location has been rendered. There are no routes here, so the old screen
  // stays mounted, like one that is fading out.
  await expect.element(link).toHaveAttribute('aria-current', 'page')
  expect(scroller.scrollTop).toBe(300)
})

test('the focused text field stays visible above the keyboard', async () => {
  const scroller = await open(
    <Screen title="Edit">
      {rows}
      <Input label="City" />
      {rows.slice(0, 6)}
    </Screen>,
  )
  const field = page.getByRole('textbox', { name: 'City' }).element() as HTMLElement
  const gap = () => Math.round(scroller.getBoundingClientRect().bottom - field.getBoundingClientRect().bottom)
  // Listens before the focus, so that the end of the scrolling can't be missed.
  const scrolled = new Promise((resolve) => scroller.addEventListener('scrollend', resolve, { once: true }))
  // Without `preventScroll`, the browser itself would scroll to the field and hide whether the
  // screen does.
  field.focus({ preventScroll: true })
  await scrolled
  expect(gap()).toBe(16)
  // Moves the field away from its place, so that the keyboard event has something to correct.
  scroller.scrollTop += 200
  document.documentElement.dataset.kb = ''
  dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open: true, height: 0, viewportHeight: 500 } }))
  await expect.poll(gap).toBe(16)
})

test('the header is transparent above a picture until that has scrolled below it', async () => {
  const scroller = await open(
    <Screen title="Sara" picture={<div style={{ height: 300 }} />}>
      {rows}
    </Screen>,
  )
  const header = document.querySelector('header')!
  expect(header).toHaveAttribute('data-clear')
  // The marker after the 300 px picture is now 10 px from the top, behind the header. At 100 it is
  // well below the header again.
  scroller.scrollTop = 290
  await expect.poll(() => header.hasAttribute('data-clear')).toBe(false)
  scroller.scrollTop = 100
  await expect.poll(() => header.hasAttribute('data-clear')).toBe(true)
})

test('without a previous screen, the back button does the same as the phone’s', async () => {
  const parent = vi.fn()
  // Registered on the shared back stack. Clicking the arrow reaches it through `leaveScreen`,
  // which falls back to `handleBack`.
  const forget = pushBackHandler(parent)
  await open(<Screen title="Settings" />)
  await userEvent.click(page.getByRole('button', { name: 'Back' }))
  await expect.poll(() => parent.mock.calls.length).toBe(1)
  forget()
})

test('a screen that covers the tabs has a close button, unless `close` says otherwise', async () => {
  const shown = (close?: boolean) => (
    <HasCloseButton value>
      <Screen title="Market" close={close} />
    </HasCloseButton>
  )
  await open(shown())
  await expect.element(page.getByRole('button', { name: 'Close' })).toBeVisible()
  // `false` overrides the context, while `undefined` above falls back to it.
  await open(shown(false))
  await expect.element(page.getByRole('button', { name: 'Back' })).toBeVisible()
})
