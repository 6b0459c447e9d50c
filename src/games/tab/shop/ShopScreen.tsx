/*
 * Shows the market either as a front page of stall cards or as one stall, chosen by the `g`
 * parameter of the address. The shelf of each stall and the front's scroll position are held here,
 * outside the keyed `Screen`, so they outlast its replacement when the view changes. Picking an
 * item in either view calls `openItem` with the stall's id, and the sheets are rendered beside the
 * screen instead of inside it.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useT } from '#/core/i18n/hooks'
import { useFootballStall } from '#/games/football/stall/useFootballStall'
import { useLudoStall } from '#/games/ludo/stall/useLudoStall'
import type { GameDescription } from '#/games/platform/game'
import { SetsCarousel } from '#/games/platform/market/stalls/SetsCarousel'
import { StallCard } from '#/games/platform/market/stalls/StallCard'
import { StallView } from '#/games/platform/market/stalls/StallView'
import type { MarketStall } from '#/games/platform/market/stalls/stall'
import { useMarketSheets } from '#/games/platform/market/stalls/useMarketSheets'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { WalletBalances } from '#/rewards/WalletBalances'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Screen } from '#/ui/kit/screens/Screen'
import { leaveTo, useBackFallback } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { FreeCoinsRow } from './FreeCoinsRow'

/** The market with every game's stall, or a single stall if the address names one. */
export function ShopScreen() {
  const t = useT()
  const navigate = useNavigate()
  const [query] = useSearchParams()
  // The record type demands an entry for each kind of stall a game can declare, so a new kind
  // doesn't compile until its hook is called here. The hooks run on every render, whichever stall
  // is shown.
  const ofGames: Record<NonNullable<GameDescription['stall']>, MarketStall> = { ludo: useLudoStall(), football: useFootballStall() }
  const stalls = Object.values(ofGames)
  // Without `g`, or with an id that no stall has, this is undefined and the front is shown.
  const stall = stalls.find(({ id }) => id === query.get('g'))
  // The selected shelf by stall id. A stall has no entry until the user selects a shelf there.
  const [shelves, setShelves] = useState<Record<string, string>>({})
  const { openItem, openSet, sheets } = useMarketSheets(stalls)
  // While this is false, the front renders one stall card and leaves out the rows below the cards.
  const hasOpened = usePaintedValue(true, false)

  // A user who came to a stall by a link can go back to the whole market.
  const parent = stall ? '/shop' : '/game'
  useBackFallback(parent)

  const scroller = useRef<HTMLDivElement>(null)
  /** The market's scroll position when the user opened a stall. */
  const walked = useRef(0)
  const isFront = !stall
  // A change of view changes the key of `Screen`, so the front returns as a new element at the
  // top. Its position is restored in a layout effect, before the browser paints, so the user
  // doesn't see a jump.
  useLayoutEffect(() => {
    if (isFront) scroller.current!.scrollTop = walked.current
  }, [isFront])

  return (
    <>
      <Screen
        key={stall?.id ?? 'front'}
        ref={scroller}
        title={stall?.name ?? t('shop.title')}
        close={isFront}
        onBack={() => leaveTo(navigate, parent)}
        action={<WalletBalances />}
        onScroll={({ currentTarget }) => {
          // Scrolling inside a stall must not replace the position remembered for the front.
          if (isFront) walked.current = currentTarget.scrollTop
        }}
      >
        {stall ? (
          <StallView
            stall={stall}
            shelfId={shelves[stall.id]}
            onShelf={(shelf) => setShelves({ ...shelves, [stall.id]: shelf })}
            onPick={(shelf, item) => openItem(stall.id, shelf, item)}
          />
        ) : (
          <>
            <SetsCarousel stalls={stalls} onOpen={openSet} />
            <section>
              <SectionHeader title={t('market.games')} />
              <div className="grid gap-4">
                {(hasOpened ? stalls : stalls.slice(0, 1)).map((offered) => (
                  <StallCard
                    key={offered.id}
                    stall={offered}
                    onOpen={() => navigate(`/shop?g=${offered.id}`)}
                    onPick={(shelf, item) => openItem(offered.id, shelf, item)}
                  />
                ))}
              </div>
            </section>
            {hasOpened && (
              <>
                <FreeCoinsRow />
                <p className="tiny text-center text-ink-muted">{t('football.shop.fair')}</p>
              </>
            )}
          </>
        )}
      </Screen>
      {sheets}
    </>
  )
}
