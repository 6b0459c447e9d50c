import { CROPPED_LEAST_SIDE, resizePhoto } from '#/core/media/resizePhoto'
import { createFileUrl, forgetFile, revokeFileUrl } from '#/core/media/videoFiles'
import { grabVideoFrame, readVideoMeta } from '#/core/media/videoFrames'
import { newId } from '#/lib/newId'
import { POST_FRAME_RATIO } from '../framing'
import type { FrameCrop, FrameTrim } from '../post'
import { NO_CROP } from './cut'
import { canTranscodeVideo } from './transcodeVideo'

export const MAX_POST_MEDIA = 5
export const MAX_VIDEO_SECONDS = 60
/** Cameras that stop at the limit record slightly more. */
const TAIL_S = 0.5

/** A photo or video that is being added to a post. */
export interface MediaItem {
  /** Unique also across restarts, because drafts keep the ids of their items. */
  id: string
  kind: 'photo' | 'video'
  /** The photo, or a still of the video, scaled for display. */
  cover: string
  /** The original photo, from which the published one is cropped. */
  file?: Blob
  /** Only for videos, like all fields from here to `silent`. */
  url?: string
  /** In seconds, up to the limit. */
  duration?: number
  /** The file is slightly longer than `duration`. The rest is cut off. */
  hasTail?: boolean
  /** The second from which the cover was taken. */
  at?: number
  /** Width divided by height. */
  ratio?: number
  trim?: FrameTrim
  /** The video is published without its sound. */
  silent?: boolean
  crop?: FrameCrop
  /** False: the video's URL belongs to someone else and must not be released. */
  owned?: boolean
  /** Its id in the phone's gallery. */
  from?: string
}

export class VideoTooLongError extends Error {
  constructor(readonly seconds: number) {
    super('too long')
  }
}

async function readVideo(url: string, from?: string): Promise<MediaItem> {
  const { duration, width, height } = await readVideoMeta(url)
  const hasTail = duration > MAX_VIDEO_SECONDS
  if (hasTail && (duration > MAX_VIDEO_SECONDS + TAIL_S || !(await canTranscodeVideo()))) throw new VideoTooLongError(Math.ceil(duration))
  const at = Math.min(0.1, duration / 2)
  const cover = await grabVideoFrame(url, at)
  return {
    id: newId(),
    kind: 'video',
    cover,
    url,
    duration: Math.min(duration, MAX_VIDEO_SECONDS),
    ...(hasTail && { hasTail }),
    at,
    ratio: width / height,
    from,
  }
}

/** People who stand have their heads near the top. */
const PHOTO_CROP: FrameCrop = { ...NO_CROP, top: 0.2 }

/** Rejects if the file isn't a picture or video that this phone can read. */
export async function fileToMediaItem(file: Blob, from?: string): Promise<MediaItem> {
  if (!file.type.startsWith('video/')) {
    return { id: newId(), kind: 'photo', cover: await resizePhoto(file, { least: CROPPED_LEAST_SIDE }), crop: PHOTO_CROP, file, from }
  }
  const url = createFileUrl(file)
  try {
    return await readVideo(url, from)
  } catch (error) {
    revokeFileUrl(url)
    throw error
  }
}

/** A video in the phone's gallery, read without copying it. */
export const videoUrlToMediaItem = async (url: string, from?: string): Promise<MediaItem> => ({
  ...(await readVideo(url, from)),
  owned: false,
})

export function revokeMediaItem(item: MediaItem | null | undefined): void {
  if (!item?.url) return
  if (item.owned === false) forgetFile(item.url)
  else revokeFileUrl(item.url)
}

/** The part of a video that is published; undefined if that is the whole video. */
export const publishedPart = ({ trim, hasTail, duration = 0 }: MediaItem): FrameTrim | undefined =>
  trim ?? (hasTail ? { start: 0, end: duration } : undefined)

/** Width divided by height of what others see. A single video keeps its own shape, and everything else has the same frame. */
export function frameShape(item: MediaItem, alone: boolean): number {
  return alone && item.kind === 'video' ? (item.ratio ?? 9 / 16) : POST_FRAME_RATIO
}
