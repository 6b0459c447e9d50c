/*
 * Checks that football images recover from a failed load once the browser reports that it is
 * online. The first test follows the loader itself, the second a disc whose substitute picture
 * must give way to its own.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { ensureAssets } from '#/updates/assetWorker'
import { drawDisc } from './drawDisc'
import { footballImage, onFootballImage } from './footballImages'
import { footballPalette } from './palette'

// Asset downloads succeed by default here, and a test can make a single one fail.
vi.mock('#/updates/assetWorker', () => ({ ensureAssets: vi.fn(async () => true) }))

test('an image requested offline loads when the network returns', async () => {
  // Only the first decoding fails, so the two calls expected below are the failure and one retry.
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockRejectedValueOnce(new Error('offline')).mockResolvedValue()
  const come = vi.fn()
  onFootballImage(come)
  expect(footballImage('ball', 'jade')).toBeNull()
  // The event is sent again on each attempt, because the failure arrives asynchronously and an
  // early event could come before it.
  await vi.waitFor(() => {
    dispatchEvent(new Event('online'))
    expect(come).toHaveBeenCalledWith('ball/jade')
  })
  expect(footballImage('ball', 'jade')).not.toBeNull()
  expect(decode).toHaveBeenCalledTimes(2)
  decode.mockRestore()
})

test('a disc is drawn with its own picture as soon as that replaces the free one', async () => {
  // The download fails, so the first picture is the free disc's.
  vi.mocked(ensureAssets).mockResolvedValueOnce(false)
  const canvas = document.createElement('canvas').getContext('2d')!
  const drawn = vi.spyOn(CanvasRenderingContext2D.prototype, 'drawImage')
  onTestFinished(() => drawn.mockRestore())
  const palette = footballPalette()
  const picture = () => {
    drawDisc(canvas, 20, 20, 10, 'a', 'classic', 'none', palette, false)
    // Looks only at image elements, ignoring canvases, and takes the latest one drawn.
    return drawn.mock.calls.flatMap(([image]) => (image instanceof HTMLImageElement ? image.src : [])).at(-1)
  }
  await vi.waitFor(() => expect(picture()).toMatch(/classic\.webp$/))
  await vi.waitFor(() => {
    dispatchEvent(new Event('online'))
    // The suffix `?1` tells the newly loaded picture from the earlier one, whose address ends in
    // `.webp`.
    expect(picture()).toMatch(/classic\.webp\?1$/)
  })
})
