import { type ReactNode, useRef } from 'react'
import { InFront } from '#/core/device/inFront'
import { cn } from '#/ui/kit/cn'
import { useArrival } from './arrive'
import { PartBoundary } from './PartBoundary'

interface TabPanelProps {
  visible: boolean
  /** It shows, or did before a screen came to lie over the tabs: it keeps its styles under that, and is there at once afterwards. */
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
        <InFront value={visible}>{children}</InFront>
      </PartBoundary>
    </section>
  )
}
