import { type ReactNode, useEffect, useState } from 'react'
import { cn } from '../cn'
import { Lottie } from './Lottie'
import { lottieFitBox, reactionsAnimate, useLottieFile } from './lottieFiles'
import { useImageError } from './useImageError'

interface MovingFaceProps {
  /** The addresses of the two files. */
  picture: string
  animation: string
  /** In px. Without it, the class determines the size. */
  size?: number
  /** Each new truthy value plays the animation once. */
  play?: unknown
  /** In ms. */
  delay?: number
  /** The scale during the animation; 1 by default. */
  grow?: number
  /** Shown if the picture can't be loaded. */
  fallback?: ReactNode
  className?: string
}

/** A decorative drawn face. The animation ends in the pose of the still picture, so the animation exists only while it plays. */
export function MovingFace({ picture, animation, size, play, delay = 0, grow = 1, fallback, className }: MovingFaceProps) {
  const [moves, setMoves] = useState(false)
  const [drawn, setDrawn] = useState(false)
  const [isMissing, miss] = useImageError(picture)
  const data = useLottieFile(moves ? animation : null)

  useEffect(() => {
    if (!play || !reactionsAnimate()) return
    const timer = setTimeout(setMoves, delay, true)
    return () => clearTimeout(timer)
  }, [play, delay])

  const stopMoving = () => {
    setMoves(false)
    setDrawn(false)
  }
  return (
    <span
      className={cn('relative block shrink-0 transition-[scale]', drawn ? 'duration-120' : 'duration-320', className)}
      style={{ width: size, height: size, scale: drawn ? grow : undefined }}
    >
      {isMissing && fallback ? (
        fallback
      ) : (
        <img src={picture} alt="" draggable={false} className={cn('size-full', drawn && 'invisible')} onError={miss} />
      )}
      {data && (
        <Lottie
          data={data}
          loop={false}
          beat={play}
          viewBox={lottieFitBox(data)}
          onReady={() => setDrawn(true)}
          onComplete={stopMoving}
          // Parts that move beyond the box aren't clipped.
          className="absolute inset-0 [&>svg]:overflow-visible"
        />
      )}
    </span>
  )
}
