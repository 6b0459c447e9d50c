/*
 * Drags the first of three pictures sideways in a real browser. Each case checks that the picture
 * follows the finger, loses its inline shift after lifting, and reports the expected move or none.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { touch } from '#/ui/kit/taps/finger.testing'
import '#/ui/theme.css'
import { FrameStrip } from './FrameStrip'

/** A picture is 84 px wide, with 8 px between two. */
test.each([
  ['on another one', 92, 1],
  ['between two others', 140, 2],
  ['beyond the last one', 250, 2],
  ['where it was', 30, null],
])('a picture dropped %s stays there', async (_, way, to) => {
  setLocale('en')
  const [onMove, onRemove] = [vi.fn(), vi.fn()]
  // Three pictures still fit side by side, so the drag starts on touch, without a hold.
  const frames = ['a', 'b', 'c'].map((key) => ({ key, server: null, cover: '' }))
  await render(<FrameStrip frames={frames} art="" onMove={onMove} onRemove={onRemove} onAdd={() => {}} />)
  await expect.element(page.getByRole('button', { name: 'Add a frame' })).toBeVisible()
  const first = document.querySelector<HTMLElement>('[data-frame]')!
  // The centres lie at 42, 134 and 226. From 42, a way of 140 ends at 182, which is 48 from the
  // second and 44 from the third, so the third wins.
  const finger = await touch(first)
  await finger.move(way / 2, 0)
  await finger.move(way, 0)
  await expect.poll(() => first.style.transform).toBe(`translateX(${way}px)`)
  await finger.lift()
  await expect.poll(() => first.style.transform).toBe('')
  expect([onMove.mock.calls, onRemove.mock.calls]).toEqual([to === null ? [] : [[0, to]], []])
})
