import { Fragment, useEffect, useRef, useState } from 'react'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { Chip } from '#/ui/kit/buttons/Chip'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { ItemTile } from './ItemTile'
import { type MarketItem, type MarketShelf, type MarketStall, ownedCount } from './stall'

interface StallViewProps {
  stall: MarketStall
  /** The open shelf, or the first one if the stall doesn't have it. The parent stores it. */
  shelfId?: string
  onShelf: (shelf: string) => void
  onPick: (shelf: string, item: MarketItem) => void
  /** Whether to show the worn items first. */
  loadout?: boolean
}

/** Everything that a game sells, shelf by shelf. Use it in a scrolling page or sheet. */
export function StallView({ stall, shelfId, onShelf, onPick, loadout = true }: StallViewProps) {
  const t = useT()
  const shelf = stall.shelves.find(({ id }) => id === shelfId) ?? stall.shelves[0]
  if (!shelf) return null
  return (
    <div>
      {loadout && <WornCard stall={stall} />}
      <ShelfTabs stall={stall} current={shelf.id} onShelf={onShelf} />
      <p className="small px-1 pb-3 text-ink-muted">{shelf.hint}</p>
      <ShelfItems key={shelf.id} stall={stall} shelf={shelf} onPick={onPick} />
      <p className="tiny pt-6 text-center text-ink-muted">{t('football.shop.fair')}</p>
    </div>
  )
}

/** About one screen of items. A shelf may have a hundred pictures, so more are added while the user scrolls. */
const STEP = 12

function ShelfItems({ stall, shelf, onPick }: Pick<StallViewProps, 'stall' | 'onPick'> & { shelf: MarketShelf }) {
  const [count, setCount] = useState(STEP)
  const end = useRef<HTMLSpanElement>(null)
  const { items, wide } = shelf
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again after each step, because the end may still be visible
  useEffect(() => {
    if (!end.current) return
    const watcher = new IntersectionObserver(([entry]) => entry?.isIntersecting && setCount((before) => before + STEP))
    watcher.observe(end.current)
    return () => watcher.disconnect()
  }, [count])
  return (
    <div role="tabpanel" className={cn('relative grid gap-x-3 gap-y-4', wide ? 'grid-cols-2' : 'grid-cols-3')}>
      {items.slice(0, count).map((item, place) => (
        <Fragment key={item.id}>
          {item.group && item.group !== items[place - 1]?.group && <h3 className="h3 col-span-full px-1 pt-1">{item.group}</h3>}
          <ItemTile stall={stall} shelf={shelf.id} item={item} wide={wide} onPick={() => onPick(shelf.id, item)} />
        </Fragment>
      ))}
      {/* Extends upwards, so that it becomes visible before the last row does. */}
      {count < items.length && <span ref={end} aria-hidden="true" className="pointer-events-none absolute bottom-0 h-60 w-px" />}
    </div>
  )
}

function WornCard({ stall: { Loadout, shelves } }: { stall: MarketStall }) {
  const t = useT()
  return (
    <Card className="mb-2 flex items-center gap-3 p-3">
      <span className="stall-plate w-32 shrink-0 overflow-hidden bg-fill">
        <Loadout />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="h3">{t('market.loadout')}</h2>
        <dl className="small">
          {shelves.map(({ id, label, items }) => (
            <div key={id} className="flex gap-2">
              <dt className="shrink-0 text-ink-muted">{label}</dt>
              <dd className="min-w-0 flex-1 truncate text-end font-medium">{items.find(({ equipped }) => equipped)?.name ?? '—'}</dd>
            </div>
          ))}
        </dl>
      </div>
    </Card>
  )
}

interface ShelfTabsProps {
  stall: MarketStall
  current: string
  onShelf: (shelf: string) => void
}

function ShelfTabs({ stall, current, onShelf }: ShelfTabsProps) {
  const t = useT()
  const num = useNum()
  const open = useRef<HTMLButtonElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls when another tab is selected
  useEffect(() => {
    open.current?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: scrollBehavior() })
  }, [current])
  return (
    // Covers the content that scrolls below it, out to the edges of a page or sheet.
    <div className="-mx-5 -top-1 sticky z-2 bg-ground pt-2 pb-1">
      <Scroller role="tablist" aria-label={stall.name} className="flex gap-2 px-5">
        {stall.shelves.map(({ id, label, items }) => {
          const { owned, all } = ownedCount(items)
          const isOpen = id === current
          return (
            <Chip
              key={id}
              ref={isOpen ? open : undefined}
              role="tab"
              active={isOpen}
              className="min-h-12! scroll-mx-5 flex-col justify-center gap-0 rounded-field px-4"
              onClick={() => onShelf(id)}
            >
              <b className="small leading-5">{label}</b>
              <span className="tiny leading-4 opacity-70">{t('market.count', { n: num(owned), m: num(all) })}</span>
            </Chip>
          )
        })}
      </Scroller>
    </div>
  )
}
