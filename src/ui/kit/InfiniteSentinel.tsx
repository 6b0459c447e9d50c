import { ChevronDown, RotateCw } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { whenBack } from '#/core/net/whenBack'
import { useT } from '#/ui/i18n/hooks'
import { Button } from './Button'
import { Spinner } from './Spinner'
import { scrollerOf } from './scrollerOf'

/** Pages that don't fill the screen lead to the next one by themselves, but not for ever: then the person says whether to go on. */
const MOST_IN_A_ROW = 8
/** The scroll in which a page failed to come doesn't count as asking again. */
const REST_MS = 1000

interface InfiniteSentinelProps {
  /** Asks for the next page. False, or an error: it didn't come. */
  onMore: () => Promise<boolean>
  /** The list is being read anyway: nothing is asked for meanwhile. */
  loading?: boolean
  /** How far below the edge the end counts as near, in px. */
  margin?: number
}

/**
 * Stands at the end of a long list, as long as there is more, and asks for it before the person gets there. A page that didn't come is
 * asked for again by a tap, on the next scroll, and when the network or the person returns.
 */
export function InfiniteSentinel({ onMore, loading = false, margin = 600 }: InfiniteSentinelProps) {
  const t = useT()
  const line = useRef<HTMLDivElement>(null)
  const inARow = useRef(0)
  // An object, so that a page that comes at once is noticed, too.
  const [state, setState] = useState<{ is: 'watching' | 'asking' | 'failed' | 'resting' }>({ is: 'watching' })

  const ask = useEffectEvent(async () => {
    setState({ is: 'asking' })
    const came = await onMore().catch(() => false)
    // From here on each one was wished for.
    if (!came) inARow.current = 0
    setState({ is: came ? 'watching' : 'failed' })
  })

  function goOn(): void {
    inARow.current = 0
    setState({ is: 'watching' })
  }
  const again = useEffectEvent(goOn)

  useEffect(() => {
    if (state.is !== 'watching' || loading) return
    // A new observer always says first how it stands, also when the last page has moved nothing.
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.at(-1)?.isIntersecting) inARow.current = 0
        else if (inARow.current++ < MOST_IN_A_ROW) {
          observer.disconnect()
          void ask()
        } else setState({ is: 'resting' })
      },
      { root: scrollerOf(line.current!), rootMargin: `0px 0px ${margin}px 0px` },
    )
    observer.observe(line.current!)
    return () => observer.disconnect()
  }, [state, loading, margin])

  // With what is shown: the network may return in the next moment.
  useLayoutEffect(() => {
    if (state.is !== 'failed' && state.is !== 'resting') return
    const onward = () => again()
    const scroller = scrollerOf(line.current!) ?? window
    const rest = setTimeout(() => scroller.addEventListener('scroll', onward, { once: true, passive: true }), REST_MS)
    const stop = whenBack(onward)
    return () => {
      clearTimeout(rest)
      scroller.removeEventListener('scroll', onward)
      stop()
    }
  }, [state])

  return (
    <div ref={line} className="grid min-h-15 place-items-center py-3 text-ink-muted">
      {state.is === 'asking' && <Spinner size={16} />}
      {state.is === 'resting' && (
        <Button size="sm" icon={<ChevronDown size={15} />} onClick={goOn}>
          {t('common.more')}
        </Button>
      )}
      {state.is === 'failed' && (
        <Button size="sm" icon={<RotateCw size={15} />} onClick={goOn}>
          {t('offline.retry')}
        </Button>
      )}
    </div>
  )
}
