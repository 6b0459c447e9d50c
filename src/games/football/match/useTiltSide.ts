import { useEffect, useState } from 'react'
import { type TiltSide, tiltFollower } from './tilt'

/** The side to which the phone is rotated. Only measured while `active`. */
export function useTiltSide(active: boolean): TiltSide {
  const [side, setSide] = useState<TiltSide>('portrait')
  useEffect(() => {
    if (!active || !('DeviceOrientationEvent' in window)) return
    const follower = tiltFollower()
    const turn = ({ beta, gamma }: DeviceOrientationEvent) => {
      if (typeof beta === 'number' && typeof gamma === 'number') setSide(follower.turn(beta, gamma, performance.now()))
    }
    const lift = () => follower.up(performance.now())
    window.addEventListener('deviceorientation', turn)
    window.addEventListener('pointerdown', follower.down, true)
    window.addEventListener('pointerup', lift, true)
    window.addEventListener('pointercancel', lift, true)
    return () => {
      window.removeEventListener('deviceorientation', turn)
      window.removeEventListener('pointerdown', follower.down, true)
      window.removeEventListener('pointerup', lift, true)
      window.removeEventListener('pointercancel', lift, true)
      setSide('portrait')
    }
  }, [active])
  return side
}
