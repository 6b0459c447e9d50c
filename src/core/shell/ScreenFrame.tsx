import { Suspense } from 'react'
import { useNavigate } from 'react-router'
import { cn } from '#/ui/kit/cn'
import { leaveTo, useBackFallback, useCoverShell } from '#/ui/kit/navigation'
import { Spinner } from '#/ui/kit/Spinner'
import { PartBoundary } from './PartBoundary'
import type { OpenScreen } from './screen'
import './ScreenFrame.css'

interface ScreenFrameProps extends OpenScreen {
  /** The person has left, and sees it go. */
  going: boolean
}

/** What every full screen has: its place over the tabs, a way back, a moment's patience, and a net of its own. */
export function ScreenFrame({ screen: { Content, alone }, props, parent, going }: ScreenFrameProps) {
  const navigate = useNavigate()
  useCoverShell(!alone && !going)
  return (
    <div inert={going} className={cn('fixed inset-0 z-50 bg-bg', going && 'screen-goes')}>
      {!going && <WayBack to={parent} />}
      <PartBoundary onBack={() => leaveTo(navigate, parent)}>
        <Suspense fallback={<ScreenLoading />}>
          <Content {...props} />
        </Suspense>
      </PartBoundary>
    </div>
  )
}

function WayBack({ to }: { to: string }) {
  useBackFallback(to)
  return null
}

const ScreenLoading = () => (
  <div className="grid h-full place-items-center text-ink-muted">
    <Spinner size={22} />
  </div>
)
