import { expect, test, vi } from 'vitest'
import { footballImage, onFootballImage } from './footballImages'

test('an image requested offline loads when the network returns', async () => {
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockRejectedValueOnce(new Error('offline')).mockResolvedValue()
  const come = vi.fn()
  onFootballImage(come)
  expect(footballImage('ball', 'jade')).toBeNull()
  await vi.waitFor(() => {
    dispatchEvent(new Event('online'))
    expect(come).toHaveBeenCalledWith('ball/jade')
  })
  expect(footballImage('ball', 'jade')).not.toBeNull()
  expect(decode).toHaveBeenCalledTimes(2)
})
