import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setPerfMode } from '#/core/device/perfMode'
import { samplePeople } from '#/people/samplePeople'
import '#/ui/theme.css'
import { useGamesHub } from '../hub/hubStore'
import { OpponentReel } from './OpponentReel'
import { landingRow, REEL_FACE_PX, readTranslateY, reelFaces } from './reel'

const [sara, ...others] = samplePeople()
const seen = () => readTranslateY(document.querySelector('.reel-strip'))
const face = () => page.getByRole('img', { name: sara!.name })
/** Whether the opponent's face is inside the window. */
const isSeen = () => {
  const [a, b] = [face().element(), document.querySelector('.reel-window')!].map((element) => element.getBoundingClientRect().top)
  return Math.abs(a! - b!) < 2
}

beforeEach(() => {
  setPerfMode('full')
  useGamesHub.setState({ nearby: others })
})

test('the reel stops at the opponent, whatever its position was', async () => {
  const reel = await render(<OpponentReel opponent={null} seed={5} spinMs={300} waiting />)
  // Pauses in the middle of a lap, so that the test doesn't depend on timing.
  const [turn] = document.querySelector('.reel-strip')!.getAnimations()
  turn!.pause()
  turn!.currentTime = 150
  await reel.rerender(<OpponentReel opponent={sara!} seed={5} spinMs={300} />)
  // The strip continues from where it was, and stops one lap further on.
  await expect.poll(seen).toBe(-(4 + 8) * REEL_FACE_PX)
  expect(isSeen()).toBe(true)
})

test('with reduced motion the opponent is visible at once, even if nobody else is nearby', async () => {
  setPerfMode('lite')
  const reel = await render(<OpponentReel opponent={sara!} seed={5} spinMs={60_000} />)
  await vi.waitFor(() => expect(isSeen()).toBe(true))
  useGamesHub.setState({ nearby: [] })
  await reel.rerender(<OpponentReel opponent={sara!} seed={6} spinMs={60_000} />)
  await vi.waitFor(() => expect(isSeen()).toBe(true))
})

test('a small pool repeats its faces, and the strip never ends before the opponent', () => {
  expect(reelFaces(['a', 'b', 'c'], 1)).toEqual(['b', 'c', 'a', 'b', 'c', 'a', 'b', 'c'])
  expect(reelFaces([], 1)).toEqual([])
  expect([landingRow(0), landingRow(-2000)]).toEqual([8, 23])
})
