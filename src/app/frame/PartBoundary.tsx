import { Unplug } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportBoundaryError } from '#/core/crash'
import { useT } from '#/core/i18n/hooks'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { useReachability } from '#/core/net/connection/reachability'
import { resyncSession } from '#/core/session/resync'
import { dropCaches } from '#/core/storage/persistedStore'
import { saveOpenWork } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { retryFailedChunks } from './lazyComponent'
import { NightPanel } from './NightPanel'

interface PartBoundaryProps {
  children: ReactNode
  /** Closes the part. Tabs have none, because the tab bar is available. */
  onBack?: () => void
  /** The replacement: a full page, a card at the bottom edge, or nothing for parts that the user hasn't opened. */
  shape?: 'page' | 'card' | 'nothing'
}

interface PartState {
  broken: boolean
  shape?: PartBoundaryProps['shape']
}

/** Boundaries that show an error. Retrying one retries all. */
const broken = new Set<PartBoundary>()
function renderBrokenParts(): void {
  retryFailedChunks()
  for (const part of broken) {
    part.end()
    part.setState({ broken: false })
  }
  broken.clear()
}

/** When the user last retried code that had failed to load. */
let requestedAt = Number.NEGATIVE_INFINITY
/** Web views before version 156 remember a file that failed to load until the page is reloaded, so only a restart helps. */
const shouldRestart = (error: unknown) =>
  performance.now() - requestedAt < 10 * SECOND && !useReachability.getState().isUnreachable && /dynamically imported/.test(String(error))

/** Retries after a tap. If all code is loaded, the data may be the cause, so data that the server has is reloaded. */
function reloadBrokenParts(): void {
  if (retryFailedChunks()) requestedAt = performance.now()
  else {
    dropCaches()
    void resyncSession()
  }
  renderBrokenParts()
}

/**
 * Error boundary of every screen, tab and layer, so that an error or missing code affects nothing else. It retries when the user asks, and
 * when the user or the network returns.
 */
export class PartBoundary extends Component<PartBoundaryProps, PartState> {
  override state: PartState = { broken: false }

  /** A part that failed unnoticed is retried when the user opens it. */
  static getDerivedStateFromProps({ shape }: PartBoundaryProps, { broken, shape: before }: PartState): PartState {
    return { shape, broken: broken && !(before === 'nothing' && shape !== 'nothing') }
  }

  static getDerivedStateFromError() {
    return { broken: true }
  }

  end = () => {}

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    if (shouldRestart(error)) void saveOpenWork().then(() => location.reload())
    this.end()
    this.end = onReturnOrReconnect(renderBrokenParts)
    broken.add(this)
    console.error('[kv] part', error, componentStack)
    reportBoundaryError(error, componentStack)
  }

  override componentWillUnmount(): void {
    this.end()
    broken.delete(this)
    // Opened again, it requests its code again.
    if (this.state.broken) retryFailedChunks()
  }

  override render(): ReactNode {
    const { children, onBack, shape = 'page' } = this.props
    if (!this.state.broken) return children
    if (shape === 'nothing') return null
    const Broken = shape === 'card' ? BrokenCard : BrokenPage
    return <Broken onAgain={reloadBrokenParts} onBack={onBack} />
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
