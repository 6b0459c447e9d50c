import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Lottie, type LottieAnimation } from './Lottie'
import { recolor } from './recolor'

const root = document.documentElement
const still = (k: unknown) => ({ a: 0, k })

/** An animation of 120 frames at 60 per second: a square filled with the paint of this name. */
const square = (nm: string, color: object = still([0, 0, 0, 0.5])) => ({
  v: '5.7.0',
  fr: 60,
  ip: 0,
  op: 120,
  w: 100,
  h: 100,
  assets: [],
  layers: [
    {
      ty: 4,
      ip: 0,
      op: 120,
      st: 0,
      sr: 1,
      ks: { o: still(100), r: still(0), p: still([50, 50, 0]), a: still([0, 0, 0]), s: still([100, 100, 100]) },
      shapes: [
        { ty: 'rc', p: still([0, 0]), s: still([60, 60]), r: still(0) },
        { ty: 'fl', nm, c: color, o: still(100), r: 1 },
      ],
    },
  ],
})
const fillOf = (data: ReturnType<typeof square>) => (data.layers[0]!.shapes[1] as { c: { k: unknown } }).c.k

async function show(props: Omit<Parameters<typeof Lottie>[0], 'data' | 'onReady'>) {
  const onReady = vi.fn<(animation: LottieAnimation) => void>()
  const data = square('color.brand')
  const screen = await render(<Lottie data={data} onReady={onReady} {...props} />)
  // The player is loaded on first use.
  await expect.poll(() => onReady.mock.calls.length).toBe(1)
  const again = (more: typeof props) => screen.rerender(<Lottie data={data} onReady={onReady} {...props} {...more} />)
  return { ...screen, again, onReady, animation: onReady.mock.calls[0]![0] }
}

beforeEach(() => {
  root.style.setProperty('--kv-brand', '#ff0000')
  root.style.setProperty('--kv-border', 'rgb(0 0 0 / 0.1)')
})
afterEach(() => cdp().send('Emulation.setEmulatedMedia', { features: [] } as never))

test.each([
  ['a paint whose name has the prefix gets its theme colour', square('color.brand'), [1, 0, 0, 0.5]],
  ['a paint whose name lacks the prefix gets its theme colour', square('brand'), [1, 0, 0, 0.5]],
  ['a paint with an unknown name keeps its colour', square('sky'), [0, 0, 0, 0.5]],
  ['an animated colour stays as it is', square('brand', { a: 1, k: ['keys'] }), ['keys']],
  ['a theme colour that isn’t in hex format is ignored', square('line'), [0, 0, 0, 0.5]],
])('%s', (_, data, fill) => {
  const before = structuredClone(data)
  expect(fillOf(recolor(data, { brand: '--kv-brand', line: '--kv-border' }, root))).toEqual(fill)
  expect(data).toEqual(before)
})

test('updates its colours when the theme changes', async () => {
  const { container, onReady } = await show({})
  const color = () => container.querySelector('path[fill]')?.getAttribute('fill')
  await expect.poll(color).toBe('rgb(255,0,0)')
  root.style.setProperty('--kv-brand', '#00f')
  root.dataset.theme = 'other'
  await expect.poll(color).toBe('rgb(0,0,255)')
  expect(onReady).toHaveBeenCalledTimes(2)
  delete root.dataset.theme
})

test('a canvas keeps its colours when it is resized', async () => {
  const { container } = await show({ renderer: 'canvas', dpr: 1, style: { width: 50, height: 50 } })
  const canvas = () => container.querySelector('canvas')
  const middle = () => {
    const { width, height } = canvas()!
    return [
      ...canvas()!
        .getContext('2d')!
        .getImageData(width / 2, height / 2, 1, 1)
        .data.slice(0, 3),
    ]
  }
  await expect.poll(middle).toEqual([255, 0, 0])
  ;(container.firstElementChild as HTMLElement).style.width = '80px'
  await expect.poll(() => canvas()!.width).toBe(80)
  await expect.poll(middle).toEqual([255, 0, 0])
})

test('with reduced motion, a single frame shows', async () => {
  await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] } as never)
  const { animation, again } = await show({ beat: 1 })
  await again({ beat: 2 })
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(animation.currentFrame).toBe(60)
})

test('a slowed animation without a loop stops at its last frame, and a new `beat` plays it again', async () => {
  const { animation, again } = await show({ fps: 30, speed: 20, loop: false, beat: 'a' })
  await expect.poll(() => animation.currentFrame).toBe(119)
  const go = vi.spyOn(animation, 'goToAndStop')
  await again({ beat: 'a' })
  await new Promise((resolve) => setTimeout(resolve, 80))
  expect(go).not.toHaveBeenCalled()
  await again({ beat: 'b' })
  expect(go).toHaveBeenCalledWith(0, true)
  await expect.poll(() => animation.currentFrame).toBe(119)
})
