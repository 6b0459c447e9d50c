import { type CSSProperties, useRef, useState } from 'react'
import { playSfx } from '#/core/sound/sfx'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { FACE_STAGGER_MS, punchFace } from '../punchFace'
import { type ReactionId, useReactionLabel } from './gameReactions'
import { ReactionFace } from './ReactionFace'
import './reactions.css'

/** Class and style that make an element pop in, delayed by its place in the row. */
export const popInProps = (place: number | undefined) => ({
  className: cn(place !== undefined && 'face-pop'),
  style: { '--pop-after': `${(place ?? 0) * FACE_STAGGER_MS}ms` } as CSSProperties,
})

interface FaceButtonProps {
  id: ReactionId
  /** `from`: the button, from which the reaction can fly. */
  onSend: (id: ReactionId, from: HTMLElement) => void
  /** The button's place in a row that pops in. */
  enterAt?: number
}

export function FaceButton({ id, onSend, enterAt }: FaceButtonProps) {
  const label = useReactionLabel(id)
  const face = useRef<HTMLSpanElement>(null)
  const [taps, setTaps] = useState(0)
  const { className, style } = popInProps(enterAt)
  return (
    <PlainButton
      aria-label={label}
      className={cn('grid size-11 shrink-0 place-items-center rounded-full', className)}
      style={style}
      feel="light"
      onClick={({ currentTarget }) => {
        playSfx('tap')
        punchFace(face.current!)
        setTaps(taps + 1)
        onSend(id, currentTarget)
      }}
    >
      <span ref={face} onAnimationEnd={({ currentTarget }) => currentTarget.classList.remove('kv-face-punch')}>
        <ReactionFace id={id} beat={taps} className="size-9 text-[26px]" />
      </span>
    </PlainButton>
  )
}
