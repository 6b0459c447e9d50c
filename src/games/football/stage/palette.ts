import { FOOTBALL_CATALOGUE } from '../kitCatalogue'
import './football.css'

/** The CSS variable of each colour, without `--kv-`. */
const VARIABLES = {
  pitch: 'pitch',
  pitchAlt: 'pitch-alt',
  line: 'pitch-line',
  blue: 'pitch-blue',
  red: 'pitch-red',
  ink: 'ink',
  surface: 'surface',
  brand: 'brand',
  standHome: 'fb-stand-home',
  standHome2: 'fb-stand-home-2',
  standAway: 'fb-stand-away',
  standAway2: 'fb-stand-away-2',
  night: 'fb-night',
  night2: 'fb-night-2',
  sunset: 'fb-sunset',
  sunset2: 'fb-sunset-2',
  arena: 'fb-arena',
  arena2: 'fb-arena-2',
  floodlight: 'fb-floodlight',
  crowdDot: 'fb-crowd-dot',
  discWood: 'fb-disc-wood',
  discWood2: 'fb-disc-wood-2',
  discChrome: 'fb-disc-chrome',
  discChrome2: 'fb-disc-chrome-2',
  discGold: 'fb-disc-gold',
  discGold2: 'fb-disc-gold-2',
  discNeon: 'fb-disc-neon',
  discNeon2: 'fb-disc-neon-2',
  ballWhite: 'fb-ball-white',
  ballInk: 'fb-ball-ink',
  ballIce: 'fb-ball-ice',
  ballIce2: 'fb-ball-ice-2',
  ballGold: 'fb-ball-gold',
  ballGold2: 'fb-ball-gold-2',
  ballRetro: 'fb-ball-retro',
  ballRetro2: 'fb-ball-retro-2',
  aim: 'fb-aim',
  aimSoft: 'fb-aim-soft',
  prize: 'prize',
  love: 'love-2',
  live: 'live',
  // The metallic colour, because the plain `gold` is for text and too dark on grass.
  gold: 'gold-metal',
} as const

interface ClubColors {
  main: string
  second: string
  rim: string
}

/** Football colours for a canvas. Side a is always blue, side b red. */
export type FootballPalette = Record<keyof typeof VARIABLES, string> & { club: Record<string, ClubColors> }

/** Reads the current theme's colours. */
export function footballPalette(element: Element = document.documentElement): FootballPalette {
  const style = getComputedStyle(element)
  const readColor = (name: string) => style.getPropertyValue(`--kv-${name}`).trim()
  const colors = Object.entries(VARIABLES).map(([field, name]) => [field, readColor(name)])
  const clubs = FOOTBALL_CATALOGUE.club.map((id) => {
    const name = `fb-club-${id}`
    return [id, { main: readColor(name), second: readColor(`${name}-2`), rim: readColor(`${name}-3`) }]
  })
  return { ...(Object.fromEntries(colors) as Record<keyof typeof VARIABLES, string>), club: Object.fromEntries(clubs) }
}

/** Makes a theme colour translucent. */
export function withAlpha(color: string, alpha: number): string {
  const given = color.trim()
  const [, digits] = /^#([\da-f]{6}|[\da-f]{3})(?:[\da-f]{2})?$/i.exec(given) ?? []
  if (digits) {
    const six = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
    const channels = [0, 2, 4].map((at) => Number.parseInt(six.slice(at, at + 2), 16))
    return `rgba(${channels.join(',')},${alpha})`
  }
  return alpha >= 1 ? given : `color-mix(in srgb, ${given} ${Math.round(alpha * 100)}%, transparent)`
}
