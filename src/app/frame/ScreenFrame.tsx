import { useRef } from 'react'
import { useNavigate } from '#/lib/useNavigate'
import { cn } from '#/ui/kit/cn'
import { LiesOver } from '#/ui/kit/liesOver'
import { leaveTo, useCoverShell } from '#/ui/kit/navigation'
import { PartBoundary } from './PartBoundary'
import { StackSlot } from './StackSlot'
import type { OpenScreen } from './screen'
import './ScreenFrame.css'

interface ScreenFrameProps extends OpenScreen {
  /** The user has gone back, and the closing animation still runs. */
  going: boolean
}

/** The frame of every full screen, with its own error boundary. It covers the tabs and keeps clear of a notch at the side. */
export function ScreenFrame({ screen: { Content, alone, whole, bleeds }, props, parent, over, going }: ScreenFrameProps) {
  const navigate = useNavigate()
  const frame = useRef<HTMLDivElement>(null)
  useCoverShell(!alone && !going)
  return (
    <div
      ref={frame}
      data-page
      inert={going}
      className={cn('fixed inset-0 z-50 bg-bg', !whole && 'ends-above-stack', going && 'screen-goes')}
    >
      <div className={cn('absolute inset-0', !bleeds && 'within-edges')}>
        <PartBoundary onBack={() => leaveTo(navigate, parent)}>
          <LiesOver value={over}>
            <Content {...props} page={frame} />
          </LiesOver>
        </PartBoundary>
        {!whole && !going && <StackSlot />}
      </div>
    </div>
  )
}
