import {
  ALL_FORMATS,
  BlobSource,
  BufferTarget,
  Input,
  Mp4OutputFormat,
  Output,
  VideoSample,
  VideoSampleSink,
  VideoSampleSource,
} from 'mediabunny'
import { expect, test, vi } from 'vitest'
import { transcodeVideo } from './transcodeVideo'

const COLORS = { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false } as const

const SIXTY = Array.from({ length: 60 }, () => 1 / 60)

/** A black clip whose colours are stored as cameras do it. `durations`: of its pictures, in seconds. */
async function cameraClip(width: number, height: number, durations = SIXTY): Promise<Blob> {
  const output = new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() })
  const source = new VideoSampleSource({ codec: 'avc', bitrate: 1_000_000 })
  output.addVideoTrack(source)
  await output.start()
  const black = new Uint8Array(width * height * 1.5).fill(16, 0, width * height).fill(128, width * height)
  let timestamp = 0
  for (const duration of durations) {
    const format = { format: 'I420', codedWidth: width, codedHeight: height, colorSpace: COLORS } as const
    const sample = new VideoSample(black, { ...format, timestamp, duration })
    timestamp += duration
    await source.add(sample)
    sample.close()
  }
  await output.finalize()
  return new Blob([output.target.buffer!], { type: 'video/mp4' })
}

/** The brightness of each picture, from 0 to 255. */
async function readPictures(clip: Blob): Promise<number[]> {
  const track = await new Input({ formats: ALL_FORMATS, source: new BlobSource(clip) }).getPrimaryVideoTrack()
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!
  const found: number[] = []
  for await (const sample of new VideoSampleSink(track!).samples()) {
    sample.draw(pen, 0, 0, 1, 1)
    found.push(pen.getImageData(0, 0, 1, 1).data[0]!)
    sample.close()
  }
  return found
}

test.each([
  ['a cropped clip', 640, 480],
  ['a clip that gets smaller', 2560, 1440],
])('%s keeps its colours, and only half of 60 pictures a second', async (_, width, height) => {
  const { blob } = await transcodeVideo(await cameraClip(width, height), { shape: 1 })
  const pictures = await readPictures(blob)
  expect(pictures).toHaveLength(30)
  expect(Math.max(...pictures)).toBeLessThan(5)
})

test('a screen recording keeps the picture that stays after a quick change', async () => {
  const { blob } = await transcodeVideo(await cameraClip(320, 240, [0.5, 0.01, 2]), { shape: 1 })
  expect(await readPictures(blob)).toHaveLength(3)
  expect(await new Input({ formats: ALL_FORMATS, source: new BlobSource(blob) }).computeDuration()).toBeCloseTo(2.51)
})

test('if the phone takes the encoder away, the clip is converted again', async () => {
  const clip = await cameraClip(320, 240)
  const encode = vi.spyOn(VideoEncoder.prototype, 'encode').mockImplementationOnce(() => {
    throw new DOMException('reclaimed', 'QuotaExceededError')
  })
  expect(await readPictures((await transcodeVideo(clip, { shape: 1 })).blob)).toHaveLength(30)
  encode.mockRestore()
})
