import { expect, test, vi } from 'vitest'
import { filmedClip } from '#/core/media/drawn.testing'
import { fileToMediaItem } from './mediaItem'
import { toFrame } from './postInput'
import { transcodeVideo, UncutError } from './transcodeVideo'

test('a phone that can’t encode videos publishes whole ones, but none with hidden parts', async () => {
  const clip = await filmedClip({ seconds: 2, place: '+35.6892+051.3890/' })
  vi.stubGlobal('VideoEncoder', undefined)
  const { blob, skip } = await transcodeVideo(clip)
  expect([skip, (await blob.text()).includes('35.6892')]).toEqual(['unsupported', false])

  const item = await fileToMediaItem(clip)
  expect(await toFrame(item, true, undefined)).toMatchObject({ video: item.url })
  // Together with other items it gets the common frame, which hides its sides.
  await expect(toFrame(item, false, undefined)).rejects.toThrow(UncutError)
  for (const cut of [{ shape: 0.8 }, { trim: { start: 0, end: 1 } }, { shape: 4 / 3, crop: { zoom: 2, x: 0, y: 0 } }])
    await expect(transcodeVideo(clip, cut)).rejects.toThrow(UncutError)
})
