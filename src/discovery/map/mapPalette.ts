/** The map's colours: CSS variables of the root element, with the night colours as fallbacks. */
export const MAP_PALETTE_VARS = {
  bg: ['--kv-map-bg', '#070b1a'],
  land: ['--kv-map-land', '#0a1024'],
  building: ['--kv-map-building', '#0e1631'],
  road: ['--kv-map-road', '#16204a'],
  roadMain: ['--kv-map-road-main', '#24305f'],
  water: ['--kv-map-water', '#0d2851'],
  waterGlow: ['--kv-map-water-glow', '#2e6bff'],
  park: ['--kv-map-park', '#0d2a23'],
} as const

type MapPalette = Record<keyof typeof MAP_PALETTE_VARS, string>

/** The current value of a colour variable. A canvas doesn't follow the style sheet by itself. */
export function rootColor(variable: string, fallback: string): string {
  if (typeof document === 'undefined') return fallback
  return getComputedStyle(document.documentElement).getPropertyValue(variable).trim() || fallback
}

export const mapPalette = (): MapPalette =>
  Object.fromEntries(
    Object.entries(MAP_PALETTE_VARS).map(([name, [variable, fallback]]) => [name, rootColor(variable, fallback)]),
  ) as MapPalette
