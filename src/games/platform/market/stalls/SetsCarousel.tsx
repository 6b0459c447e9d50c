/*
 * Offers the sets worth buying as a row of cards that snap into place, with dots for the position.
 * Sets are loaded into a shared store, then filtered and matched with the stalls' items on each
 * render. A tap passes only the set's id to the parent, which decides what to open.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { type GameSet, loadGameSets, resolveSetItems, type SetLine, separatePrice, useGameSetsStore } from '../gameSets'
import { PriceApart } from './PriceApart'
import { SetLineArt } from './SetLineArt'
import type { MarketStall } from './stall'

/** The gap between two cards, in px. */
const GAP = 10

/** The available sets, one card each. Renders nothing if there are none. */
export function SetsCarousel({ stalls, onOpen }: { stalls: readonly MarketStall[]; onOpen: (set: string) => void }) {
  const t = useT()
  const sets = useGameSetsStore((state) => state.sets)
  // The index of the card at the start of the row, used only to highlight its dot.
  const [at, setAt] = useState(0)
  // While this is false, only the first two cards are rendered, which keeps the first paint light.
  // The dots already count all offers.
  const hasOpened = usePaintedValue(true, false)
  useLoad(loadGameSets, [], { refreshes: true })

  // Filters and pairs in one pass, as an empty array adds nothing to the result. A set for 400 is
  // offered if its items cost 500 separately, but not if they cost 400 or less. Sets with nothing
  // left, without a price, or whose items can't be resolved are skipped too.
  const offers = sets.flatMap((set) => {
    const lines = set.left > 0 && set.price > 0 && resolveSetItems(set, stalls)
    // If the user owns some of the items, buying the rest separately may be cheaper.
    return lines && set.price < separatePrice(set, lines) ? { set, lines } : []
  })
  // Comes after the hooks, and also ensures that the scroll handler finds a first card to measure.
  if (!offers.length) return null
  return (
    <section>
      <SectionHeader title={t('market.sets.title')} hint={t('market.sets.sub')} />
      <Scroller
        className="-mx-4 flex snap-x snap-mandatory scroll-px-4 px-4"
        style={{ gap: GAP }}
        onScroll={({ currentTarget }) => {
          const { width } = currentTarget.firstElementChild!.getBoundingClientRect()
          // In right-to-left layouts `scrollLeft` is negative, hence the absolute value. One step
          // is a card plus its gap: with cards of 300 px, a step is 310 px, so 140 px still counts
          // as the first card and 160 px as the second.
          setAt(Math.round(Math.abs(currentTarget.scrollLeft) / (width + GAP)))
        }}
      >
        {(hasOpened ? offers : offers.slice(0, 2)).map(({ set, lines }) => (
          <SetCard
            key={set.id}
            set={set}
            lines={lines}
            onOpen={() => {
              haptic('select')
              // Sends the id instead of the set, so the receiver can look up the current data.
              onOpen(set.id)
            }}
          />
        ))}
      </Scroller>
      {offers.length > 1 && (
        <div aria-hidden="true" className="mt-3 flex justify-center gap-1">
          {offers.map(({ set }, place) => (
            <span
              key={set.id}
              className={cn('h-1.5 rounded-full transition-[width] duration-200', place === at ? 'w-4 bg-brand' : 'w-1.5 bg-line-strong')}
            />
          ))}
        </div>
      )}
    </section>
  )
}

/**
 * One card with overlapping pictures of the items, their names and both prices. The crossed-out
 * price is higher than the set's price, because the carousel drops the other sets.
 */
function SetCard({ set, lines, onOpen }: { set: GameSet; lines: SetLine[]; onOpen: () => void }) {
  const t = useT()
  // Gets the text to display from `set.name`, which then goes into the translated title.
  const pick = usePick()
  return (
    <PlainButton
      className="w-[84%] shrink-0 snap-start overflow-hidden rounded-card bg-cosmic p-4 text-start text-white shadow-elev-1 transition-transform duration-150 ease-kv active:scale-[0.98]"
      onClick={onOpen}
    >
      <span className="flex ps-3">
        {lines.map((line) => (
          <SetLineArt
            key={`${line.shelf} ${line.item.id}`}
            line={line}
            className="-ms-3 w-24 text-ink shadow-elev-2 ring-2 ring-white/40"
          />
        ))}
      </span>
      <b className="h2 mt-3 block truncate">{t('market.set.name', { name: pick(set.name) })}</b>
      <span className="small block truncate opacity-85">{lines.map(({ item }) => item.name).join(' + ')}</span>
      <span className="h3 mt-2 flex items-center gap-1.5">
        <PriceApart price={separatePrice(set, lines)} />
        <CurrencySum currency={set.currency} value={set.price} size={18} />
        <ChevronRight aria-hidden="true" size={20} className="mirror ms-auto" />
      </span>
    </PlainButton>
  )
}
