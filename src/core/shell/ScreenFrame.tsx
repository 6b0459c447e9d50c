import { type RefObject, useEffect, useRef } from 'react'
import { useNavigate, useNavigationType } from 'react-router'
import { cn } from '#/ui/kit/cn'
import { LiesOver } from '#/ui/kit/liesOver'
import { leaveTo, useBackFallback, useCoverShell } from '#/ui/kit/navigation'
import { arrive } from './arrive'
import { PartBoundary } from './PartBoundary'
import { StackSlot } from './StackSlot'
import type { OpenScreen } from './screen'
import './ScreenFrame.css'

interface ScreenFrameProps extends OpenScreen {
  /** The person has left, and sees it go. */
  going: boolean
}

/** What every full screen has: its place over the tabs, clear of a notch at the side, a way back, and a net of its own. */
export function ScreenFrame({ screen: { Content, alone, whole, bleeds }, props, parent, over, going }: ScreenFrameProps) {
  const navigate = useNavigate()
  const frame = useRef<HTMLDivElement>(null)
  useCoverShell(!alone && !going)
  return (
    <div ref={frame} inert={going} className={cn('fixed inset-0 z-50 bg-bg', !whole && 'ends-above-stack', going && 'screen-goes')}>
      <div className={cn('absolute inset-0', !bleeds && 'within-edges')}>
        {!going && <WayBack to={parent} />}
        <PartBoundary onBack={() => leaveTo(navigate, parent)}>
          <LiesOver value={over}>
            <Content {...props} />
          </LiesOver>
          <Arrival page={frame} />
        </PartBoundary>
        {!whole && !going && <StackSlot />}
      </div>
    </div>
  )
}

function WayBack({ to }: { to: string }) {
  useBackFallback(to)
  return null
}

/** Comes with the content. */
function Arrival({ page }: { page: RefObject<HTMLElement | null> }) {
  const way = useNavigationType()
  // biome-ignore lint/correctness/useExhaustiveDependencies: one arrives once
  useEffect(() => arrive(page.current!, way === 'POP'), [])
  return null
}
