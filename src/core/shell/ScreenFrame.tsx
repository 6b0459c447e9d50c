import { Suspense } from 'react'
import { useNavigate } from 'react-router'
import { cn } from '#/ui/kit/cn'
import { leaveTo, useBackFallback, useCoverShell } from '#/ui/kit/navigation'
import { Spinner } from '#/ui/kit/Spinner'
import { PartBoundary } from './PartBoundary'
import type { OpenScreen } from './screen'
import './ScreenFrame.css'

interface ScreenFrameProps extends OpenScreen {
  /** The person has left: it is seen going, and then calls this. */
  onGone?: () => void
}

/** What every full screen has: its place over the tabs, a way back, a moment's patience, and a net of its own. */
export function ScreenFrame({ screen: { Content, alone }, props, parent, onGone }: ScreenFrameProps) {
  const navigate = useNavigate()
  useCoverShell(!alone && !onGone)
  return (
    <div
      inert={!!onGone}
      className={cn('fixed inset-0 z-50 bg-bg', onGone && 'screen-goes')}
      onAnimationEnd={({ target, currentTarget }) => target === currentTarget && onGone?.()}
    >
      {!onGone && <WayBack to={parent} />}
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
