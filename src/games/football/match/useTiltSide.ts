import { useEffect, useState, useSyncExternalStore } from 'react'
import { type TiltSide, tiltFollower } from './tilt'

function onScreenTurn(listener: () => void): () => void {
  screen.orientation.addEventListener('change', listener)
  return () => screen.orientation.removeEventListener('change', listener)
}

/** The side to which the picture on the screen is rotated. Only measured while `active`. */
export function useTiltSide(active: boolean): TiltSide {
  const [side, setSide] = useState<TiltSide>('portrait')
  const screenAngle = useSyncExternalStore(onScreenTurn, () => screen.orientation.angle)
  useEffect(() => {
    if (!active || !('DeviceOrientationEvent' in window)) return
    const follower = tiltFollower(screenAngle)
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
  }, [active, screenAngle])
  return side
}
