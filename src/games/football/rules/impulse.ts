import type { Point } from './pitch'
import { PHYSICS } from './stepWorld'

/** Shots are sent as two integers, in ten-thousandths of the speed. */
const IMPULSE_SCALE = 10_000

/** The speed of a shot for a pull from 0 to 1. */
export const shotStrength = (pull: number, physics = PHYSICS): number => Math.min(1, Math.max(0, pull)) ** 1.6 * physics.maxImpulse

/**
 * Only the shooter's phone calculates this and sends the integers. JavaScript engines differ in the last bits of a power, so other phones
 * might get another result from the same pull.
 */
export function quantizeShot(direction: Point, pull: number, physics = PHYSICS): { ix: number; iy: number } {
  const length = Math.sqrt(direction.x * direction.x + direction.y * direction.y)
  if (length === 0) return { ix: 0, iy: 0 }
  const strength = shotStrength(pull, physics)
  let ix = Math.floor((direction.x / length) * strength * IMPULSE_SCALE + 0.5)
  let iy = Math.floor((direction.y / length) * strength * IMPULSE_SCALE + 0.5)
  const most = Math.floor(physics.maxImpulse * IMPULSE_SCALE)
  while (ix * ix + iy * iy > most * most) {
    if (Math.abs(ix) >= Math.abs(iy)) ix -= Math.sign(ix)
    else iy -= Math.sign(iy)
  }
  return { ix, iy }
}

export const impulseToVector = (ix: number, iy: number): Point => ({ x: ix / IMPULSE_SCALE, y: iy / IMPULSE_SCALE })
