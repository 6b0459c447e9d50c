import { type RefObject, useEffect } from 'react'
import { clamp } from '#/lib/clamp'
import { type ClipPictures, decodeClip, playClip } from './clipPictures'
import { fitWithin, PHOTO_MAX_SIDE } from './resizePhoto'

const FRAME_QUALITY = 0.9
/** The very end of a video often has no frame. */
const BEFORE_END_S = 0.05

interface VideoMeta {
  /** In seconds. */
  duration: number
  width: number
  height: number
}

/** Frees the decoder, of which a phone has only a few, and its frames: those of a 4K video take hundreds of megabytes. */
function closeVideo(video: HTMLVideoElement): void {
  video.removeAttribute('src')
  video.load()
}

/** Frees a player when its screen unmounts, instead of at the next garbage collection. */
export function usePlayerClosed(video: RefObject<HTMLVideoElement | null>): void {
  useEffect(() => {
    const player = video.current
    return () => {
      if (player) closeVideo(player)
    }
  }, [video])
}

export async function readVideoMeta(url: string): Promise<VideoMeta> {
  const video = Object.assign(document.createElement('video'), { preload: 'metadata', muted: true, playsInline: true })
  try {
    await new Promise<void>((resolve, reject) => {
      video.onloadedmetadata = () => resolve()
      video.onerror = () => reject(new Error('decode failed'))
      video.src = url
    })
    const { duration, videoWidth: width, videoHeight: height } = video
    if (!Number.isFinite(duration) || duration <= 0) throw new Error('no duration')
    // Only its sound can be decoded.
    if (!width || !height) throw new Error('decode failed')
    return { duration, width, height }
  } finally {
    closeVideo(video)
  }
}

interface GrabOptions {
  /** Maximum length of the longer side, in px. */
  most?: number
  /** How many seconds earlier the frame may be, if that is cheaper. */
  near?: number
}

/** A video frame as a JPEG in a `data:` address. */
export async function grabVideoFrame(url: string, seconds: number, { most = PHOTO_MAX_SIDE, near = 0 }: GrabOptions = {}): Promise<string> {
  const fitSize = (width: number, height: number) => fitWithin(width, height, most)
  // Decoding a single frame takes a tenth of a player's memory, but some phones support only the player.
  for (const open of [decodeClip, playClip]) {
    let clip: ClipPictures | undefined
    try {
      clip = await open(url, { fitSize })
      const picture = await clip.at(clamp(seconds, 0, Math.max(0, clip.duration - BEFORE_END_S)), near)
      const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height })
      canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(picture)
      return canvas.toDataURL('image/jpeg', FRAME_QUALITY)
    } catch {
      // The other way may support this video.
    } finally {
      clip?.close()
    }
  }
  throw new Error('frame failed')
}
