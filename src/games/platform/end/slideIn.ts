import type { CSSProperties } from 'react'

/** A card is there a little before its number begins. */
const AHEAD_MS = 150

/** Slides a reward's card in, for a number that begins after `delay` ms. */
export const slideIn = (delay: number) => ({
  className: 'end-slide',
  style: { '--after': `${Math.max(0, delay - AHEAD_MS)}ms` } as CSSProperties,
})
