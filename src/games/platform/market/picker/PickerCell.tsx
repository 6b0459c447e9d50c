/*
 * Draws one item of a shelf as an option in a listbox, with its picture, name and state. The
 * parent decides which cell is active, and a tap only reports back through `onPick`. When a cell
 * becomes active, it scrolls itself into view.
 */
import { Check, Lock } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import type { PickableItem } from './picker'

interface PickerCellProps {
  item: PickableItem
  /** Whether the bar shows this item. */
  active: boolean
  onPick: () => void
}

export function PickerCell({ item: { name, art, owned, equipped, price, currency }, active, onPick }: PickerCellProps) {
  const t = useT()
  const cell = useRef<HTMLButtonElement>(null)
  // Also runs on mount, so a shelf opens with the worn item visible even if it is far along the
  // row. Cells that become inactive do nothing, so they don't compete for the scroll position.
  useEffect(() => {
    // Effects run after the button is in the DOM, so the ref is set. With `nearest`, a cell that
    // is already fully visible doesn't move.
    if (active) cell.current!.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: scrollBehavior() })
  }, [active])
  // The text below the name takes the first state that applies: worn, owned, free, then the price.
  // A free item that the user hasn't taken yet therefore has both the lock and the “free” label.
  return (
    <PlainButton
      ref={cell}
      role="option"
      aria-selected={active}
      className={cn(
        'tone-brand relative flex w-text-23 shrink-0 scroll-mx-5 flex-col items-center gap-1 rounded-card px-1 pt-1 pb-2 transition duration-150 ease-kv active:scale-95',
        active ? 'edge-active bg-brand-soft' : 'bg-fill shadow-fill',
      )}
      onClick={onPick}
    >
      <span className="relative grid h-19 w-full place-items-center overflow-hidden rounded-[16px]">
        {art}
        {equipped && (
          <span className="absolute end-1 top-1 grid size-5 place-items-center rounded-full bg-live text-surface">
            <Check size={12} strokeWidth={3.5} aria-hidden="true" />
            <span className="sr-only">{t('shop.inUse')}</span>
          </span>
        )}
        {!owned && (
          <span className="absolute end-1 top-1 grid size-5 place-items-center rounded-full bg-surface-3 text-ink-muted">
            <Lock size={11} strokeWidth={2.5} aria-hidden="true" />
          </span>
        )}
      </span>
      <b className="small line-clamp-2 w-full text-center">{name}</b>
      <span className={cn('tiny inline-flex items-center gap-1', equipped ? 'font-bold text-live' : 'text-ink-muted')}>
        {equipped ? (
          t('shop.inUse')
        ) : owned ? (
          t('shop.owned')
        ) : price === 0 ? (
          t('shop.free')
        ) : (
          <CurrencySum currency={currency} value={price} size={13} />
        )}
      </span>
    </PlainButton>
  )
}
