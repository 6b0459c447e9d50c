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
