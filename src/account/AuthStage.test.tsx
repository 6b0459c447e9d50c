/*
 * Mounts the real scene and captions in a browser and checks that they steer each other through
 * the slide store they share. The tests read that store: index is the caption shown, and driven
 * tells whether the animation selects it. They often poll, because the scene loads and runs in its
 * own time.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { touch } from '#/ui/kit/taps/finger.testing'
import { AuthStage } from './AuthStage'
import { LaunchSlides } from './signIn/LaunchSlides'
import { useLaunchSlideStore } from './signIn/launchSlideStore'
import '#/ui/theme.css'

const slides = useLaunchSlideStore
const scene = () => page.getByRole('button', { name: 'Kivora’s map' })
const caption = (name: string) => page.getByRole('button', { name })
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

beforeEach(() => {
  setLocale('en')
  // The store outlives a test, so the next one would begin at the caption where the last one
  // ended.
  slides.setState(slides.getInitialState())
})
// The emulation belongs to the browser page and would leave later tests with reduced motion.
afterEach(() => cdp().send('Emulation.setEmulatedMedia', { features: [] } as never))

const open = () =>
  render(
    <div className="relative h-160">
      <AuthStage />
      <div className="absolute inset-x-0 bottom-0 z-50">
        <LaunchSlides />
      </div>
    </div>,
  )

test('the scene advances the captions, jumps to a selected one, and restarts when tapped', async () => {
  const { unmount } = await open()
  // Turns true once the animation is loaded and drives the captions. Before that, a selected
  // caption has no scene to jump in.
  await expect.poll(() => slides.getState().driven).toBe(true)
  await caption('Post your moments').click()
  // A scene that keeps running would change the caption back with its next frame.
  await pause(200)
  expect(slides.getState().index).toBe(2)
  const shown: number[] = []
  const stop = slides.subscribe(({ index }) => shown.push(index))
  await scene().click()
  await expect.poll(() => shown.length).toBeGreaterThan(1)
  // The caption was 2, so the restart has to report 0 first. The second change shows that the
  // scene runs on.
  expect(shown[0]).toBe(0)
  stop()
  await unmount()
  expect(slides.getState().driven).toBe(false)
})

test('with reduced motion, the scene is still and changes no captions', async () => {
  await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] } as never)
  await open()
  await expect.poll(() => scene().element().querySelector('svg')).not.toBeNull()
  const drawn = scene().element().innerHTML
  await scene().click()
  await pause(200)
  expect(scene().element().innerHTML).toBe(drawn)
  expect(slides.getState().driven).toBe(false)
})

// A row gives the finger's way in pixels and the index expected from a start at 0. To the right,
// it wraps round to 2.
test.each([
  ['to the left', -60, 10, 1],
  ['to the right, from the first slide to the last', 60, 10, 2],
  ['too short', -30, 0, 0],
  ['that is more vertical than horizontal', -60, 90, 0],
])('a swipe %s', async (_, x, y, index) => {
  // The captions don't advance by themselves meanwhile.
  slides.setState({ driven: true })
  await render(<LaunchSlides />)
  // Listens before the finger lifts, or the event could pass unnoticed.
  const lifted = new Promise((resolve) => addEventListener('touchend', resolve, { once: true }))
  const finger = await touch(page.getByRole('heading').element())
  await finger.move(x, y)
  await finger.lift()
  await lifted
  expect(slides.getState().index).toBe(index)
})
