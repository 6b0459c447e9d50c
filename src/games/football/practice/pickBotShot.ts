import { clamp } from '#/lib/clamp'
import { quantizeShot } from '../rules/impulse'
import { FIELD, type Point } from '../rules/pitch'
import { BALL, BALL_RADIUS, DISC_RADIUS, discBodyIndex, type FootballSide, type Spot } from '../rules/world'

interface BotLevel {
  /** Chooses randomly among this number of best discs. */
  candidates: number
  /** Maximum error of the direction, in radians. */
  spread: number
  power: readonly [low: number, high: number]
}

export const BOT_LEVELS = {
  easy: { candidates: 3, spread: 0.3, power: [0.62, 0.95] },
  fair: { candidates: 2, spread: 0.12, power: [0.85, 1.02] },
  sharp: { candidates: 1, spread: 0.04, power: [0.95, 1.05] },
} as const satisfies Record<string, BotLevel>

export interface Shot {
  /** Index within the side, 0 to 4. */
  disc: number
  ix: number
  iy: number
}

interface RatedDisc {
  disc: number
  /** Vector from the disc to the point behind the ball from which a hit goes towards the goal. */
  way: Point
  gap: number
  /** 0 for a disc in front of the ball, 1 for one straight behind it. */
  alignment: number
}

/** A side's discs, those with the best chance of a goal first. */
export function rateDiscs(bodies: readonly Spot[], side: FootballSide): RatedDisc[] {
  const ball = bodies[BALL]
  if (!ball) return []
  const goalX = side === 'a' ? FIELD.x1 + 0.03 : FIELD.x0 - 0.03
  const goalLength = Math.hypot(goalX - ball[0], 0.5 - ball[1]) || 1
  const aim = { x: (goalX - ball[0]) / goalLength, y: (0.5 - ball[1]) / goalLength }
  const behind = { x: ball[0] - aim.x * (BALL_RADIUS + DISC_RADIUS), y: ball[1] - aim.y * (BALL_RADIUS + DISC_RADIUS) }

  const discs = [0, 1, 2, 3, 4].flatMap((disc) => {
    const spot = bodies[discBodyIndex(side, disc)]
    if (!spot) return []
    const way = { x: behind.x - spot[0], y: behind.y - spot[1] }
    const gap = Math.hypot(way.x, way.y) || 1
    return [{ disc, way, gap, alignment: ((way.x * aim.x + way.y * aim.y) / gap + 1) / 2 }]
  })
  return discs.sort((one, other) => 2 * other.alignment - other.gap - (2 * one.alignment - one.gap))
}

/**
 * The built-in opponent's shot. Chooses a disc near the ball and behind it as seen from the goal, and aims with some error. It doesn't
 * simulate shots, so it takes only microseconds.
 */
export function pickBotShot(
  bodies: readonly Spot[],
  side: FootballSide,
  level: keyof typeof BOT_LEVELS = 'fair',
  random: () => number = Math.random,
): Shot | null {
  const discs = rateDiscs(bodies, side)
  if (!discs.length) return null
  const { candidates, spread, power } = BOT_LEVELS[level]
  const { disc, way, gap } = discs[Math.min(discs.length - 1, Math.floor(random() * Math.min(candidates, discs.length)))]!
  const angle = Math.atan2(way.y, way.x) + (random() - 0.5) * 2 * spread
  const strength = power[0] + random() * (power[1] - power[0])
  const pull = clamp(0.35 + 0.8 * gap, 0.45, 0.95) * strength
  return { disc, ...quantizeShot({ x: Math.cos(angle), y: Math.sin(angle) }, pull) }
}
