import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { Spinner } from '#/ui/kit/Spinner'

/** A page that doesn't fill the screen leads to the next one, but not for ever. */
const SENTINEL_RETRIGGER_MAX = 8

interface InfiniteSentinelProps {
  /** What scrolls; the window unless told. */
  root?: RefObject<HTMLElement | null>
  onMore: () => unknown
  /** Without it, more is asked for once each time the end comes near. */
  loading?: boolean
  /** How far below the edge the end counts as near, in px. */
  margin?: number
}

/** Stands at the end of a long list and asks for more before the person gets there. */
export function InfiniteSentinel({ root, onMore, loading, margin = 600 }: InfiniteSentinelProps) {
  const line = useRef<HTMLDivElement>(null)
  const near = useRef(false)
  const repeats = useRef(0)
  const more = useEffectEvent(() => onMore())

  useEffect(() => {
    const observer = new IntersectionObserver(
      ([entry]) => {
        near.current = !!entry?.isIntersecting
        if (near.current) more()
        else repeats.current = 0
      },
      { root: root?.current, rootMargin: `0px 0px ${margin}px 0px` },
    )
    observer.observe(line.current!)
    return () => observer.disconnect()
  }, [root, margin])

  useEffect(() => {
    if (loading !== false || !near.current || repeats.current >= SENTINEL_RETRIGGER_MAX) return
    repeats.current++
    more()
  }, [loading])

  if (loading === undefined) return <div ref={line} aria-hidden="true" className="h-px" />
  return (
    <div ref={line} className="grid min-h-10 place-items-center py-3 text-ink-muted">
      {loading && <Spinner size={16} />}
    </div>
  )
}
