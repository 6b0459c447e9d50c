import type { CSSProperties } from 'react'

/** How long before its number starts counting a card slides in. */
const AHEAD_MS = 150

/** Slides in a reward's card whose number starts counting after `delay` ms. */
export const slideIn = (delay: number) => ({
  className: 'end-slide',
  style: { '--after': `${Math.max(0, delay - AHEAD_MS)}ms` } as CSSProperties,
})
