import { useEffect, useState } from 'react'
import { cn } from '#/ui/kit/cn'
import { Lottie } from '#/ui/kit/Lottie'
import { useLottieFile } from './lottieFiles'
import { reactionById, reactionImage, reactionLottie, reactionsAnimate } from './reactions'

interface ReactionFaceProps {
  id: string
  /** In px. */
  size: number
  /** Each new value that isn't empty moves it once. */
  play?: unknown
  /** In ms. */
  delay?: number
  className?: string
}

/** A face that answers a message. Its animation ends in the pose of its picture, so it costs something only while it moves. */
export function ReactionFace({ id, size, play, delay = 0, className }: ReactionFaceProps) {
  const [moves, setMoves] = useState(false)
  const [drawn, setDrawn] = useState(false)
  const data = useLottieFile(moves ? reactionLottie(id) : null)

  useEffect(() => {
    if (!play || !reactionsAnimate()) return
    const timer = setTimeout(setMoves, delay, true)
    return () => clearTimeout(timer)
  }, [play, delay])

  const rest = () => {
    setMoves(false)
    setDrawn(false)
  }
  if (!reactionById(id)) return null
  return (
    <span className={cn('relative block shrink-0', className)} style={{ width: size, height: size }}>
      <img src={reactionImage(id)} alt="" draggable={false} className={cn('size-full', drawn && 'invisible')} />
      {data && <Lottie data={data} loop={false} onReady={() => setDrawn(true)} onComplete={rest} className="absolute inset-0" />}
    </span>
  )
}
