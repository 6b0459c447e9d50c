import { RotateCw } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { followPull, type PullOptions } from './pullGesture'
import { scrollerOf } from './scrollerOf'
import './PullRefresh.css'

interface PullRefreshProps extends PullOptions {
  /** Defaults to the nearest ancestor that scrolls vertically. */
  scroller?: RefObject<HTMLElement | null>
  /** A round indicator, or a thin bar at the top. */
  variant?: 'icon' | 'line'
}

/** Place this first in a page's scroll container. Pulling down at the top runs `onRefresh`. */
export function PullRefresh({ scroller, variant = 'icon', ...options }: PullRefreshProps) {
  const indicator = useRef<HTMLDivElement>(null)
  const getOptions = useEffectEvent(() => options)
  useEffect(() => {
    const element = indicator.current!
    return followPull(element, scroller?.current ?? scrollerOf(element) ?? document.documentElement, () => getOptions())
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
