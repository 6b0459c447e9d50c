import { Suspense } from 'react'
import { useNavigate } from 'react-router'
import { leaveTo, useBackFallback, useCoverShell } from '#/ui/kit/navigation'
import { Spinner } from '#/ui/kit/Spinner'
import { PartBoundary } from './PartBoundary'
import type { OpenScreen } from './screen'

/** What every full screen has: its place over the tabs, a way back, a moment's patience, and a net of its own. */
export function ScreenFrame({ screen: { Content, alone }, props, parent }: OpenScreen) {
  const navigate = useNavigate()
  useCoverShell(!alone)
  useBackFallback(parent)
  return (
    <div className="fixed inset-0 z-50 bg-bg">
      <PartBoundary onBack={() => leaveTo(navigate, parent)}>
        <Suspense fallback={<ScreenLoading />}>
          <Content {...props} />
        </Suspense>
      </PartBoundary>
    </div>
  )
}

const ScreenLoading = () => (
  <div className="grid h-full place-items-center text-ink-muted">
    <Spinner size={22} />
  </div>
)
