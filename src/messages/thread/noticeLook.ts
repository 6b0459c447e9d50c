import type { Tone } from '#/ui/kit/tones'

const NOTICE_TONES: Record<string, Tone> = { gold: 'gold', gift: 'brand', system: 'brand', warn: 'danger' }

/** The colours of a notice card. The server may send tones that are newer than this version. */
export const noticeTone = (tone = 'system'): Tone => (Object.hasOwn(NOTICE_TONES, tone) ? NOTICE_TONES[tone]! : 'brand')

/** The named colours in a notice's animation. */
export const NOTICE_LOTTIE_COLORS = { panel: '--kv-surface-2', pale: '--kv-surface-3', line: '--kv-border' } as const
