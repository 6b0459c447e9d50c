/*
 * Draws an item as a button with its picture, name and price, and marks the one in use with an
 * outline and a check. What a tap does is up to the parent.
 */
import { Check } from 'lucide-react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { PriceTag } from './PriceTag'
import type { MarketItem, MarketStall } from './stall'
import './stalls.css'

interface ItemTileProps {
  /**
   * Only the stall's `Art` component is needed, so the tile doesn't depend on the rest of the
   * stall.
   */
  stall: Pick<MarketStall, 'Art'>
  shelf: string
  item: MarketItem
  /**
   * Adds the `is-wide` class to the plate. Off by default.
   */
  wide?: boolean
  onPick: () => void
}

export function ItemTile({ stall: { Art }, shelf, item, wide = false, onPick }: ItemTileProps) {
  const { name, equipped } = item
  // The picture is hidden from screen readers. The name and `PriceTag` describe the item, and
  // `aria-pressed` says whether it is in use.
  return (
    <PlainButton
      aria-pressed={equipped}
      className="flex min-w-0 flex-col items-center gap-1 transition-transform duration-150 ease-kv active:scale-95"
      onClick={onPick}
    >
      <span className={cn('stall-plate w-full bg-fill shadow-fill', wide && 'is-wide')}>
        <span aria-hidden="true" className="stall-art">
          <Art shelf={shelf} item={item} />
        </span>
        {equipped && (
          <>
            <span className="tone-brand edge-active absolute inset-0 rounded-[inherit]" />
            <span className="-top-1 -end-1 absolute grid size-5 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
              <Check size={12} strokeWidth={3.5} aria-hidden="true" />
            </span>
          </>
        )}
      </span>
      <b className="small in-[.is-window]:tiny w-full text-balance break-words text-center leading-tight">{name}</b>
      <PriceTag item={item} />
    </PlainButton>
  )
}
