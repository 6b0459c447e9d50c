import type { Region } from './cropRegions'
import type { Classes } from './verdict'

export type ClassifierQuestion =
  | { kind: 'load' }
  /** Classifies a new picture, or a region of the last one. `skipFlat`: blank pictures aren't classified. */
  | { kind: 'look'; picture?: ImageBitmap; region?: Region; skipFlat?: boolean }
  /** Releases the last picture. */
  | { kind: 'close' }

/** The responses, by the kind of the question. */
export interface ClassifierAnswers {
  load: 'ready' | 'no-webgl'
  look: Classes | 'flat'
  close: null
}

export type ClassifierReply = { id: number; answer: ClassifierAnswers[keyof ClassifierAnswers] } | { id: number; failed: string }
