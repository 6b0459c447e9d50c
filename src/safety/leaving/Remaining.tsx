import { useNum, useT } from '#/core/i18n/hooks'
import type { Remaining as Left } from '#/core/session/leaving'
import { Spinner } from '#/ui/kit/screens/Spinner'

interface RemainingProps {
  left: readonly Left[] | null
  /** The data is lost only if the account is merged into another. */
  joins?: boolean
}

/**
 * Lists the data that signing out would delete. `null` means that it is still being sent. Renders nothing if everything has been sent. It
 * can be placed within a paragraph.
 */
export function Remaining({ left, joins = false }: RemainingProps) {
  const t = useT()
  const num = useNum()
  if (!left)
    return (
      <span role="status" className="small flex items-center gap-2 text-ink-muted">
        <Spinner size={16} />
        {t('leave.sending')}
      </span>
    )
  if (!left.length) return null
  return (
    <span role="alert" className="block rounded-field bg-warning-soft p-3 text-start text-ink">
      <span className="block font-medium">{t(joins ? 'leave.joined' : 'leave.left')}</span>
      {left.map(({ called, n }) => (
        <span key={called} className="mt-1 flex items-center gap-2">
          <span aria-hidden="true" className="size-1.5 shrink-0 rounded-full bg-warning" />
          {t(called, { n: num(n) })}
        </span>
      ))}
    </span>
  )
}
