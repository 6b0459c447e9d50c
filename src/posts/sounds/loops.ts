import type { Bilingual } from '#/core/i18n/locale'

/** One instrument of a loop and the steps at which it plays. Steps are sixteenth notes, counted from 0. */
export interface LoopVoice {
  kind: 'pad' | 'pluck' | 'bass' | 'kick' | 'hat' | 'clap' | 'tom'
  on?: readonly number[]
  /** Degrees of the scale. A pad plays all at once, other instruments one after another. */
  degrees?: readonly number[]
  /** How many octaves higher a pluck plays. */
  octave?: number
  gain?: number
  /** The pitch of a tom, in Hz. */
  tone?: number
}

/** The description of a loop, from which the phone renders the audio. */
export interface LoopRecipe {
  bpm: number
  steps: number
  /** In Hz. */
  root: number
  /** Semitones above the root; fractions are quarter tones. */
  scale: readonly number[]
  voices: readonly LoopVoice[]
}

const SHUR = [0, 1.5, 3, 5, 7, 8, 10]
const CHAHARGAH = [0, 1, 3.5, 5, 7, 8, 11]
const MAJOR = [0, 2, 4, 5, 7, 9, 11]

/** Returns every `step`th step. */
const everyNthStep = (step: number, steps: number, from = 0) =>
  Array.from({ length: Math.ceil((steps - from) / step) }, (_, k) => from + k * step)

export const LOOPS: readonly { id: string; title: Bilingual; recipe: LoopRecipe }[] = [
  {
    id: 'kv:shur',
    title: { fa: 'شور', en: 'Shur' },
    recipe: {
      bpm: 84,
      steps: 32,
      root: 261.63,
      scale: SHUR,
      voices: [
        { kind: 'pad', degrees: [0, 4], gain: 0.9 },
        { kind: 'pluck', on: everyNthStep(2, 32), degrees: [0, 2, 4, 3, 5, 4, 2, 1, 0, 2, 4, 6, 5, 4, 2, 1], octave: 1, gain: 0.95 },
        { kind: 'bass', on: everyNthStep(8, 32), degrees: [0, 0, 3, 4] },
        { kind: 'kick', on: everyNthStep(8, 32), gain: 0.7 },
      ],
    },
  },
  {
    id: 'kv:tapesh',
    title: { fa: 'تپش', en: 'Pulse' },
    recipe: {
      bpm: 96,
      steps: 32,
      root: 233.08,
      scale: MAJOR,
      voices: [
        { kind: 'kick', on: [0, 6, 8, 14, 16, 22, 24, 30] },
        { kind: 'clap', on: everyNthStep(8, 32, 4), gain: 0.8 },
        { kind: 'hat', on: [2, 4, 6, 10, 12, 14, 18, 20, 22, 26, 28, 30, 31], gain: 1.1 },
        { kind: 'bass', on: [0, 3, 8, 11, 16, 19, 24, 27], degrees: [0, 0, 4, 4, 5, 5, 3, 3] },
      ],
    },
  },
  {
    id: 'kv:nimeshab',
    title: { fa: 'نیمه‌شب', en: 'Half Past Midnight' },
    recipe: {
      bpm: 68,
      steps: 32,
      root: 220,
      scale: SHUR,
      voices: [
        { kind: 'pad', degrees: [0, 2, 4], gain: 1.2 },
        { kind: 'kick', on: [0, 12, 16, 28], gain: 0.55 },
        { kind: 'hat', on: everyNthStep(8, 32, 6), gain: 0.6 },
        { kind: 'pluck', on: [4, 10, 20, 26], degrees: [4, 2, 5, 4], octave: 1, gain: 0.6 },
      ],
    },
  },
  {
    id: 'kv:daf',
    title: { fa: 'دف', en: 'Daf' },
    recipe: {
      bpm: 104,
      steps: 24,
      root: 196,
      scale: SHUR,
      voices: [
        { kind: 'tom', on: everyNthStep(6, 24), tone: 96, gain: 1.1 },
        { kind: 'tom', on: everyNthStep(6, 24, 3), tone: 168, gain: 0.7 },
        { kind: 'hat', on: everyNthStep(1, 24).filter((step) => step % 3), gain: 0.5 },
        { kind: 'clap', on: [6, 18], gain: 0.6 },
      ],
    },
  },
  {
    id: 'kv:chahargah',
    title: { fa: 'چهارگاه', en: 'Chahargah' },
    recipe: {
      bpm: 120,
      steps: 32,
      root: 293.66,
      scale: CHAHARGAH,
      voices: [
        {
          kind: 'pluck',
          on: [0, 1, 3, 4, 6].flatMap((step) => everyNthStep(8, 32, step)).sort((a, b) => a - b),
          degrees: [0, 2, 4, 2, 5, 4, 2, 0, 2, 4, 6, 4, 2, 1, 0, 2, 4, 5, 4, 2],
          octave: 1,
        },
        { kind: 'bass', on: everyNthStep(8, 32), degrees: [0, 4, 2, 0], gain: 1.1 },
        { kind: 'kick', on: everyNthStep(8, 32), gain: 0.8 },
        { kind: 'hat', on: everyNthStep(4, 32, 2), gain: 0.8 },
      ],
    },
  },
]

export const loopSeconds = ({ steps, bpm }: LoopRecipe): number => ((steps / 4) * 60) / bpm
