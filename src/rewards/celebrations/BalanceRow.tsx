import { ArrowRight } from 'lucide-react'
import { useNum } from '#/core/i18n/hooks'
import { CountUp } from '../CountUp'

interface BalanceRowProps {
  label: string
  before?: number
  after: number
  unit: string
}

/** A balance and its previous value. */
export function BalanceRow({ label, before, after, unit }: BalanceRowProps) {
  const num = useNum()
  return (
    <p className="flex items-center gap-2 rounded-card bg-fill px-4 py-3">
      <span className="small me-auto text-ink-muted">{label}</span>
      {before !== undefined && (
        <>
          <span className="h2 text-ink-faint tabular-nums">{num(before)}</span>
          <ArrowRight size={18} aria-hidden="true" className="mirror text-ink-faint" />
        </>
      )}
      <span className="h1 text-gold">
        <CountUp to={after} ms={600} />
      </span>
      <span className="small text-ink-muted">{unit}</span>
    </p>
  )
}
