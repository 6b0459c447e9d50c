/*
 * Draws one ledger entry as a list row with its title and time on one side and the signed amount
 * with its unit on the other.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { useWhen } from '#/core/text/useWhen'
import { cn } from '#/ui/kit/cn'
import type { LedgerEntry } from './ledgerStore'
import { WALLET_UNITS, walletKindLabel } from './walletLabels'

/** One transaction of a balance. */
export function LedgerRow({ entry }: { entry: LedgerEntry }) {
  const t = useT()
  const num = useNum()
  const when = useWhen()
  const { note, kind, at, amount, currency } = entry
  // The title is the entry's own note, or else the label of its kind, or else a general text. The
  // sign is written apart from the number, so −30 becomes "−" and 30, and `bdi` keeps that order
  // in right-to-left languages.
  return (
    <li className="flex min-h-15.5 items-center gap-3 px-4 py-2">
      <span className="min-w-0 flex-1">
        <span className="h3 block truncate">{note ?? t(walletKindLabel(kind)) ?? t('wallet.kind.other')}</span>
        <span className="tiny block text-ink-muted">{when(at)}</span>
      </span>
      <span className={cn('small shrink-0 font-bold tabular-nums', amount > 0 ? 'text-success' : 'text-ink-muted')}>
        <bdi dir="ltr">
          {amount > 0 ? '+' : '−'}
          {num(Math.abs(amount))}
        </bdi>{' '}
        {t(WALLET_UNITS[currency], { n: Math.abs(amount) })}
      </span>
    </li>
  )
}
