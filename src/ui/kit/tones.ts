import type { CSSProperties } from 'react'

/** The meaning of a component's colour: love, gold, danger… */
export type Tone = 'neutral' | 'brand' | 'love' | 'gold' | 'diamond' | 'live' | 'success' | 'info' | 'warning' | 'danger'

/**
 * The class that gives an element its tone. The element and its children can then use `text-tone` and `bg-tone` for text, icons and dots,
 * `bg-tone-soft` for the pale background below them, and `bg-tone-fill` with `text-on-tone` for prominent elements.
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

/** The text and background colours of a tone whose name comes from outside. An unknown name counts as `brand`. */
export function toneStyle(tone?: string): CSSProperties {
  if (tone === 'love') return { color: 'var(--kv-love)', background: 'color-mix(in srgb, var(--kv-love) 14%, transparent)' }
  const name = tone && PAIRED.includes(tone) ? tone : 'brand'
  return { color: `var(--kv-${name})`, background: `var(--kv-${name}-soft)` }
}
