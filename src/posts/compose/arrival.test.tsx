import { ALL_FORMATS, BlobSource, Input } from 'mediabunny'
import { beforeEach, expect, test } from 'vitest'
import { filmedClip, quarters } from '#/core/media/drawn.testing'
import { grabVideoFrame } from '#/core/media/videoFrames'
import { EMPTY_PERSON } from '#/people/person'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { TIMEOUT_MS } from '../../../dev/timeoutMs'
import { myPosts } from '../localPosts.testing'
import { fileToMediaItem } from './mediaItem'
import { toFrame } from './postInput'
import { useUploadJobsStore } from './uploadJobsStore'
import { publishPost } from './uploadQueue'

const { signIn } = claimStandIn()
beforeEach(() => signIn())

const PLACE = '+35.6892+051.3890/'

async function photo(width: number, height: number, type = 'image/jpeg', draw = quarters): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  draw(canvas.getContext('2d')!, 0)
  const blob = await new Promise<Blob>((done) => canvas.toBlob((made) => done(made!), type))
  return new File([blob], 'photo', { type })
}

/**
 * A JPEG as a phone held upright writes it: the picture is sideways, and the metadata contains its orientation and the place where it was
 * taken.
 */
async function phonePhoto(width: number, height: number): Promise<File> {
  const note = new TextEncoder().encode(`${PLACE}\0`)
  const exif = new DataView(new ArrayBuffer(44 + note.length))
  const entry = (at: number, ...[tag, kind, count, value]: [number, number, number, number]) => {
    exif.setUint16(at, tag)
    exif.setUint16(at + 2, kind)
    exif.setUint32(at + 4, count)
    if (kind === 3) exif.setUint16(at + 8, value)
    else exif.setUint32(at + 8, value)
  }
  new Uint8Array(exif.buffer).set(new TextEncoder().encode('Exif\0\0MM'))
  exif.setUint16(8, 42)
  exif.setUint32(10, 8)
  exif.setUint16(14, 2)
  entry(16, 0x010e, 2, note.length, 38)
  entry(28, 0x0112, 3, 1, 6)
  new Uint8Array(exif.buffer).set(note, 44)
  const head = new DataView(new ArrayBuffer(4))
  head.setUint16(0, 0xffe1)
  head.setUint16(2, exif.byteLength + 2)
  const plain = await photo(width, height)
  return new File([plain.slice(0, 2), head.buffer, exif.buffer, plain.slice(2)], 'photo.jpg', { type: 'image/jpeg' })
}

const NAMES = { '255,0,0': 'red', '0,255,0': 'green', '0,0,255': 'blue', '255,255,0': 'yellow', '255,255,255': 'white', '0,0,0': 'black' }

/** The size of a picture, and the colours in its four corners. */
async function readPicture(src: string) {
  const image = Object.assign(new Image(), { src, crossOrigin: 'anonymous' })
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  const pen = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
  pen.drawImage(image, 0, 0)
  const points = [
    [0.1, 0.1],
    [0.9, 0.1],
    [0.1, 0.9],
    [0.9, 0.9],
  ] as const
  const colors = points.map(([x, y]) => {
    const [...pixel] = pen.getImageData(Math.floor(x * width), Math.floor(y * height), 1, 1).data.slice(0, 3)
    return NAMES[pixel.map((value) => (value > 127 ? 255 : 0)).join() as keyof typeof NAMES]
  })
  return { size: [width, height], seen: colors.join(' ') }
}

/** The metadata of a file. */
async function tagsOf(file: Blob): Promise<string[]> {
  const text = new TextDecoder('latin1').decode(await file.arrayBuffer())
  const found = text.includes('35.6892') ? ['a place'] : []
  if (!file.type.startsWith('video/')) return [...found, ...(text.match(/EXIF|Exif|XMP /g) ?? [])]
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) })
  // Every file contains the time when it was created, which is the time of the upload.
  const { raw, creationTime: _, ...tags } = await input.getMetadataTags()
  return [...found, ...Object.keys(tags), ...Object.keys(raw ?? {})]
}

async function soundOf(file: Blob): Promise<boolean> {
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) })
  return (await input.getAudioTracks()).length > 0
}

/** Publishes a file unchanged, and returns what the server has afterwards. */
async function publishUnchanged(file: File) {
  const item = await fileToMediaItem(file)
  const frame = await toFrame(item, true, undefined)
  publishPost({ author: EMPTY_PERSON, frames: [frame], caption: '', tags: [] })
  // A 4K clip has to be compressed first, which takes time.
  await expect.poll(() => useUploadJobsStore.getState().jobs.map(({ phase }) => phase), { timeout: 3 * TIMEOUT_MS }).toEqual(['done'])
  useUploadJobsStore.setState({ jobs: [] })
  const { src, video } = myPosts()[0]!
  const kept = await (await fetch(video ?? src)).blob()
  const picture = video ? await grabVideoFrame(video, 0.5, { most: 9999 }) : src
  return { ...(await readPicture(picture)), tags: await tagsOf(kept), ...(video && { sound: await soundOf(kept) }) }
}

const dot = (pen: CanvasRenderingContext2D) => pen.fillRect(0, 0, pen.canvas.width / 2, pen.canvas.height / 2)
const hum = (at: number) => Math.sin(at / 20) / 2
const UPRIGHT = 'red green blue yellow'

test.each<[string, () => Promise<File>, object]>([
  ['a photo', () => photo(3000, 4000), { size: [1152, 1440], seen: UPRIGHT, tags: [] }],
  ['a photo taken with an upright phone', () => phonePhoto(400, 300), { size: [300, 375], seen: 'blue red yellow green', tags: [] }],
  [
    'dark text on a transparent background',
    () => photo(400, 500, 'image/png', dot),
    { size: [400, 500], seen: 'black white white white', tags: [] },
  ],
  ['a panorama', () => photo(8000, 600), { size: [480, 600], seen: UPRIGHT, tags: [] }],
  ['a screenshot', () => photo(1080, 2340, 'image/png'), { size: [1080, 1350], seen: UPRIGHT, tags: [] }],
  [
    'a small clip with a location',
    () => filmedClip({ place: PLACE, sound: hum }),
    { size: [320, 240], seen: UPRIGHT, tags: [], sound: true },
  ],
  ['a clip without sound', () => filmedClip({ rotation: 90 }), { size: [240, 320], seen: 'blue red yellow green', tags: [], sound: false }],
  [
    'a 4K clip with a location',
    () => filmedClip({ width: 3840, height: 2160, place: PLACE, sound: hum }),
    { size: [1920, 1080], seen: UPRIGHT, tags: [], sound: true },
  ],
])('%s arrives on the server upright and without metadata', async (_, make, expected) => {
  expect(await publishUnchanged(await make())).toEqual(expected)
})

test('the files of this table do have metadata, and damaged ones are refused', async () => {
  const clip = await filmedClip({ place: PLACE })
  expect([await tagsOf(clip), await tagsOf(await phonePhoto(40, 30))]).toEqual([
    ['a place', '©xyz'],
    ['a place', 'Exif'],
  ])
  const half = (file: File) => new File([file.slice(0, 60)], file.name, { type: file.type })
  for (const file of [half(clip), half(await photo(40, 30))]) await expect(fileToMediaItem(file)).rejects.toThrow('decode failed')
})
