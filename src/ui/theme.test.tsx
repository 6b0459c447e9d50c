/*
 * Runs in a browser and checks how long a four-second fade lasts under the theme's styles once the
 * user prefers less motion, with and without the classes that exempt an element.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import './theme.css'

/**
 * The setting outlives a single test, so `afterAll` has to put it back.
 */
const reduceMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] } as never)
beforeAll(() => reduceMotion('reduce'))
afterAll(() => reduceMotion('no-preference'))

test.each([
  ['', 1, '0'],
  ['passes', 9000, '1'],
  ['keeps-time', 4000, '0.5'],
])('with reduced motion, an element that fades out with the class "%s" takes %i ms', (name, duration, halfway) => {
  const element = document.createElement('p')
  element.className = name
  element.style.cssText = '--passes: 9s; animation: fades 4s linear both'
  document.head.append(Object.assign(document.createElement('style'), { textContent: '@keyframes fades { to { opacity: 0 } }' }))
  document.body.append(element)
  const [animation] = element.getAnimations()
  expect(animation!.effect!.getComputedTiming().duration).toBe(duration)
  animation!.pause()
  // The 1 ms case is read at its end, where `both` holds the final opacity of 0; the others at
  // half their time.
  animation!.currentTime = duration === 1 ? 1 : duration / 2
  expect(getComputedStyle(element).opacity).toBe(halfway)
  element.remove()
})
