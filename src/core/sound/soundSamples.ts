/**
 * Lists the recorded sounds with their files and the settings for playing them. `selectSamples`
 * uses the group to choose what is loaded together, and `playSample` turns the other values into a
 * start position, a length, a volume and an optional filter. The names are derived from the keys
 * of the table, so a new entry is a valid `SampleName` at once.
 */
export type SampleGroup = 'ludo' | 'wheel' | 'shop' | 'game' | 'sheet' | 'football' | 'football-bed'

/**
 * The times are positions in the file, so `stop` must be greater than `trim`. `fade` must fit
 * between them, because it is counted back from the end.
 */
interface SoundSample {
  file: string
  group: SampleGroup
  /**
   * Multiplied by the gain that the caller passes: 0.45 here and 0.5 there give 0.225.
   */
  gain: number
  /** The start of the attack, in seconds. */
  trim?: number
  /** The end of playback, in seconds. By default, this is the end of the file. */
  stop?: number
  /** The length of the fade-out before that, in seconds. */
  fade?: number
  /** The cut-off frequency of a low-pass filter, in Hz. */
  lp?: number
  /** Belongs to the crowd noise that plays during a whole match. */
  bed?: boolean
}

/**
 * These paths have no host, so `fetch` resolves them against the page's own origin.
 */
const LUDO = '/game/ludo/sfx'
const UI = '/sfx/ui'
const FOOTBALL = '/game/football/sfx'

/**
 * `satisfies` checks the entries but keeps their exact keys, which an annotation as
 * `Record<string, SoundSample>` would lose. For example, `fb-whistle` starts 0.032 s into its file
 * and plays for 0.62 - 0.032 = 0.588 s. It keeps its volume for 0.388 s, then falls to silence in
 * the last 0.2 s.
 */
const table = {
  'step-1': { file: `${LUDO}/step-1.ogg`, group: 'ludo', gain: 0.5, trim: 0.047 },
  'step-2': { file: `${LUDO}/step-2.ogg`, group: 'ludo', gain: 0.5, trim: 0.079 },
  'step-3': { file: `${LUDO}/step-3.ogg`, group: 'ludo', gain: 0.45, trim: 0.086 },
  'kill-swing': { file: `${LUDO}/kill-swing.mp3`, group: 'ludo', gain: 0.85, trim: 0.018 },
  'tick-1': { file: `${UI}/tick-1.mp3`, group: 'wheel', gain: 0.3 },
  'tick-2': { file: `${UI}/tick-2.mp3`, group: 'wheel', gain: 0.3 },
  'wheel-stop': { file: `${UI}/wheel-stop.mp3`, group: 'wheel', gain: 0.8 },
  buy: { file: `${UI}/buy.mp3`, group: 'shop', gain: 0.45, trim: 0.012 },
  fanfare: { file: `${UI}/fanfare.mp3`, group: 'ludo', gain: 0.25 },
  vs: { file: `${UI}/vs.mp3`, group: 'game', gain: 0.3, trim: 0.153, stop: 3.6, fade: 0.6 },
  'slide-up': { file: `${UI}/sheet-open.mp3`, group: 'sheet', gain: 0.19, trim: 0.003 },
  'slide-down': { file: `${UI}/sheet-close.mp3`, group: 'sheet', gain: 0.25 },
  'fb-whistle': { file: `${FOOTBALL}/whistle.mp3`, group: 'football', gain: 0.16, trim: 0.032, stop: 0.62, fade: 0.2, lp: 3800 },
  'fb-whistle-long': { file: `${FOOTBALL}/whistle-long.mp3`, group: 'football', gain: 0.14, trim: 0.014, stop: 1.1, fade: 0.3, lp: 3800 },
  'fb-whistle-end': { file: `${FOOTBALL}/whistle-end.mp3`, group: 'football', gain: 0.2, trim: 0.05, lp: 3800 },
  'fb-kick-1': { file: `${FOOTBALL}/kick-1.mp3`, group: 'football', gain: 0.2, trim: 0.029 },
  'fb-kick-2': { file: `${FOOTBALL}/kick-2.mp3`, group: 'football', gain: 0.25, trim: 0.03 },
  'fb-kick-3': { file: `${FOOTBALL}/kick-3.mp3`, group: 'football', gain: 0.27, trim: 0.036 },
  'fb-post': { file: `${FOOTBALL}/post.mp3`, group: 'football', gain: 0.42, trim: 0.025, lp: 6000 },
  'fb-clack': { file: `${FOOTBALL}/clack.mp3`, group: 'football', gain: 0.34, trim: 0.002 },
  'fb-tick': { file: `${FOOTBALL}/tick.mp3`, group: 'football', gain: 0.4, trim: 0.015, lp: 7000 },
  'fb-near-miss': { file: `${FOOTBALL}/near-miss.mp3`, group: 'football', gain: 0.22, trim: 0.049, stop: 1.6, fade: 0.6, lp: 4000 },
  'fb-goal': { file: `${FOOTBALL}/goal.mp3`, group: 'football', gain: 0.45, stop: 3.1, fade: 1, lp: 4500 },
  'fb-goal-against': { file: `${FOOTBALL}/goal-against.mp3`, group: 'football', gain: 0.32, stop: 2.2, fade: 0.9, lp: 3600 },
  'fb-applause': { file: `${FOOTBALL}/applause.mp3`, group: 'football', gain: 0.2, lp: 4500 },
  'fb-sigh': { file: `${FOOTBALL}/sigh.mp3`, group: 'football', gain: 0.22, lp: 4600 },
  'fb-vs': { file: `${FOOTBALL}/vs.mp3`, group: 'football', gain: 0.55 },
  'fb-crowd': { file: `${FOOTBALL}/crowd.mp3`, group: 'football-bed', gain: 0.022, lp: 3000, bed: true },
  'fb-chant': { file: `${FOOTBALL}/chant.mp3`, group: 'football-bed', gain: 0.05, lp: 2800, bed: true },
} satisfies Record<string, SoundSample>

/**
 * Taken from `table` and not from `SOUND_SAMPLES`, whose own type needs these names.
 */
export type SampleName = keyof typeof table

/** All recorded sounds. `scripts/sounds` creates the files from this table. */
export const SOUND_SAMPLES: Record<SampleName, SoundSample> = table
