import { clamp } from '#/lib/clamp'

/** A length in px from a CSS variable of the root element, otherwise 0. */
export function rootPx(name: string): number {
  const length = getComputedStyle(document.documentElement).getPropertyValue(name)
  return length.endsWith('px') ? Number.parseFloat(length) : 0
}

/** Converts fractions of the height that a sheet can have without a keyboard to px. */
export function restHeights(fractions: readonly number[]): number[] {
  const room = Math.max(240, (rootPx('--kv-vh') || innerHeight) + rootPx('--kv-shrunk') - rootPx('--kv-safe-top') - 8)
  return fractions.map((fraction) => Math.round(clamp(fraction, 0.2, 1) * room))
}
