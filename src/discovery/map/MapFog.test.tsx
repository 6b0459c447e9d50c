/*
 * Tests in a real browser which of the two fog layers shows at which density, the WebGL canvas or
 * the CSS veil, and what remains once WebGL is lost. The density is a motion value that changes
 * without a new render, so the tests wait until the styles have followed.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { motionValue } from '#/ui/kit/animation/motionValue'
import { colorParts } from './fogCanvas'
import { MapFog } from './MapFog'

const canvas = () => document.querySelector<HTMLCanvasElement>('.fog-canvas')
const veil = () => Number(getComputedStyle(document.querySelector('.fog-veil')!).opacity)
const renderFog = (cover = motionValue(0)) =>
  render(
    <div style={{ position: 'relative', width: 300, height: 500 }}>
      <MapFog cover={cover} />
    </div>,
  )

test('thin fog is drawn only while it changes, and thick fog is left to the style sheet', async () => {
  const draw = vi.spyOn(WebGLRenderingContext.prototype, 'drawArrays')
  const cover = motionValue(0)
  await renderFog(cover)
  await vi.waitFor(() => expect(canvas()!.style.opacity).toBe('0'))
  expect(draw).not.toHaveBeenCalled()

  cover.set(0.05)
  await vi.waitFor(() => expect(draw).toHaveBeenCalled())
  expect(canvas()!.style.opacity).toBe('1')
  expect(veil()).toBe(0)
  // Counts the draw calls within 300 ms. Zero means that drawing has stopped, although the canvas
  // stays visible.
  const drawnMeanwhile = async () => {
    const before = draw.mock.calls.length
    await new Promise((resolve) => setTimeout(resolve, 300))
    return draw.mock.calls.length - before
  }
  await expect.poll(drawnMeanwhile).toBe(0)
  expect(canvas()!.style.opacity).toBe('1')

  cover.set(0.2)
  // Thick fog shows the veil at 1.4 times the density: 0.2 gives 0.28, and 0.8 would give 1.12,
  // which is capped at 1.
  await vi.waitFor(() => expect(veil()).toBeCloseTo(0.28))
  expect(canvas()!.style.opacity).toBe('0')
  cover.set(0.8)
  await vi.waitFor(() => expect(veil()).toBe(1))
})

test('the CSS veil replaces the clouds when WebGL is lost', async () => {
  const cover = motionValue(0.05)
  await renderFog(cover)
  await vi.waitFor(() => expect(canvas()).not.toBeNull())
  canvas()!.getContext('webgl')!.getExtension('WEBGL_lose_context')!.loseContext()
  // The failure removes the canvas, and the veil then takes the density as it is.
  await vi.waitFor(() => expect(canvas()).toBeNull())
  await vi.waitFor(() => expect(veil()).toBeCloseTo(0.05))
})

// Spaces, the short form, a missing # and an alpha part are all accepted. A colour name gives
// white.
test.each([
  ['#ff0000', [1, 0, 0]],
  [' #0f0 ', [0, 1, 0]],
  ['0000ff80', [0, 0, 1]],
  ['rebeccapurple', [1, 1, 1]],
])('the colour %s is parsed', (text, parts) => {
  expect(colorParts(text)).toEqual(parts)
})
