import { clamp } from '#/lib/clamp'

/** The ball's state, in px and seconds. */
export interface JuggledBall {
  x: number
  y: number
  vx: number
  vy: number
  /** Its rotation. */
  roll: number
  isUp: boolean
  /** Number of kicks since the last landing. */
  streak: number
  /** In ms. */
  kickedAt: number
}

interface JuggleField {
  width: number
  height: number
}

const GRAVITY = 2600
const KICK_PAUSE_MS = 110
const MAX_STEP = 0.033

export const ballRadius = ({ width, height }: JuggleField): number => 0.17 * Math.min(width, height)
const floorOf = (field: JuggleField): number => field.height - 8 - ballRadius(field)

export const restingBall = (field: JuggleField): JuggledBall => ({
  x: field.width / 2,
  y: floorOf(field),
  vx: 0,
  vy: 0,
  roll: 0,
  isUp: false,
  streak: 0,
  kickedAt: Number.NEGATIVE_INFINITY,
})

/** The ball's state after this time. A landing ends the streak. */
export function moveBall(ball: JuggledBall, field: JuggleField, seconds: number): JuggledBall {
  const dt = clamp(seconds, 1 / 240, MAX_STEP)
  const r = ballRadius(field)
  const floor = floorOf(field)
  let vy = ball.vy + GRAVITY * dt
  let y = ball.y + vy * dt
  let { vx } = ball
  let x = ball.x + vx * dt
  const roll = ball.roll + (vx * dt) / 40
  if (x < r || x > field.width - r) {
    vx = 0.6 * Math.abs(vx) * (x < r ? 1 : -1)
    x = clamp(x, r, field.width - r)
  }
  if (y < r) {
    y = r
    vy = 0.4 * Math.abs(vy)
  }
  if (y >= floor && vy >= 0) return { ...ball, x, y: floor, vx: 0, vy: 0, roll, isUp: false, streak: 0 }
  return { ...ball, x, y, vx, vy, roll }
}

/** The ball's state after a tap; null if the tap missed. `chance`: a random number from 0 to 1. */
export function kickBall(ball: JuggledBall, { width, height }: JuggleField, tap: { x: number; y: number }, now: number, chance: number) {
  const r = ballRadius({ width, height })
  const [dx, dy] = [ball.x - tap.x, ball.y - tap.y]
  if (now - ball.kickedAt < KICK_PAUSE_MS) return null
  if (Math.abs(dx) > 2.8 * r || dy > 1.3 * r || ball.y < 0.45 * height) return null
  return {
    ...ball,
    vx: clamp(dx / (2 * r), -1, 1) * 140 + (chance - 0.5) * 60,
    // The speed at which the ball reaches a fifth below the top.
    vy: -Math.sqrt(2 * GRAVITY * (ball.y - 0.2 * height)),
    isUp: true,
    streak: ball.streak + 1,
    kickedAt: now,
  }
}
