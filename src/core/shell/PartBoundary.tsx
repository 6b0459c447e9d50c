import { Unplug } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { resyncSession } from '#/core/net/resync'
import { whenBack } from '#/core/net/whenBack'
import { reportBoundaryError } from '#/lib/crash'
import { dropSpare } from '#/lib/keptStore'
import { SECOND } from '#/lib/time'
import { useT } from '#/ui/i18n/hooks'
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

interface PartState {
  broken: boolean
  shape?: PartBoundaryProps['shape']
}

/** Those that show nothing of theirs. What one of them tries again, all do. */
const broken = new Set<PartBoundary>()
function tryAgain(): void {
  renewFailedParts()
  for (const part of broken) {
    part.end()
    part.setState({ broken: false })
  }
  broken.clear()
}

/** When the user last asked for code that didn't arrive. */
let askedAt = Number.NEGATIVE_INFINITY
/** Web views before version 156 remember a file that failed to load for as long as the page lives: then only a new start helps. */
const needsNewStart = (error: unknown) =>
  performance.now() - askedAt < 10 * SECOND && navigator.onLine && /dynamically imported/.test(String(error))

/** By a tap. Where all code is there, something in what was read may be at fault: what the server can tell again is read afresh. */
function tryAfresh(): void {
  if (renewFailedParts()) askedAt = performance.now()
  else {
    dropSpare()
    void resyncSession()
  }
  tryAgain()
}

/**
 * Around every screen, tab page and layer: one that throws, or whose code doesn't arrive, takes nothing else along. It is tried again when
 * the person asks for it, and when they or the network return.
 */
export class PartBoundary extends Component<PartBoundaryProps, PartState> {
  override state: PartState = { broken: false }

  /** What broke while nobody missed it is tried again when somebody does. */
  static getDerivedStateFromProps({ shape }: PartBoundaryProps, { broken, shape: before }: PartState): PartState {
    return { shape, broken: broken && !(before === 'nothing' && shape !== 'nothing') }
  }

  static getDerivedStateFromError() {
    return { broken: true }
  }

  end = () => {}

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    if (needsNewStart(error)) location.reload()
    this.end()
    this.end = whenBack(tryAgain)
    broken.add(this)
    console.error('[kv] part', error, componentStack)
    reportBoundaryError(error, componentStack)
  }

  override componentWillUnmount(): void {
    this.end()
    broken.delete(this)
  }

  override render(): ReactNode {
    const { children, onBack, shape = 'page' } = this.props
    if (!this.state.broken) return children
    if (shape === 'nothing') return null
    const Broken = shape === 'card' ? BrokenCard : BrokenPage
    return <Broken onAgain={tryAfresh} onBack={onBack} />
  }
}

interface BrokenProps {
  onAgain: () => void
  onBack?: () => void
}

function BrokenPage({ onAgain, onBack }: BrokenProps) {
  const t = useT()
  return (
    <div role="alert" className="h-full">
      <NightPanel icon={Unplug} title={t('common.broken')}>
        <div className="flex flex-col items-center gap-2">
          <Button variant="primary" size="lg" onClick={onAgain}>
            {t('common.retry')}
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
  return (
    <div
      role="alert"
      className="fixed inset-x-4 bottom-[calc(var(--kv-safe-bottom)+16px)] z-60 mx-auto flex max-w-100 flex-wrap items-center gap-2 rounded-card bg-surface p-3 ps-4 shadow-elev-sheet"
    >
      <b className="me-auto">{t('common.broken')}</b>
      <Button variant="tonal" size="sm" onClick={onAgain}>
        {t('common.retry')}
      </Button>
      {onBack && (
        <Button variant="ghost" size="sm" onClick={onBack}>
          {t('common.close')}
        </Button>
      )}
    </div>
  )
}
