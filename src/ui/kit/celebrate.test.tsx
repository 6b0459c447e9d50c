import { expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { setPerfMode } from '#/core/device/perfMode'
import { celebrate } from './celebrate'

const particles = () => [...document.querySelectorAll<HTMLElement>('[data-kv-confetti] > i')]
const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
const reduceMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] } as never)

async function allLanded() {
  for (const particle of particles()) for (const flight of particle.getAnimations()) flight.finish()
  await expect.poll(() => document.querySelector('[data-kv-confetti]')).toBeNull()
}

test.each([
  ['full', 54],
  ['lite', 27],
] as const)('stars fly in three waves: on the %s tier %i in all, and the layer leaves with the last', async (tier, all) => {
  setPerfMode(tier)
  celebrate('stars')
  expect(particles()).toHaveLength(all / 3)
  let later = 0
  const counting = new MutationObserver((changes) => {
    for (const { addedNodes } of changes) later += addedNodes.length
  })
  counting.observe(document.querySelector('[data-kv-confetti]')!, { childList: true })
  await rest(260)
  expect(later).toBe((all * 2) / 3)
  counting.disconnect()
  await allLanded()
  setPerfMode('full')
})

test('never more than 180 particles at a time', async () => {
  for (let k = 0; k < 4; k++) celebrate('burst')
  expect(particles()).toHaveLength(180)
  await allLanded()
})

test('what is cancelled fires no more', async () => {
  const stop = celebrate('gold')
  const first = particles().length
  stop()
  await rest(250)
  expect(particles()).toHaveLength(first)
  await allLanded()
})

test('shots start at the element, unless it has no box or they have a place of their own', async () => {
  const at = document.createElement('div')
  at.style.cssText = 'position:fixed;left:40px;top:60px;width:20px;height:20px'
  document.body.append(at)
  const lefts = () =>
    new Set(particles().map(({ style }) => Math.round(Number.parseFloat(style.left) + Number.parseFloat(style.width) / 2)))

  celebrate('pop', { at })
  expect([...lefts()]).toEqual([50])
  await allLanded()
  celebrate('cannons', { at })()
  expect([...lefts()]).toEqual([0, innerWidth])
  await allLanded()
  at.style.display = 'none'
  celebrate('pop', { at })
  expect([...lefts()]).toEqual([innerWidth / 2])
  await allLanded()
  at.remove()
})

test('nothing flies for those who want no motion', async () => {
  await reduceMotion('reduce')
  celebrate('burst')()
  expect(particles()).toHaveLength(0)
  await reduceMotion('')
})
