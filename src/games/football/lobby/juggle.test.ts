/*
 * Checks the limits of a kick and the whole flight of a ball, on one field with fixed times and no
 * randomness.
 */
import { expect, test } from 'vitest'
import { ballRadius, type JuggledBall, kickBall, moveBall, restingBall } from './juggle'

const field = { width: 320, height: 220 }
const r = ballRadius(field)
const rest = restingBall(field)
/**
 * Taps `dx` left of and `dy` above the ball's centre. A chance of 0.5 cancels the random push.
 */
const kick = (ball: JuggledBall, dx = 0, dy = 0, now = 1000) => kickBall(ball, field, { x: ball.x - dx, y: ball.y - dy }, now, 0.5)

test('a kick must hit the ball while it is low, and not too soon after the last one', () => {
  expect(kick(rest)).toMatchObject({ streak: 1, isUp: true, vx: 0 })
  expect(kick(rest, 0, 1.31 * r)).toBeNull()
  expect(kick(rest, 2.81 * r)).toBeNull()
  expect(kick({ ...rest, y: 0.44 * field.height })).toBeNull()
  // 1000 - 891 = 109 ms is within the pause of 110; 890 is just outside.
  expect(kick({ ...rest, kickedAt: 891 })).toBeNull()
  expect(kick({ ...rest, kickedAt: 890 })).not.toBeNull()
})

test('a kicked ball rises to a fifth below the top, bounces off the walls, and lands', () => {
  let ball = kick(rest, 2 * r)!
  let top = ball.y
  // The flight takes about 150 steps; 500 only keeps a ball that never lands from looping forever.
  for (let frame = 0; ball.isUp && frame < 500; frame++) {
    ball = moveBall(ball, field, 1 / 240)
    top = Math.min(top, ball.y)
    expect(ball.x).toBeGreaterThanOrEqual(r)
    expect(ball.x).toBeLessThanOrEqual(field.width - r)
  }
  expect(Math.abs(top - 0.2 * field.height)).toBeLessThan(4)
  expect(ball).toMatchObject({ isUp: false, streak: 0, y: rest.y, vx: 0, vy: 0 })
})
