import { useEffect, useState, useSyncExternalStore } from 'react'
import { type TiltSide, tiltFollower } from './tilt'

function onScreenRotation(listener: () => void): () => void {
  screen.orientation.addEventListener('change', listener)
  return () => screen.orientation.removeEventListener('change', listener)
}

/** The side to which the picture on the screen is rotated. Only measured while `active`. */
export function useTiltSide(active: boolean): TiltSide {
  const [side, setSide] = useState<TiltSide>('portrait')
  const screenAngle = useSyncExternalStore(onScreenRotation, () => screen.orientation.angle)
  useEffect(() => {
    if (!active || !('DeviceOrientationEvent' in window)) return
    const follower = tiltFollower(screenAngle)
    const handleOrientation = ({ beta, gamma }: DeviceOrientationEvent) => {
      if (typeof beta === 'number' && typeof gamma === 'number') setSide(follower.turnPhone(beta, gamma, performance.now()))
    }
    const handleFingerUp = () => follower.liftFinger(performance.now())
    window.addEventListener('deviceorientation', handleOrientation)
    window.addEventListener('pointerdown', follower.pressFinger, true)
    window.addEventListener('pointerup', handleFingerUp, true)
    window.addEventListener('pointercancel', handleFingerUp, true)
    return () => {
      window.removeEventListener('deviceorientation', handleOrientation)
      window.removeEventListener('pointerdown', follower.pressFinger, true)
      window.removeEventListener('pointerup', handleFingerUp, true)
      window.removeEventListener('pointercancel', handleFingerUp, true)
      setSide('portrait')
    }
  }, [active, screenAngle])
  return side
}
