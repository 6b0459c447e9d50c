import type { Person } from '#/people/person'
import { screeningSkipReason } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import type { Bilingual } from '#/ui/i18n/locale'
import type { FrameCrop, FrameTrim } from '../post'
import { cutPicture } from './cut'
import { frameShape, keptPart, type MediaItem } from './mediaItem'

/** What this phone thinks of a frame. The server gets it along. */
export type FrameCheck = Pick<ScreeningVerdict, 'level' | 'score' | 'parts'> & { skip: string }

export interface PostFrameInput {
  /** Already cut. */
  cover: string
  video?: string
  /** In whole seconds. */
  duration?: number
  /** What the person left of the video. Nothing else of it may leave the phone. */
  trim?: FrameTrim
  crop?: FrameCrop
  /** Width to height of the frame in which the video is seen. */
  shape?: number
  check?: FrameCheck
}

/** A post as it was written, ready to go out. */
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

/** An item as it goes out. Rejects when its picture can't be cut here: then nothing may be sent in its place. */
export async function toFrame(item: MediaItem, alone: boolean, verdict: ScreeningVerdict | undefined): Promise<PostFrameInput> {
  const { kind, url, duration = 0, crop } = item
  const shape = item.shape ?? frameShape(item, alone)
  const cover = await cutPicture(item.cover, shape, crop)
  const check = checkOf(verdict)
  if (kind === 'photo') return { cover, check }
  return { cover, video: url, duration: Math.round(duration), trim: keptPart(item), crop, shape, check }
}
