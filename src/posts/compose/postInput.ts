import type { Bilingual } from '#/core/i18n/locale'
import { imageBlob } from '#/core/media/imageBlob'
import { resizePhoto } from '#/core/media/resizePhoto'
import { fileOfUrl } from '#/core/media/videoFiles'
import type { Person } from '#/people/person'
import { screeningSkipReason } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import type { FrameCrop, FrameTrim } from '../post'
import { visibleRegion } from './cut'
import { frameShape, type MediaItem, publishedPart } from './mediaItem'
import { canCutVideo, UncutError } from './transcodeVideo'

/** The result of checking a frame on this phone. It is sent to the server. */
type FrameCheck = Pick<ScreeningVerdict, 'level' | 'score' | 'parts'> & { skip: string }

export interface PostFrameInput {
  /** Already cropped. */
  cover: string
  video?: string
  /** In whole seconds. */
  duration?: number
  /** The part of the video that the user has kept. Nothing else of it may leave the phone. */
  trim?: FrameTrim
  /** The video is sent without its sound. */
  silent?: boolean
  crop?: FrameCrop
  /** Width divided by height of the frame in which the video is shown. */
  shape?: number
  check?: FrameCheck
}

/** A finished post, ready to be published. */
export interface PostInput {
  author: Person
  frames: PostFrameInput[]
  caption: string
  ask?: { question: string; options: string[] }
  place?: Bilingual
  /** The gazetteer's id of the place. */
  cityId?: string
  tags: Person[]
  sound?: { id: string; offset: number }
}

export const checkOf = (verdict: ScreeningVerdict | undefined): FrameCheck | undefined =>
  verdict && { level: verdict.level, score: verdict.score, parts: verdict.parts, skip: screeningSkipReason() }

/** Converts an item for publishing. Rejects if it can't be cropped or trimmed as shown. Nothing may be sent instead. */
export async function toFrame(item: MediaItem, alone: boolean, check: FrameCheck | undefined): Promise<PostFrameInput> {
  const { kind, url, duration = 0, silent, crop, file } = item
  const shape = frameShape(item, alone)
  const cropPicture = (picture: Blob) =>
    resizePhoto(picture, { selectRegion: (width, height) => visibleRegion(width, height, shape, crop) })
  // The original may have been deleted from the phone since the user picked it.
  const cover = (file && (await cropPicture(file).catch(() => null))) ?? (await cropPicture(imageBlob(item.cover)))
  if (kind === 'photo' || !url) return { cover, check }
  const seen = { trim: publishedPart(item), crop, shape }
  if (!(await canCutVideo(await fileOfUrl(url), seen))) throw new UncutError('no encoder')
  return { cover, video: url, duration: Math.round(duration), silent, ...seen, check }
}
