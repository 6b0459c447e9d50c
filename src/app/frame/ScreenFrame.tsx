import { useRef } from 'react'
import { cn } from '#/ui/kit/cn'
import { HasCloseButton } from '#/ui/kit/screens/hasCloseButton'
import { leaveTo, useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PartBoundary } from './PartBoundary'
import { StackSlot } from './StackSlot'
import type { OpenScreen } from './screen'
import './ScreenFrame.css'

interface ScreenFrameProps extends OpenScreen {
  /** The user has gone back, and the closing animation still runs. */
  isClosing: boolean
}

/** The frame of every full screen, with its own error boundary. It covers the tabs and keeps clear of a notch at the side. */
export function ScreenFrame({ screen, props, parent, hasCloseButton, isClosing }: ScreenFrameProps) {
  const { Content, replacesTabs, hidesBottomStack, extendsBelowNotch } = screen
  const navigate = useNavigate()
  const frame = useRef<HTMLDivElement>(null)
  useCoverShell(!replacesTabs && !isClosing)
  return (
    <div
      ref={frame}
      data-page
      inert={isClosing}
      className={cn('fixed inset-0 z-50 bg-bg', !hidesBottomStack && 'ends-above-stack', isClosing && 'screen-closes')}
    >
      <div className={cn('absolute inset-0', !extendsBelowNotch && 'within-edges')}>
        <PartBoundary onBack={() => leaveTo(navigate, parent)}>
          <HasCloseButton value={hasCloseButton}>
            <Content {...props} page={frame} />
          </HasCloseButton>
        </PartBoundary>
        {!hidesBottomStack && !isClosing && <StackSlot />}
      </div>
    </div>
  )
}
