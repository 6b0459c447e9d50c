/*
 * Checks that loadLottie strips the font addresses but keeps the rest of an animation.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { loadLottie } from './lottieFiles'

afterEach(() => vi.unstubAllGlobals())

test('a sticker can’t add styles to the page', async () => {
  const fonts = { list: [{ fName: 'A', fPath: "x');} body { display: none } a { b: url('" }] }
  // Without an array of layers, loadLottie would throw before it reaches the fonts.
  vi.stubGlobal('fetch', async () => Response.json({ layers: [], fonts }))
  expect(await loadLottie('https://example.com/sticker.json')).toEqual({ layers: [], fonts: { list: [{ fName: 'A' }] } })
})
