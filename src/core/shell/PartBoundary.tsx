import { Unplug } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportBoundaryError } from '#/lib/crash'
import { usePick, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { NightPanel } from './NightPanel'
import { renewFailedParts } from './onDemand'

interface PartBoundaryProps {
  children: ReactNode
  /** Leaves the part. A tab's page has none: the tabs are in reach. */
  onBack?: () => void
  /** What stands in its place: a whole page, or a card at the lower edge. Nobody misses what nobody had opened. */
  shape?: 'page' | 'card' | 'nothing'
}

/** Around every screen, tab page and layer: one that throws, or whose code doesn't arrive, takes nothing else along. */
export class PartBoundary extends Component<PartBoundaryProps, { broken: boolean }> {
  override state = { broken: false }

  static getDerivedStateFromError() {
    return { broken: true }
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    console.error('[kv] part', error, componentStack)
    reportBoundaryError(error, componentStack)
  }

  again = () => {
    renewFailedParts()
    this.setState({ broken: false })
  }

  override render(): ReactNode {
    const { children, onBack, shape = 'page' } = this.props
    if (!this.state.broken) return children
    if (shape === 'nothing') return null
    const Broken = shape === 'card' ? BrokenCard : BrokenPage
    return <Broken onAgain={this.again} onBack={onBack} />
  }
}

const TITLE = { fa: 'این بخش باز نشد', en: 'This part didn’t open' }
const AGAIN = { fa: 'دوباره', en: 'Try again' }

interface BrokenProps {
  onAgain: () => void
  onBack?: () => void
}

function BrokenPage({ onAgain, onBack }: BrokenProps) {
  const t = useT()
  const pick = usePick()
  return (
    <div role="alert" className="h-full">
      <NightPanel icon={Unplug} title={pick(TITLE)}>
        <div className="flex flex-col items-center gap-2">
          <Button variant="primary" size="lg" onClick={onAgain}>
            {pick(AGAIN)}
          </Button>
          {onBack && (
            <Button variant="ghost" size="lg" onClick={onBack}>
              {t('common.back')}
            </Button>
          )}
        </div>
      </NightPanel>
    </div>
  )
}

function BrokenCard({ onAgain, onBack }: BrokenProps) {
  const t = useT()
  const pick = usePick()
  return (
    <div
      role="alert"
      className="fixed inset-x-4 bottom-[calc(var(--kv-safe-bottom)+16px)] z-60 mx-auto flex max-w-100 flex-wrap items-center gap-2 rounded-card bg-surface p-3 ps-4 shadow-elev-sheet"
    >
      <b className="me-auto">{pick(TITLE)}</b>
      <Button variant="ghost" size="sm" onClick={onBack}>
        {t('common.close')}
      </Button>
      <Button variant="tonal" size="sm" onClick={onAgain}>
        {pick(AGAIN)}
      </Button>
    </div>
  )
}
