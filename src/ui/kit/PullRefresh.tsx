import { RotateCw } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { followPull, type PullOptions } from './pullGesture'
import { scrollParent } from './scrollParent'
import './PullRefresh.css'

interface PullRefreshProps extends PullOptions {
  /** Else the nearest ancestor that scrolls up and down. */
  scroller?: RefObject<HTMLElement | null>
  /** A round orb, or a thin bar along the top. */
  variant?: 'icon' | 'line'
}

/** Stands first in a page's scroll container. A pull from the top runs `onRefresh`. */
export function PullRefresh({ scroller, variant = 'icon', ...options }: PullRefreshProps) {
  const indicator = useRef<HTMLDivElement>(null)
  const latest = useEffectEvent(() => options)
  useEffect(() => {
    const element = indicator.current!
    return followPull(element, scroller?.current ?? scrollParent(element), () => latest())
  }, [scroller])
  return (
    <div ref={indicator} aria-hidden="true" className="pull">
      {variant === 'line' ? (
        <span className="pull-line" />
      ) : (
        <span className="pull-orb">
          <RotateCw size={17} strokeWidth={2.5} />
        </span>
      )}
    </div>
  )
}
