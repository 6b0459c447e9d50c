import { type ReactNode, startTransition, useEffect, useState } from 'react'
import { whenIdle } from '#/lib/whenIdle'
import { cn } from '../cn'
import './Prerender.css'

interface BackstageProps {
  /** The content is visible and usable. Until then it is prepared. */
  open: boolean
  /** The content will be opened in a moment. */
  near: boolean
  /** How many parts `children` can render. */
  parts: number
  className?: string
  /** Renders the first `laid` parts. */
  children: (laid: number) => ReactNode
}

/**
 * Prepares content that must appear within one frame, such as a question right after "three, two, one". On a slow phone, rendering it only
 * then would delay that frame. So the parts are rendered invisibly before, one at a time while the app is idle. They aren't painted until
 * the content is `near`. Opening must not change inherited properties such as `inert` or `visibility`, because that would recalculate the
 * styles of all content. Instead, an element that gets the focus too early loses it again. `node scripts/bench/frames.mjs quiz` measures
 * this.
 */
export function Prerender({ open, near, parts, className, children }: BackstageProps) {
  /** Counts one beyond the number of parts. Then the preparation is complete. */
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
