import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { Button } from './Button'
import { cn } from './cn'
import { LostLine } from './drawings'

interface OfflineStateProps {
  /** What didn't come, where that isn't plain from the page. */
  title?: string
  onRetry: () => unknown
  className?: string
}

/** Stands in for a page that the server didn't send. */
export function OfflineState({ title, onRetry, className }: OfflineStateProps) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  async function retry(): Promise<void> {
    setBusy(true)
    try {
      await onRetry()
    } catch {
      // The page itself knows that it isn't there.
    }
    setBusy(false)
  }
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
