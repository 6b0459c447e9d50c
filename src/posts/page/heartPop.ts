import { blurhashHues } from '#/ui/kit/pictures/blurhash'

/** Double taps that follow each other within this time make each burst larger. */
export const BURST_COMBO_MS = 900
export const BURST_LIFE_MS = 1150

const COMBO_MAX = 3
const TINTS = ['var(--kv-love-2)', 'var(--kv-love)', '#b56bf0']

export interface Particle {
  /** Where it ends, in px from the start. */
  dx: number
  dy: number
  turn: number
  delay: number
  star: boolean
  tint: string
}

export interface HeartPop {
  key: number
  x: number
  y: number
  /** In degrees. */
  tilt: number
  size: number
  particles: Particle[]
}

/** The app's colour for likes, followed by the picture's own colours. */
export function burstPalette(blur: string | undefined): readonly string[] {
  const hues = blurhashHues(blur)
  return hues?.length ? [TINTS[0]!, ...hues] : TINTS
}

interface Pop {
  key: number
  x: number
  y: number
  /** Number of double taps right before this one. */
  level: number
  palette: readonly string[]
  lite: boolean
}

/** A heart, with smaller ones that fan out above it. */
export function makeHeartPop({ key, x, y, level, palette, lite }: Pop, random = Math.random): HeartPop {
  const combo = Math.min(level, COMBO_MAX)
  const count = (lite ? 4 : 7) + 2 * combo
  const particles = Array.from({ length: count }, (_, k) => {
    const angle = ((-160 + ((k + 0.5) / count) * 140 + (random() - 0.5) * 20) * Math.PI) / 180
    const reach = (0.62 + random() * 0.55) * (1 + 0.13 * combo)
    return {
      dx: Math.cos(angle) * 96 * reach,
      dy: Math.sin(angle) * 140 * reach,
      turn: (random() - 0.5) * 140,
      delay: Math.round(random() * 150),
      star: random() < 0.26 && !lite,
      tint: palette[k % palette.length]!,
    }
  })
  return { key, x, y, tilt: (random() - 0.5) * 44, size: 92 + 12 * combo, particles }
}
