import type { FrameCrop } from '../post'

export const NO_CROP: FrameCrop = { zoom: 1, x: 0, y: 0 }
export const ZOOM_RANGE = [1, 2.5] as const

const clamp = (value: number, most: number) => Math.min(most, Math.max(-most, value)) || 0

/** The nearest crop that leaves no part of the frame empty. */
export function clampCrop({ zoom, x, y }: FrameCrop): FrameCrop {
  const held = Math.min(ZOOM_RANGE[1], Math.max(ZOOM_RANGE[0], zoom))
  const most = 1 - 1 / held
  return { zoom: held, x: clamp(x, most), y: clamp(y, most) }
}

export interface Region {
  left: number
  top: number
  width: number
  height: number
}

/** The part of a picture, in its own pixels, that a frame of a shape shows: the same that `cropStyle` draws over a covering picture. */
export function seenRegion(width: number, height: number, shape: number, crop: FrameCrop = NO_CROP): Region {
  const { zoom, x, y } = clampCrop(crop)
  const covering = { width: Math.min(width, height * shape), height: Math.min(height, width / shape) }
  const [seenWidth, seenHeight] = [covering.width / zoom, covering.height / zoom]
  return {
    left: (width - seenWidth - x * covering.width) / 2,
    top: (height - seenHeight - y * covering.height) / 2,
    width: seenWidth,
    height: seenHeight,
  }
}

/** Up to a line of pixels, everything is seen. */
export const isWhole = (region: Region, width: number, height: number): boolean =>
  width - region.width < 1.5 && height - region.height < 1.5

const QUALITY = 0.92

/** A picture of which only what its frame shows is left. */
export async function cutPicture(src: string, shape: number, crop?: FrameCrop): Promise<string> {
  const image = new Image()
  image.src = src
  await image.decode()
  const { naturalWidth, naturalHeight } = image
  const { left, top, width, height } = seenRegion(naturalWidth, naturalHeight, shape, crop)
  if (isWhole({ left, top, width, height }, naturalWidth, naturalHeight)) return src
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: Math.max(1, Math.round(width)), height: Math.max(1, Math.round(height)) })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('no 2d context')
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(image, left, top, width, height, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/jpeg', QUALITY)
}
