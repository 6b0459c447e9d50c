import type { Map as LiveMap, PaddingOptions } from 'maplibre-gl'
import { boundsAround, type LngLat } from '#/lib/geo'

/** Parts of the screen that cover the map, in px, without the cards. */
export const DECK_CAMERA_INSETS = { top: 172, bottom: 56, left: 60, right: 60 }
export const DECK_ZOOM = 14.2
const FITTED_ZOOM = 15.4

/** The target of the map's camera: one place, or two that must both be visible. */
export interface DeckTarget {
  at: LngLat
  both: readonly [LngLat, LngLat] | null
}

export const deckTarget = (me: LngLat | null, them: LngLat | null, fallback: LngLat): DeckTarget => ({
  at: them ?? me ?? fallback,
  both: me && them && [me, them],
})

/** How far the map's element extends beyond its visible box, as fractions of that box. */
interface Reach {
  /** At the top and the sides. */
  overscan: number
  /** Negative if the map ends above the lower edge. */
  below: number
}

/** The padding within the map's element. `covered`: height covered by the cards from below, in px. */
export function deckInsets(
  box: { clientWidth: number; clientHeight: number },
  { overscan, below }: Reach,
  covered: number,
): PaddingOptions {
  const aside = (box.clientWidth * overscan) / (1 + 2 * overscan)
  const height = box.clientHeight / (1 + overscan + below)
  const { top, bottom, left, right } = DECK_CAMERA_INSETS
  return {
    top: top + height * overscan,
    bottom: Math.max(0, bottom + covered + height * below),
    left: left + aside,
    right: right + aside,
  }
}

/** The direction on the screen from one place to another, as a unit vector. */
export function directionTo(from: LngLat, to: LngLat): { x: number; y: number } {
  const x = (to[0] - from[0]) * Math.cos((to[1] * Math.PI) / 180)
  const y = from[1] - to[1]
  const length = Math.hypot(x, y) || 1
  return { x: x / length, y: y / length }
}

const boxOf = (points: readonly LngLat[]) => boundsAround(points)!

export function jumpTo(map: LiveMap, { at, both }: DeckTarget, padding: PaddingOptions): void {
  // Without `absolutePadding`, the padding would be added to the map's previous one.
  const fit = both && map.cameraForBounds(boxOf(both), { padding, maxZoom: FITTED_ZOOM, absolutePadding: true })
  map.jumpTo(fit ? { ...fit, padding } : { center: [...at], zoom: DECK_ZOOM, padding })
}

export function travelTo(map: LiveMap, { at, both }: DeckTarget, padding: PaddingOptions, duration: number): void {
  const move = { padding, duration, essential: true }
  const fit = both && map.cameraForBounds(boxOf(both), { padding, maxZoom: FITTED_ZOOM, absolutePadding: true })
  map.easeTo(fit ? { ...fit, ...move } : { center: [...at], zoom: DECK_ZOOM, ...move })
}
