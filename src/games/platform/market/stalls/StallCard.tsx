/*
 * Shows a stall as a card with its icon, how much of it the user owns, and a few selected items.
 * The card keeps no state. It has two ways out: a tile reports a single item, and the button at
 * the bottom opens the whole stall.
 */
import { ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ItemTile } from './ItemTile'
import { featuredPicks, type MarketItem, type MarketStall, stallOwnedCount } from './stall'
import './stalls.css'

interface StallCardProps {
  stall: MarketStall
  onOpen: () => void
  /**
   * The shelf is passed along with the item, as the item alone doesn't say where it belongs.
   */
  onPick: (shelf: string, item: MarketItem) => void
}

/** A game's stall in the overview: its awning and its best items. */
export function StallCard({ stall, onOpen, onPick }: StallCardProps) {
  const t = useT()
  const num = useNum()
  // Both numbers go into one text, for example 3 owned of 12.
  const { owned, all } = stallOwnedCount(stall)
  // May be empty, in which case the grid is left out and the header is followed directly by the
  // button.
  const picks = featuredPicks(stall)
  return (
    <Card className="overflow-hidden">
      <div aria-hidden="true" data-stall={stall.id} className="stall-awning" />
      <section className="px-3 pt-2 pb-3">
        <header className="flex items-center gap-3">
          <img src={stall.icon} alt="" width={44} height={44} draggable={false} className="size-11 rounded-[13px] object-cover" />
          <span className="min-w-0 flex-1">
            <h3 className="h2 truncate">{stall.name}</h3>
            <span className="small block text-ink-muted">{t('market.owned', { n: num(owned), m: num(all) })}</span>
          </span>
        </header>
        {picks.length > 0 && (
          <div className="is-window mt-3 grid grid-cols-4 gap-2">
            {picks.map(({ shelf, item }) => (
              <ItemTile key={`${shelf} ${item.id}`} stall={stall} shelf={shelf} item={item} onPick={() => onPick(shelf, item)} />
            ))}
          </div>
        )}
        <Button block className="mt-3" trailing={<ChevronRight size={18} className="mirror" />} onClick={onOpen}>
          {t('market.all', { game: stall.name })}
        </Button>
      </section>
    </Card>
  )
}
