import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import type { GiftDef } from '#/core/rules/giftTiers'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { GiftArt } from './GiftArt'
import { WishMark } from './GiftButtonArt'
import { GIFT_TIER_BG } from './tierLooks'

interface GiftSheetSectionProps {
  title: string
  /** Shown at the end of the title's line. */
  sub?: ReactNode
  /** Highlights the section, for the person's wishes or birthday. */
  accent?: boolean
  children: ReactNode
}

export const GiftSheetSection = ({ title, sub, accent, children }: GiftSheetSectionProps) => (
  <section className="gift-section mb-5">
    <div className="mb-2 flex items-baseline justify-between gap-3">
      <h3 className={cn('h3', accent && 'text-gold')}>{title}</h3>
      {sub && <span className="tiny shrink-0 text-ink-muted">{sub}</span>}
    </div>
    {/* With large text, three columns leave room for long names. */}
    <div className="grid grid-cols-[repeat(auto-fill,minmax(max(25%-7px,4.2em),1fr))] gap-x-2 gap-y-3">{children}</div>
  </section>
)

interface GiftCellProps {
  gift: GiftDef
  /** Whether the gift is chosen. */
  on: boolean
  /** Whether the user can afford it. */
  can?: boolean
  wish?: boolean
  /** The background, if it isn't that of the gift's tier. */
  plate?: string
  /** `picture`: the tapped element, from which the gift flies. */
  onTap: (gift: GiftDef, on: boolean, picture: Element) => void
}

export function GiftCell({ gift, on, can = true, wish = false, plate = GIFT_TIER_BG[gift.tier], onTap }: GiftCellProps) {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  const name = pick(gift.name)
  return (
    <PlainButton
      data-gift={gift.id}
      aria-pressed={on}
      aria-label={[name, t(`reward.unit.${gift.currency}`, { n: num(gift.price) }), wish && t('gift.wishes.mark')]
        .filter(Boolean)
        .join(' · ')}
      className="flex min-w-0 flex-col items-center gap-1"
      onClick={({ currentTarget }) => onTap(gift, on, currentTarget.querySelector('img') ?? currentTarget)}
    >
      <span
        className={cn(
          'relative grid aspect-square w-full place-items-center rounded-card transition duration-200 ease-kv',
          on ? 'ring-3 ring-brand' : wish && 'ring-1 ring-gold-metal',
          // The name and price stay readable, so that the user knows what to save for.
          !on && !can && 'opacity-45',
        )}
        style={{ background: plate }}
      >
        <GiftArt gift={gift} size={54} eager />
        {on && (
          <span className="-start-1.5 -top-1.5 absolute grid size-5 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
            <Check size={12} strokeWidth={3.5} aria-hidden="true" />
          </span>
        )}
        {wish && <WishMark className="-end-1 -top-1 absolute" />}
      </span>
      <span className={cn('tiny line-clamp-2 w-full text-balance text-center leading-tight', on ? 'font-bold text-brand' : 'text-ink')}>
        {name}
      </span>
      <span className="tiny inline-flex items-center gap-1 text-ink-muted tabular-nums">
        <CurrencySum currency={gift.currency} value={gift.price} size={12} after />
      </span>
    </PlainButton>
  )
}
