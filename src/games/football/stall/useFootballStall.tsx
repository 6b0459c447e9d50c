import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { gameArtUrl } from '#/games/platform/gameCatalogue'
import type { BuyOutcome, MarketItem, MarketStall } from '#/games/platform/market/stalls/stall'
import { useFootballStore } from '../footballStore'
import { FOOTBALL_KINDS, type FootballKind } from '../kitCatalogue'
import { useServerSettings } from '../lobby/settings'
import { KitArt } from '../stage/KitArt'
import { KitPreview } from '../stage/KitPreview'
import { absorbFootballOwned, buyFootballItem, footballShelves, wearFootballItem } from './footballGoods'
import { footballPrices, loadFootballPrices } from './footballPrices'
import { StallItemArt } from './StallItemArt'

function ItemPreview({ shelf, item }: { shelf: string; item: MarketItem }) {
  const kit = useFootballStore((worn) => worn.kit)
  return <KitPreview kind={shelf as FootballKind} id={item.id} kit={kit} />
}

function WornDisc() {
  const { disc, club } = useFootballStore(({ kit }) => kit)
  return <KitArt kind="disc" id={disc} size={120} stage club={club} />
}

/** The football shop: crests, stadiums, balls, discs and crowds. */
export function useFootballStall(): MarketStall {
  const t = useT()
  const kit = useFootballStore((state) => state.kit)
  const owned = useFootballStore((state) => state.owned)
  const [known] = useState(footballPrices)
  const hasAccount = useHasSession()
  const { data: prices, isLoading, reload } = useLoad(hasAccount && loadFootballPrices, [])
  useServerSettings()
  async function buy(shelf: string, item: MarketItem): Promise<BuyOutcome> {
    if (prices || !hasAccount) return buyFootballItem(shelf, item)
    // The price on the screen may be outdated, so it is loaded before the user can buy.
    await reload()
    return { ok: false, why: 'failed' }
  }
  return {
    id: 'football',
    name: t('game.football'),
    icon: gameArtUrl('football', 'sm')!,
    shelves: footballShelves({ kit, owned }, prices ?? known, t),
    Art: StallItemArt,
    Preview: ItemPreview,
    Loadout: WornDisc,
    isPricing: isLoading,
    buy,
    wear: wearFootballItem,
    kinds: Object.fromEntries(FOOTBALL_KINDS.map((kind) => [kind, kind])),
    absorb: absorbFootballOwned,
  }
}
