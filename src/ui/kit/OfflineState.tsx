import { CloudOff, RotateCw } from 'lucide-react'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { whenBack } from '#/core/net/whenBack'
import { SECOND } from '#/lib/time'
import { useT } from '#/ui/i18n/hooks'
import { Button } from './Button'
import { Card } from './Card'
import { cn } from './cn'
import { LostLine } from './drawings'
import { IconTile } from './IconTile'

const AGAIN_MS = 15 * SECOND

interface OfflineStateProps {
  /** What didn't come, where that isn't plain from the page. */
  title?: string
  onRetry: () => unknown
  /** On one line, over a page that still has something to offer. */
  inline?: boolean
  className?: string
}

/** Stands in for a page that the server didn't send. While it does, it asks for the page again by itself. */
export function OfflineState({ title, onRetry, inline = false, className }: OfflineStateProps) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  const asks = useRef(false)
  async function ask(): Promise<void> {
    asks.current = true
    try {
      await onRetry()
    } catch {
      // The page itself knows that it isn't there.
    }
    asks.current = false
  }
  async function retry(): Promise<void> {
    setBusy(true)
    await ask()
    setBusy(false)
  }
  const askAgain = useEffectEvent(() => {
    if (!asks.current && !document.hidden) void ask()
  })
  // With what is shown: the network may return in the next moment.
  useLayoutEffect(() => {
    const timer = setInterval(() => askAgain(), AGAIN_MS)
    const stop = whenBack(() => askAgain())
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [])
  if (inline)
    return (
      <Card className={cn('flex items-center gap-3 px-3 py-2.5', className)}>
        <IconTile>
          <CloudOff size={20} />
        </IconTile>
        <h2 className="h3 min-w-0 flex-1">{title ?? t('offline.title')}</h2>
        <Button variant="tonal" size="sm" loading={busy} onClick={retry}>
          {t('offline.retry')}
        </Button>
      </Card>
    )
  return (
    <div className={cn('flex flex-col items-center px-8 py-10 text-center', className)}>
      {/* On a low screen the way out of here counts more than the drawing. */}
      <div aria-hidden="true" className="[@media(max-height:700px)]:[zoom:0.5]">
        <LostLine />
      </div>
      <h2 className="h2 mt-4">{title ?? t('offline.title')}</h2>
      <p className="small mt-1 max-w-72 text-balance text-ink-muted">{t('offline.body')}</p>
      <Button variant="primary" size="sm" loading={busy} icon={<RotateCw size={15} />} className="mt-5" onClick={retry}>
        {t('offline.retry')}
      </Button>
    </div>
  )
}
