import { type ReactNode, useEffect, useState } from 'react'
import { cn } from './cn'
import { Lottie } from './Lottie'
import { lottieFitBox, reactionsAnimate, useLottieFile } from './lottieFiles'

interface MovingFaceProps {
  /** Its addresses. */
  picture: string
  animation: string
  /** In px; otherwise the class says it. */
  size?: number
  /** Each new value that isn't empty moves it once. */
  play?: unknown
  /** In ms. */
  delay?: number
  /** How large it becomes while it moves; 1 unless told. */
  grow?: number
  /** Stands in when the picture doesn't load. */
  fallback?: ReactNode
  className?: string
}

/** A drawn face as decoration. Its animation ends in the pose of its picture, so it costs something only while it moves. */
export function MovingFace({ picture, animation, size, play, delay = 0, grow = 1, fallback, className }: MovingFaceProps) {
  const [moves, setMoves] = useState(false)
  const [drawn, setDrawn] = useState(false)
  const [missing, setMissing] = useState(false)
  const data = useLottieFile(moves ? animation : null)

  useEffect(() => {
    if (!play || !reactionsAnimate()) return
    const timer = setTimeout(setMoves, delay, true)
    return () => clearTimeout(timer)
  }, [play, delay])

  const rest = () => {
    setMoves(false)
    setDrawn(false)
  }
  return (
    <span
      className={cn('relative block shrink-0 transition-[scale]', drawn ? 'duration-120' : 'duration-320', className)}
      style={{ width: size, height: size, scale: drawn ? grow : undefined }}
    >
      {missing && fallback ? (
        fallback
      ) : (
        <img
          src={picture}
          alt=""
          draggable={false}
          className={cn('size-full', drawn && 'invisible')}
          onError={fallback ? () => setMissing(true) : undefined}
        />
      )}
      {data && (
        <Lottie
          data={data}
          loop={false}
          beat={play}
          viewBox={lottieFitBox(data)}
          onReady={() => setDrawn(true)}
          onComplete={rest}
          // What jumps out of its box is not cut off.
          className="absolute inset-0 [&>svg]:overflow-visible"
        />
      )}
    </span>
  )
}
