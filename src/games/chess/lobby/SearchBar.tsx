/*
 * Shows a running clock and a way to cancel during a search. A timer renews the current time each
 * second, and the elapsed time is the difference from since, so late ticks don't add up to an
 * error.
 */
import { X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { IconButton } from '#/ui/kit/IconButton'
import { Spinner } from '#/ui/kit/Spinner'
import type { ChessTimeControl } from '../table/chessSettingsStore'
import { tcName } from './TimeControlPicker'

/** Tells that an opponent is looked for, and for how long already. */
export function SearchBar({ since, tc, onCancel }: { since: number; tc: ChessTimeControl; onCancel: () => void }) {
  const t = useT()
  const locale = useLocale()
  // Beginning at since shows 0:00 until the first tick.
  const [now, setNow] = useState(since)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  // Stays at zero if the device's clock is set back behind since.
  const seconds = Math.max(0, Math.floor((now - since) / 1000))
  // Minutes have no upper limit: 65,400 ms are 65 seconds and give 1:05, and an hour gives 60:00.
  const elapsed = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
  return (
    <Card className="flex items-center gap-3 py-2.5 ps-4 pe-2 shadow-elev-2">
      <span className="text-brand">
        <Spinner size={22} />
      </span>
      <span className="min-w-0 flex-1">
        <b className="h3 block truncate">{t('chess.searching')}</b>
        <span dir="ltr" className="small inline-block text-ink-muted tabular-nums">
          {t(tcName(tc))} · {localizeDigits(elapsed, locale)}
        </span>
      </span>
      <IconButton label={t('chess.searching.cancel')} className="size-11" onClick={onCancel}>
        <X size={22} />
      </IconButton>
    </Card>
  )
}
