import type { CSSProperties } from 'react'

/** What a thing is about, in every piece of the kit: love, gold, danger… */
export type Tone = 'neutral' | 'brand' | 'love' | 'gold' | 'diamond' | 'live' | 'success' | 'info' | 'warning' | 'danger'

/**
 * A class that gives an element its tone. In it and below: `text-tone` and `bg-tone` for words, signs and dots,
 * `bg-tone-soft` for the quiet ground under them, and `bg-tone-fill` with `text-on-tone` for what is loud.
 */
export const TONES: Record<Tone, string> = {
  neutral: 'tone-neutral',
  brand: 'tone-brand',
  love: 'tone-love',
  gold: 'tone-gold',
  diamond: 'tone-diamond',
  live: 'tone-live',
  success: 'tone-success',
  info: 'tone-info',
  warning: 'tone-warning',
  danger: 'tone-danger',
}

const PAIRED = ['gold', 'diamond', 'warning', 'success', 'danger']

/** A tone's ink and ground as a style, for a tone that comes as a word from outside. An unknown one is `brand`. */
export function toneStyle(tone?: string): CSSProperties {
  if (tone === 'love') return { color: 'var(--kv-love)', background: 'color-mix(in srgb, var(--kv-love) 14%, transparent)' }
  const name = tone && PAIRED.includes(tone) ? tone : 'brand'
  return { color: `var(--kv-${name})`, background: `var(--kv-${name}-soft)` }
}
