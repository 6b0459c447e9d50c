import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { CrownArt } from '#/rewards/CrownArt'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { hasPrize, type Prize, type PrizePart, partsOf, prizeWords } from './prizes'

const ART = { diamonds: DiamondArt, coins: CoinArt, goldDays: CrownArt }

function PrizeIcon({ kind, size }: { kind: PrizePart['kind']; size: number }) {
  const Art = ART[kind]
  return <Art size={size} />
}

interface PrizeProps {
  prize: Prize
  /** Size of the icons in px. */
  size?: number
  className?: string
}

/** A prize in words, with an icon for each part. */
export function PrizeLine({ prize, size = 18, tight = false, className }: PrizeProps & { tight?: boolean }) {
  const t = useT()
  const num = useNum()
  return (
    <span className={cn('flex flex-wrap items-center gap-x-3 gap-y-1', className)}>
      {partsOf(prize).map(({ kind, key, amount }) => (
        <span
          key={kind}
          className={cn('inline-flex items-center tabular-nums', tight ? 'tiny gap-1 font-medium' : 'small gap-1.5 whitespace-nowrap')}
        >
          <PrizeIcon kind={kind} size={size} />
          {t(key, { n: num(amount) })}
        </span>
      ))}
    </span>
  )
}

/** A prize as icons and numbers. */
export function PrizeChip({ prize, size = 16, className }: Omit<PrizeProps, 'prize'> & { prize: Prize | undefined }) {
  const t = useT()
  const num = useNum()
  const count = useCount()
  if (!hasPrize(prize)) return null
  return (
    <span
      role="img"
      aria-label={prizeWords(prize, t, num)}
      className={cn('tiny inline-flex items-center gap-2 font-medium tabular-nums', className)}
    >
      {partsOf(prize).map(({ kind, amount }) => (
        <span key={kind} className="inline-flex items-center gap-1">
          <PrizeIcon kind={kind} size={size} />
          {count(amount)}
        </span>
      ))}
    </span>
  )
}
