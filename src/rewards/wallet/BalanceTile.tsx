import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { TONES } from '#/ui/kit/tones'

interface BalanceTileProps {
  tone: 'diamond' | 'gold'
  icon: ReactNode
  label: string
  amount: string
  /** The purpose of the currency. */
  hint: string
}

/** Up to this many characters fit at full size on a small phone. */
const ROOMY = 7

export const BalanceTile = ({ tone, icon, label, amount, hint }: BalanceTileProps) => (
  <div className={cn(TONES[tone], 'relative flex min-w-0 flex-col rounded-card border border-line bg-surface p-4 shadow-elev-1')}>
    <span aria-hidden="true" className="absolute inset-0 rounded-card bg-linear-to-b from-tone-soft to-transparent opacity-70" />
    <span className="relative -mt-14 mb-2 self-center">{icon}</span>
    <span className="small relative font-bold text-tone">{label}</span>
    <span
      className={cn('relative truncate font-bold text-ink tabular-nums leading-10', amount.length > ROOMY ? 'text-[20px]' : 'text-[28px]')}
    >
      {amount}
    </span>
    <span className="tiny relative text-ink-muted">{hint}</span>
  </div>
)
