import type { Region } from '#/core/media/resizePhoto'
import { clamp } from '#/lib/clamp'
import type { FrameCrop } from '../post'

export const NO_CROP: FrameCrop = { zoom: 1, x: 0, y: 0 }
export const ZOOM_RANGE = [1, 2.5] as const

/** The nearest crop that leaves no part of the frame empty. */
export function clampCrop({ zoom, x, y, ...place }: FrameCrop): FrameCrop {
  const clampedZoom = clamp(zoom, ZOOM_RANGE[0], ZOOM_RANGE[1])
  const most = 1 - 1 / clampedZoom
  return { ...place, zoom: clampedZoom, x: clamp(x, -most, most) || 0, y: clamp(y, -most, most) || 0 }
}

interface Size {
  width: number
  height: number
}

/**
 * The crop after the picture was dragged by this distance, in the same unit as the frame's size. `ratio`: the picture's width divided by
 * its height.
 */
export function dragCrop(crop: FrameCrop, by: { x: number; y: number }, frame: Size, ratio: number): FrameCrop {
  const { zoom, x, y, left, top } = crop
  // The shift is scaled together with the picture.
  const wanted = { ...crop, x: x + (2 * by.x) / frame.width / zoom, y: y + (2 * by.y) / frame.height / zoom }
  const clamped = clampCrop(wanted)
  // A drag beyond the edge of the zoomed part moves the rest of the picture into the frame.
  const moveCenter = (excess: number, size: number, whole: number, before = 0.5) =>
    whole - size < 1 ? before : clamp(before - (excess * size) / 2 / (whole - size), 0, 1)
  return {
    ...clamped,
    left: moveCenter(wanted.x - clamped.x, frame.width, frame.height * ratio, left),
    top: moveCenter(wanted.y - clamped.y, frame.height, frame.width / ratio, top),
  }
}

/**
 * The part of a picture, in its own pixels, that a frame of this shape shows. Must match what `cropStyle` shows of a picture with
 * `object-fit: cover`.
 */
export function visibleRegion(width: number, height: number, shape: number, crop: FrameCrop = NO_CROP): Region {
  const { zoom, x, y, left = 0.5, top = 0.5 } = clampCrop(crop)
  const covering = { width: Math.min(width, height * shape), height: Math.min(height, width / shape) }
  const [seenWidth, seenHeight] = [covering.width / zoom, covering.height / zoom]
  return {
    left: (width - covering.width) * left + (covering.width - seenWidth - x * covering.width) / 2,
    top: (height - covering.height) * top + (covering.height - seenHeight - y * covering.height) / 2,
    width: seenWidth,
    height: seenHeight,
  }
}

/** Whether the region is the whole picture, give or take a row of pixels. */
export const isWholePicture = (region: Region, width: number, height: number): boolean =>
  width - region.width < 1.5 && height - region.height < 1.5
