import { type ReactNode, useRef } from 'react'
import { InFront } from '#/core/device/inFront'
import { cn } from '#/ui/kit/cn'
import { useArrival } from './arrive'
import { PartBoundary } from './PartBoundary'

interface TabPanelProps {
  visible: boolean
  /** A screen lies over the tabs. */
  covered: boolean
  scrolls?: boolean
  children: ReactNode
}

/** One tab's page. Hidden, it stays as it was but takes no touch and no focus, and nothing in it moves: that would cost every frame of the tab that shows. */
export function TabPanel({ visible, covered, scrolls, children }: TabPanelProps) {
  const page = useRef<HTMLElement>(null)
  useArrival(page, visible && !covered)
  return (
    <section
      ref={page}
      data-page
      inert={!visible}
      data-tab-scroller={visible && scrolls ? '' : undefined}
      className={cn(
        'absolute inset-0',
        !visible &&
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
