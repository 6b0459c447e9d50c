import type { Region } from './cropRegions'
import type { Classes } from './verdict'

export type ClassifierQuestion =
  | { kind: 'load' }
  /** A new picture, or a region of the last one. A blank one may go unlooked at. */
  | { kind: 'look'; picture?: ImageBitmap; region?: Region; skipFlat?: boolean }
  /** The last picture isn't needed any more. */
  | { kind: 'close' }

/** By its question's kind. */
export interface ClassifierAnswers {
  load: 'ready' | 'no-webgl'
  look: Classes | 'flat'
  close: null
}

export type ClassifierReply = { id: number; answer: ClassifierAnswers[keyof ClassifierAnswers] } | { id: number; failed: string }
