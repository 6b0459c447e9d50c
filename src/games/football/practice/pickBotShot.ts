import { quantizeShot } from '../impulse'
import { FIELD } from '../pitch'
import { BALL, BALL_RADIUS, DISC_RADIUS, discBodyIndex, type FootballSide, type Spot } from '../world'

interface BotLevel {
  /** It takes one of so many best discs. */
  candidates: number
  /** By how much it may miss its direction, in radians. */
  spread: number
  power: readonly [low: number, high: number]
}

export const BOT_LEVELS = {
  easy: { candidates: 3, spread: 0.3, power: [0.62, 0.95] },
  fair: { candidates: 2, spread: 0.12, power: [0.85, 1.02] },
  sharp: { candidates: 1, spread: 0.04, power: [0.95, 1.05] },
} as const satisfies Record<string, BotLevel>

export interface Shot {
  /** Within its side, 0 to 4. */
  disc: number
  ix: number
  iy: number
}

/**
 * The house's shot: with a disc that stands near the ball and behind it as seen from the goal, more or less well aimed. No shot is
 * tried out, so it takes microseconds.
 */
export function pickBotShot(
  bodies: readonly Spot[],
  side: FootballSide,
  level: keyof typeof BOT_LEVELS = 'fair',
  random: () => number = Math.random,
): Shot | null {
  const ball = bodies[BALL]
  if (!ball) return null
  const { candidates, spread, power } = BOT_LEVELS[level]
  const goalX = side === 'a' ? FIELD.x1 + 0.03 : FIELD.x0 - 0.03
  const goalLength = Math.hypot(goalX - ball[0], 0.5 - ball[1]) || 1
  const aim = { x: (goalX - ball[0]) / goalLength, y: (0.5 - ball[1]) / goalLength }
  const behind = { x: ball[0] - aim.x * (BALL_RADIUS + DISC_RADIUS), y: ball[1] - aim.y * (BALL_RADIUS + DISC_RADIUS) }

  const discs = [0, 1, 2, 3, 4].flatMap((disc) => {
    const spot = bodies[discBodyIndex(side, disc)]
    if (!spot) return []
    const x = behind.x - spot[0]
    const y = behind.y - spot[1]
    const gap = Math.hypot(x, y) || 1
    // from 0 for a disc in front of the ball to 1 for one that stands straight behind it
    const alignment = ((x * aim.x + y * aim.y) / gap + 1) / 2
    return [{ disc, x, y, gap, worth: 2 * alignment - gap }]
  })
  if (!discs.length) return null
  discs.sort((one, other) => other.worth - one.worth)

  const { disc, x, y, gap } = discs[Math.min(discs.length - 1, Math.floor(random() * Math.min(candidates, discs.length)))]!
  const angle = Math.atan2(y, x) + (random() - 0.5) * 2 * spread
  const strength = power[0] + random() * (power[1] - power[0])
  const pull = Math.min(0.95, Math.max(0.45, 0.35 + 0.8 * gap)) * strength
  return { disc, ...quantizeShot({ x: Math.cos(angle), y: Math.sin(angle) }, pull) }
}
