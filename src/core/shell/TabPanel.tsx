import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { PartBoundary } from './PartBoundary'

/** One tab's page. Hidden, it stays as it was but takes no touch and no focus, and nothing in it moves: that would cost every frame of the tab that shows. */
export const TabPanel = ({ visible, scrolls, children }: { visible: boolean; scrolls?: boolean; children: ReactNode }) => (
  <section
    inert={!visible}
    data-tab-scroller={visible && scrolls ? '' : undefined}
    className={cn(
      'absolute inset-0',
      !visible &&
        'invisible [&_*::after]:[animation-play-state:paused]! [&_*::before]:[animation-play-state:paused]! [&_*]:[animation-play-state:paused]!',
      scrolls && 'overflow-y-auto overscroll-contain pb-tabs lg:pb-0',
    )}
  >
    <PartBoundary>{children}</PartBoundary>
  </section>
)
