import { type ReactNode, useRef } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { cn } from '#/ui/kit/cn'
import { useArrival } from '../links/arrive'
import { PartBoundary } from './PartBoundary'

interface TabPanelProps {
  visible: boolean
  /**
   * The tab is visible, or was before a screen covered the tabs. It then keeps its styles, so that it appears at once when the screen
   * closes.
   */
  shown?: boolean
  /** A screen covers the tabs. */
  covered: boolean
  scrolls?: boolean
  children: ReactNode
}

/**
 * The page of one tab. While hidden, it keeps its state but is inert, and its animations stop, because they would slow down the visible
 * tab.
 */
export function TabPanel({ visible, shown = visible, covered, scrolls, children }: TabPanelProps) {
  const page = useRef<HTMLElement>(null)
  useArrival(page, visible && !covered)
  return (
    <section
      ref={page}
      data-page
      inert={!shown}
      data-tab-scroller={visible && scrolls ? '' : undefined}
      className={cn(
        'absolute inset-0',
        !shown &&
          'invisible [&_*::after]:[animation-play-state:paused]! [&_*::before]:[animation-play-state:paused]! [&_*]:[animation-play-state:paused]!',
        scrolls && 'overflow-x-hidden overflow-y-auto overscroll-contain pb-tabs lg:pb-0',
      )}
    >
      <PartBoundary>
        <InFrontContext value={visible}>{children}</InFrontContext>
      </PartBoundary>
    </section>
  )
}
