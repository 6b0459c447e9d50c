import type { Region } from '#/core/media/resizePhoto'
import { clamp } from '#/lib/clamp'
import type { FrameCrop } from '../post'

export const NO_CROP: FrameCrop = { zoom: 1, x: 0, y: 0 }
export const ZOOM_RANGE = [1, 2.5] as const

/** The nearest crop that leaves no part of the frame empty. */
export function clampCrop({ zoom, x, y }: FrameCrop): FrameCrop {
  const held = clamp(zoom, ZOOM_RANGE[0], ZOOM_RANGE[1])
  const most = 1 - 1 / held
  return { zoom: held, x: clamp(x, -most, most) || 0, y: clamp(y, -most, most) || 0 }
}

/**
 * The part of a picture, in its own pixels, that a frame of this shape shows. Must match what `cropStyle` shows of a picture with
 * `object-fit: cover`.
 */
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

/** Whether the region is the whole picture, give or take a row of pixels. */
export const isWhole = (region: Region, width: number, height: number): boolean =>
  width - region.width < 1.5 && height - region.height < 1.5
