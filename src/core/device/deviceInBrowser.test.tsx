/*
 * Tests in a real browser what the device hooks do to the page: the performance mode, scroll
 * locks, the claim on the back button, the colour of the bars and the keyboard's inset. Much of
 * this is state shared by the whole page, such as attributes and styles of the root, the body's
 * `overflow` and `localStorage`. `afterEach` restores spies and storage, while tests that set the
 * body's style or add a window listener undo that themselves.
 */
import { useLayoutEffect } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { render, renderHook } from 'vitest-browser-react'
import { hasOverlayOnCurrentLayer, useBackClose } from '#/ui/navigation/backStack'
import { type KeyboardInset, useKeyboardInsets } from './keyboard'
import { getPerfMode, setPerfMode, usePerfMode } from './perfMode'
import { onPageCovered, useBodyScrollLock } from './scrollLock'
import { applySystemBars } from './systemBars'

const page = document.documentElement

/**
 * The text field is there to take the focus, without which a lower height isn't taken for a
 * keyboard.
 */
function Form() {
  useKeyboardInsets()
  return <input />
}

afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

/** Simulates a device with this memory in GB and number of processors. */
function device(memory: number | undefined, processors: number | undefined, reducedMotion = false) {
  // `configurable` lets the next call define the property again.
  Object.defineProperty(navigator, 'deviceMemory', { configurable: true, value: memory })
  Object.defineProperty(navigator, 'hardwareConcurrency', { configurable: true, value: processors })
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: reducedMotion } as MediaQueryList)
}

test.each([
  [8, 8, false, 'full'],
  [4, 8, false, 'lite'],
  [8, 4, false, 'lite'],
  [undefined, undefined, false, 'full'],
  [undefined, undefined, true, 'lite'],
])('%s GB, %s processors, reduced motion %s: %s', (memory, processors, reducedMotion, mode) => {
  device(memory, processors, reducedMotion)
  // A stored value that isn't a mode must not win over detection.
  localStorage.setItem('kv.perf', 'fast')
  expect(setPerfMode()).toBe(mode)
  expect(page.dataset.perf).toBe(mode)
})

test('the user’s choice overrides the detected mode', async () => {
  device(2, 2)
  const { result, act } = await renderHook(usePerfMode)
  await act(() => void setPerfMode('full'))
  expect(result.current).toBe('full')
  // Without an argument the mode is worked out anew. This device would get `lite`, so `full` can
  // only come from the earlier choice.
  setPerfMode()
  expect(getPerfMode()).toBe('full')
})

test('the page scrolls again after the last lock was released, in any order, and scrolling pages don’t count as covered', async () => {
  const listener = vi.fn()
  onPageCovered(listener)
  // A value other than the default shows that the last release brings back what was there before
  // the first lock.
  document.body.style.overflow = 'clip'
  const reels = await renderHook(() => useBodyScrollLock(true, false))
  expect(listener).not.toHaveBeenCalled()
  const sheet = await renderHook(() => useBodyScrollLock(true))
  // The first lock goes first, while the sheet still holds its own, so the page must stay locked.
  await reels.unmount()
  expect(document.body.style.overflow).toBe('hidden')
  await sheet.unmount()
  expect(document.body.style.overflow).toBe('clip')
  // Only the sheet is reported, once when it covers the page and once when it goes. The lock with
  // `false` causes no call.
  expect(listener.mock.calls).toEqual([[true], [false]])
  document.body.style.overflow = ''
})

test('back closes an overlay from the moment in which it is visible', async () => {
  let isClaimed = false
  const { rerender } = await renderHook(
    (open?: boolean) => {
      useBackClose(open === true, () => {})
      // Layout effects of a component run in the order of their declaration, so this one reads the
      // claim right after `useBackClose` has made it and before the browser paints. A claim made
      // in a later effect would fail here.
      useLayoutEffect(() => {
        isClaimed = hasOverlayOnCurrentLayer()
      })
    },
    { initialProps: false },
  )
  await rerender(true)
  expect(isClaimed).toBe(true)
})

test('the browser’s bars take the page’s background colour', () => {
  document.head.insertAdjacentHTML('beforeend', '<meta name="theme-color" content="red"><meta name="theme-color" content="blue">')
  page.style.setProperty('--kv-bg', ' #123456')
  // The leading space in the property's value must not reach the tags, and both tags must change.
  applySystemBars(true)
  const colors = [...document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')].map(({ content }) => content)
  expect(colors).toEqual(['#123456', '#123456'])
})

test('more than 80 px less height while a text field has the focus counts as a keyboard', async () => {
  const onKeyboard = vi.fn<(inset: KeyboardInset) => void>()
  const listen = ({ detail }: CustomEvent<KeyboardInset>) => onKeyboard(detail)
  window.addEventListener('kv:keyboard', listen)
  const height = vi.spyOn(window.visualViewport!, 'height', 'get')
  const full = window.innerHeight
  // Waits for the second frame, so that work which a resize puts off to the next frame is done.
  const frames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  async function shrinkTo(left: number) {
    // Forgets earlier events, so that each call returns only those of its own step.
    onKeyboard.mockClear()
    height.mockReturnValue(left)
    window.visualViewport!.dispatchEvent(new Event('resize'))
    window.dispatchEvent(new Event('resize'))
    await frames()
    return onKeyboard.mock.calls.map(([inset]) => inset)
  }
  const screen = await render(<Form />)
  // Nothing has the focus yet, so even 300 px less is just a smaller window.
  expect(await shrinkTo(full - 300)).toEqual([{ open: false, height: 0, viewportHeight: full - 300 }])
  await shrinkTo(full)
  screen.getByRole('textbox').element().focus()
  expect(await shrinkTo(full - 80)).toEqual([{ open: false, height: 0, viewportHeight: full - 80 }])
  // One pixel past the limit: 81 px count as the keyboard, and `viewportHeight` is the full height
  // again, (full - 81) + 81.
  expect(await shrinkTo(full - 81)).toEqual([{ open: true, height: 81, viewportHeight: full }])
  expect(page.style.getPropertyValue('--kv-kb')).toBe('81px')
  expect(page.hasAttribute('data-kb')).toBe(true)
  // The same size again sends no second event.
  expect(await shrinkTo(full - 81)).toEqual([])
  await screen.unmount()
  // Unmounting takes the inset back although the height is still reduced. Otherwise the next
  // screen would keep a gap of 81 px.
  expect(page.style.getPropertyValue('--kv-kb')).toBe('0px')
  window.removeEventListener('kv:keyboard', listen)
})
