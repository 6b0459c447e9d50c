import { CloudOff, RotateCw } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { useHasSession } from '#/core/session/tokens'
import { SECOND } from '#/lib/time'
import { Button } from '../buttons/Button'
import { Card } from '../Card'
import { cn } from '../cn'
import { LostLine } from '../pictures/drawings'
import { IconTile } from '../pictures/IconTile'

const AGAIN_MS = 15 * SECOND

interface OfflineStateProps {
  /** Says what couldn't be loaded, if that isn't obvious from the page. */
  title?: string
  onRetry: () => unknown
  /** A single line, for a page that still has other content. */
  inline?: boolean
  className?: string
}

/** Shown if a page couldn't be loaded. Meanwhile it retries automatically. */
export function OfflineState({ title, onRetry, inline = false, className }: OfflineStateProps) {
  const t = useT()
  const isAnswering = useReachability(({ isUnreachable, isSilent }) => !isUnreachable && !isSilent)
  const signedIn = useHasSession()
  // While the server answers other requests, the connection isn't the reason.
  const heading = title ?? t(isAnswering ? 'common.broken' : 'offline.title')
  const [busy, setBusy] = useState(false)
  const asks = useRef(false)
  async function retryOnce(): Promise<void> {
    asks.current = true
    try {
      await onRetry()
    } catch {
      // The page itself handles the error.
    }
    asks.current = false
  }
  async function retry(): Promise<void> {
    setBusy(true)
    await retryOnce()
    setBusy(false)
  }
  const retryOnReturn = () => {
    if (!asks.current && !document.hidden) void retryOnce()
  }
  const tick = useEffectEvent(() => {
    // The server gives this guest no account, and each retry may ask them to sign in.
    if (signedIn || !isAnswering) retryOnReturn()
  })
  useReturnOrReconnect(true, retryOnReturn)
  useEffect(() => {
    const timer = setInterval(() => tick(), AGAIN_MS)
    return () => clearInterval(timer)
  }, [])
  if (inline)
    return (
      <Card className={cn('flex items-center gap-3 px-3 py-2.5', className)}>
        <IconTile>
          <CloudOff size={20} />
        </IconTile>
        <h2 className="h3 min-w-0 flex-1">{heading}</h2>
        <Button variant="tonal" size="sm" loading={busy} onClick={retry}>
          {t('offline.retry')}
        </Button>
      </Card>
    )
  return (
    <div className={cn('flex flex-col items-center px-8 py-10 text-center', className)}>
      {/* On a low screen, the drawing is smaller to leave room for the buttons. */}
      <div aria-hidden="true" className="[@media(max-height:700px)]:[zoom:0.5]">
        <LostLine />
      </div>
      <h2 className="h2 mt-4">{heading}</h2>
      <p className="small mt-1 max-w-72 text-balance text-ink-muted">
        {t(!isAnswering ? 'offline.body' : signedIn ? 'failure.server' : 'failure.account')}
      </p>
      <Button variant="primary" size="sm" loading={busy} icon={<RotateCw size={15} />} className="mt-5" onClick={retry}>
        {t('offline.retry')}
      </Button>
    </div>
  )
}
