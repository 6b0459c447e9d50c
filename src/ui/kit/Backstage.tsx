import { type ReactNode, startTransition, useEffect, useState } from 'react'
import { whenIdle } from '#/lib/whenIdle'
import { cn } from './cn'
import './Backstage.css'

interface BackstageProps {
  /** Seen and reached. Until then it gets ready. */
  open: boolean
  /** In a moment it will be open. */
  near: boolean
  /** How many there are to lay out. */
  parts: number
  className?: string
  /** Draws the first so many parts. */
  children: (laid: number) => ReactNode
}

/**
 * For what must stand there in one frame, such as a question right after "three, two, one": on a cheap phone, drawing it only then holds
 * up that frame. So it is laid out unseen before, a part at a time while nothing else is to do; it sleeps until it is `near`, and is then
 * painted. Opening changes nothing that is inherited, such as `inert` or `visibility`, since all of it would be styled anew: who reaches
 * something there before is sent away instead. `node scripts/bench/frames.mjs quiz` measures it.
 */
export function Backstage({ open, near, parts, className, children }: BackstageProps) {
  /** One more than there are parts: then they lie still. */
  const [laid, setLaid] = useState(0)
  useEffect(() => {
    if (open || laid > parts) return
    return whenIdle(() => startTransition(() => setLaid(laid + 1)))
  }, [open, laid, parts])
  return (
    <div
      aria-hidden={!open}
      onFocus={open ? undefined : ({ target }) => target.blur()}
      className={cn('backstage', open ? 'is-open' : laid > parts && !near && 'is-asleep', className)}
    >
      {children(open ? parts : laid)}
    </div>
  )
}
