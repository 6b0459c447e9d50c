import { expect, test, vi } from 'vitest'
import { footballImage, onFootballImage } from './footballImages'

test('a picture that was asked for without a network comes with it', async () => {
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
