import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { setPerfMode } from '#/core/device/perfMode'
import { celebrate } from './celebrate'
import { drawConfetti, flying } from './confettiScene'

const sky = () => document.querySelector<HTMLCanvasElement>('canvas[data-kv-confetti]')
const waitFor = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const reduceMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] } as never)

async function allLanded() {
  flying.length = 0
  await expect.poll(sky).toBeNull()
}

test.each([
  ['full', 54],
  ['lite', 27],
] as const)(
  'stars fly in three waves: in %s mode there are %i particles, and the canvas is removed after the last one',
  async (tier, all) => {
    setPerfMode(tier)
    const launch = vi.spyOn(flying, 'push')
    celebrate('stars')
    expect(launch).toHaveBeenCalledTimes(all / 3)
    await expect.poll(() => launch.mock.calls.length).toBe(all)
    launch.mockRestore()
    await expect.poll(sky).toBeNull()
    expect(flying).toHaveLength(0)
    setPerfMode('full')
  },
)

test('there are never more than 180 particles at a time', async () => {
  for (let k = 0; k < 4; k++) celebrate('burst')
  expect(flying).toHaveLength(180)
  await allLanded()
})

test('cancelling prevents further shots', async () => {
  const stop = celebrate('gold')
  const first = flying.length
  stop()
  await waitFor(250)
  expect(flying.length).toBeLessThanOrEqual(first)
  await allLanded()
})

test('shots start at the element, unless it has no box or they have their own origin', async () => {
  const at = document.createElement('div')
  at.style.cssText = 'position:fixed;left:40px;top:60px;width:20px;height:20px'
  document.body.append(at)
  const lefts = () => [...new Set(flying.map(({ x }) => Math.round(x)))]

  celebrate('pop', { at })
  expect(lefts()).toEqual([50])
  await allLanded()
  celebrate('cannons', { at })()
  expect(lefts()).toEqual([0, innerWidth])
  await allLanded()
  at.style.display = 'none'
  celebrate('pop', { at })
  expect(lefts()).toEqual([innerWidth / 2])
  await allLanded()
  at.remove()
})

test('the confetti is visible and has the given colours', async () => {
  const inks = () => {
    const { width, height } = sky()!
    const { data } = sky()!.getContext('2d')!.getImageData(0, 0, width, height)
    const seen = new Set<string>()
    for (let k = 0; k < data.length; k += 4) if (data[k + 3] === 255) seen.add(`${data[k]},${data[k + 1]},${data[k + 2]}`)
    return seen
  }
  document.documentElement.style.setProperty('--test-ink', 'rgb(1, 2, 3)')
  celebrate('pop', { colors: ['var(--test-ink)'] })
  // Keeps a single particle at its first moment, so that the time of the next frame doesn't matter.
  flying.splice(1)
  // A square may be seen from its edge.
  Object.assign(flying[0]!, { shape: 'circle' })
  drawConfetti(sky()!.getContext('2d')!, 1, performance.now())
  expect([...inks()]).toEqual(['1,2,3'])
  await allLanded()
})

test('with reduced motion, there is no confetti', async () => {
  await reduceMotion('reduce')
  celebrate('burst')()
  expect(sky()).toBeNull()
  await reduceMotion('')
})
