import { fitWithin, PHOTO_MAX_SIDE } from '#/profile/me/photos/resizePhoto'

const FRAME_QUALITY = 0.9
/** The very last moment of a video often has no picture. */
const BEFORE_END_S = 0.05

export interface VideoMeta {
  /** In seconds. */
  duration: number
  width: number
  height: number
}

function openVideo(preload: 'metadata' | 'auto'): HTMLVideoElement {
  const video = document.createElement('video')
  return Object.assign(video, { preload, muted: true, playsInline: true })
}

/** Frees the decoder, of which a phone has few. */
function close(video: HTMLVideoElement): void {
  video.removeAttribute('src')
  video.load()
}

export async function readVideoMeta(url: string): Promise<VideoMeta> {
  const video = openVideo('metadata')
  try {
    await new Promise<void>((resolve, reject) => {
      video.onloadedmetadata = () => resolve()
      video.onerror = () => reject(new Error('decode failed'))
      video.src = url
    })
    const { duration, videoWidth: width, videoHeight: height } = video
    if (!Number.isFinite(duration) || duration <= 0) throw new Error('no duration')
    // Only its sound can be read.
    if (!width || !height) throw new Error('decode failed')
    return { duration, width, height }
  } finally {
    close(video)
  }
}

/** One moment of a video as a JPEG, in a `data:` address. `most`: the longer side, in px. */
export async function grabVideoFrame(url: string, seconds: number, most = PHOTO_MAX_SIDE): Promise<string> {
  const video = openVideo('auto')
  video.crossOrigin = 'anonymous'
  try {
    await new Promise<void>((resolve, reject) => {
      video.onloadeddata = () => {
        video.onseeked = () => resolve()
        video.currentTime = Math.min(Math.max(0, seconds), Math.max(0, video.duration - BEFORE_END_S))
      }
      video.onerror = reject
      video.src = url
    })
    const canvas = Object.assign(document.createElement('canvas'), fitWithin(video.videoWidth, video.videoHeight, most))
    canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
    return canvas.toDataURL('image/jpeg', FRAME_QUALITY)
  } catch {
    throw new Error('frame failed')
  } finally {
    close(video)
  }
}
