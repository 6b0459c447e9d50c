import { resizePhoto } from '#/core/media/resizePhoto'
import { forgetFile, releaseFile, showFile } from '#/core/media/videoFiles'
import { grabVideoFrame, readVideoMeta } from '#/core/media/videoFrames'
import { newId } from '#/lib/newId'
import { POST_FRAME_RATIO } from '../framing'
import type { FrameCrop, FrameTrim } from '../post'
import { canTranscodeVideo } from './transcodeVideo'

export const MAX_POST_MEDIA = 5
export const MAX_VIDEO_SECONDS = 60
/** Cameras that stop at the limit write a little more. */
const TAIL_S = 0.5
/** Of a photo that is looked at here, in px: a panorama fills its frame, too. */
const COVER_LEAST_SIDE = 720

/** A photo or a video on its way into a post. */
export interface MediaItem {
  /** Unlike every other, also over restarts: drafts keep theirs. */
  id: string
  kind: 'photo' | 'video'
  /** The photo, or a still of the video, in a size to look at. */
  cover: string
  /** The photo as it was picked: what is published is cut out of it. */
  file?: Blob
  /** Of a video, like all that follows up to `trim`. */
  url?: string
  /** In seconds, up to the limit. */
  duration?: number
  /** The file goes on a little after `duration`: that is cut off. */
  hasTail?: boolean
  /** The second from which the cover was taken. */
  at?: number
  /** Width to height. */
  ratio?: number
  trim?: FrameTrim
  crop?: FrameCrop
  /** Width to height of the frame in which it was cropped. */
  shape?: number
  /** False: the video's address isn't ours to release. */
  owned?: boolean
  /** The id that it has in the phone's gallery. */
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

/** Rejects when the file is neither a picture nor a video that this phone can read. */
export async function fileToMediaItem(file: Blob, from?: string): Promise<MediaItem> {
  if (!file.type.startsWith('video/')) {
    return { id: newId(), kind: 'photo', cover: await resizePhoto(file, { least: COVER_LEAST_SIDE }), file, from }
  }
  const url = showFile(file)
  try {
    return await readVideo(url, from)
  } catch (error) {
    releaseFile(url)
    throw error
  }
}

/** A video of the phone's gallery, read where it lies. */
export const videoUrlToMediaItem = async (url: string, from?: string): Promise<MediaItem> => ({
  ...(await readVideo(url, from)),
  owned: false,
})

export function revokeMediaItem(item: MediaItem | null | undefined): void {
  if (!item?.url) return
  if (item.owned === false) forgetFile(item.url)
  else releaseFile(item.url)
}

/** The part of a video that goes out; none when that is all of it. */
export const keptPart = ({ trim, hasTail, duration = 0 }: MediaItem): FrameTrim | undefined =>
  trim ?? (hasTail ? { start: 0, end: duration } : undefined)

/** Width to height of what the others see of an item: a clip alone keeps its own shape, everything else stands in the same frame. */
export function frameShape(item: MediaItem, alone: boolean): number {
  return alone && item.kind === 'video' ? (item.ratio ?? 9 / 16) : POST_FRAME_RATIO
}
