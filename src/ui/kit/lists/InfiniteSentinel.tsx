import { ChevronDown, RotateCw } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { Button } from '../buttons/Button'
import { Spinner } from '../screens/Spinner'
import { scrollerOf } from '../scrolling/scrollerOf'

/** Pages that don't fill the screen load the next one automatically, up to this many in a row. Then the user must confirm. */
const MAX_IN_A_ROW = 8
/** The scroll during which a page failed doesn't trigger a retry. */
const REST_MS = 1000

interface InfiniteSentinelProps {
  /** Loads the next page. Resolves to false or rejects if that fails. */
  onMore: () => Promise<boolean>
  /** The list is already loading, so no page is requested. */
  loading?: boolean
  /** The next page is requested when the end is this close to the visible area, in px. */
  margin?: number
}

/**
 * Place this at the end of a long list while there is more. It requests the next page before the user gets there. A failed page is retried
 * on a tap, on the next scroll, and when the connection or the user returns.
 */
export function InfiniteSentinel({ onMore, loading = false, margin = 600 }: InfiniteSentinelProps) {
  const t = useT()
  const line = useRef<HTMLDivElement>(null)
  const inARow = useRef(0)
  // A new object for each change, so that the effect also runs after a page that loads immediately.
  const [state, setState] = useState<{ is: 'watching' | 'asking' | 'failed' | 'resting' }>({ is: 'watching' })

  const loadMore = useEffectEvent(async () => {
    setState({ is: 'asking' })
    const hasLoaded = await onMore().catch(() => false)
    // After a failure the user starts each attempt, so the limit starts anew.
    if (!hasLoaded) inARow.current = 0
    setState({ is: hasLoaded ? 'watching' : 'failed' })
  })

  function watchAgain(): void {
    inARow.current = 0
    setState({ is: 'watching' })
  }
  const watchAgainNow = useEffectEvent(watchAgain)

  useEffect(() => {
    if (state.is !== 'watching' || loading) return
    // A new observer always reports its initial state, even if the last page didn't move the element.
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.at(-1)?.isIntersecting) inARow.current = 0
        else if (inARow.current++ < MAX_IN_A_ROW) {
          observer.disconnect()
          void loadMore()
        } else setState({ is: 'resting' })
      },
      { root: scrollerOf(line.current!), rootMargin: `0px 0px ${margin}px 0px` },
    )
    observer.observe(line.current!)
    return () => observer.disconnect()
  }, [state, loading, margin])

  // A layout effect, so that the listeners exist as soon as the error shows. The connection may return in the next moment.
  useLayoutEffect(() => {
    if (state.is !== 'failed' && state.is !== 'resting') return
    const handleReturn = () => watchAgainNow()
    const scroller = scrollerOf(line.current!) ?? window
    const rest = setTimeout(() => scroller.addEventListener('scroll', handleReturn, { once: true, passive: true }), REST_MS)
    const stop = onReturnOrReconnect(handleReturn)
    return () => {
      clearTimeout(rest)
      scroller.removeEventListener('scroll', handleReturn)
      stop()
    }
  }, [state])

  return (
    <div ref={line} className="grid min-h-15 place-items-center py-3 text-ink-muted">
      {state.is === 'asking' && <Spinner size={16} />}
      {state.is === 'resting' && (
        <Button size="sm" icon={<ChevronDown size={15} />} onClick={watchAgain}>
          {t('common.more')}
        </Button>
      )}
      {state.is === 'failed' && (
        <Button size="sm" icon={<RotateCw size={15} />} onClick={watchAgain}>
          {t('offline.retry')}
        </Button>
      )}
    </div>
  )
}
