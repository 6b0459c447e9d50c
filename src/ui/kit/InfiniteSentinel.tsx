import { RotateCw } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { Button } from './Button'
import { Spinner } from './Spinner'

/** A page that doesn't fill the screen leads to the next one, but not for ever. */
const SENTINEL_RETRIGGER_MAX = 8
/** The scroll in which a page failed to come doesn't count as asking again. */
const REST_MS = 1000

interface InfiniteSentinelProps {
  /** What scrolls; the window unless told. */
  root?: RefObject<HTMLElement | null>
  onMore: () => unknown
  /** Without it, more is asked for once each time the end comes near. */
  loading?: boolean
  /** The last page didn't come: it is asked for again by a tap, on the next scroll, or when the network is back. */
  failed?: boolean
  /** How far below the edge the end counts as near, in px. */
  margin?: number
}

/** Stands at the end of a long list and asks for more before the person gets there. */
export function InfiniteSentinel({ root, onMore, loading, failed = false, margin = 600 }: InfiniteSentinelProps) {
  const t = useT()
  const line = useRef<HTMLDivElement>(null)
  const near = useRef(false)
  const repeats = useRef(0)
  const more = useEffectEvent(() => onMore())

  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        near.current = !!entries.at(-1)?.isIntersecting
        if (near.current) more()
        else repeats.current = 0
      },
      { root: root?.current, rootMargin: `0px 0px ${margin}px 0px` },
    )
    observer.observe(line.current!)
    return () => observer.disconnect()
  }, [root, margin])

  useEffect(() => {
    if (loading !== false || failed || !near.current || repeats.current >= SENTINEL_RETRIGGER_MAX) return
    repeats.current++
    more()
  }, [loading, failed])

  useEffect(() => {
    if (!failed || loading) return
    const again = () => {
      if (near.current) more()
    }
    const scroller = root?.current ?? window
    const rest = setTimeout(() => scroller.addEventListener('scroll', again, { once: true, passive: true }), REST_MS)
    addEventListener('online', again)
    return () => {
      clearTimeout(rest)
      scroller.removeEventListener('scroll', again)
      removeEventListener('online', again)
    }
  }, [failed, loading, root])

  if (loading === undefined) return <div ref={line} aria-hidden="true" className="h-px" />
  return (
    <div ref={line} className="grid min-h-15 place-items-center py-3 text-ink-muted">
      {loading && <Spinner size={16} />}
      {failed && !loading && (
        <Button size="sm" icon={<RotateCw size={15} />} onClick={() => onMore()}>
          {t('offline.retry')}
        </Button>
      )}
    </div>
  )
}
