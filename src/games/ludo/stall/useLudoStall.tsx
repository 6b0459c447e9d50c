import { useT } from '#/core/i18n/hooks'
import { gameArtUrl } from '#/games/platform/gameCatalogue'
import type { MarketItem, MarketStall } from '#/games/platform/market/stalls/stall'
import { useWalletStore } from '#/rewards/walletStore'
import { LudoLoadoutMock, LudoStallArt, LudoStallPreview } from './LudoStallArt'
import { type LudoKind, useLudoLoadout, wearLudoItem } from './ludoLoadout'
import { absorbLudoOwned, buyLudoItem, LUDO_SHELVES, ludoShelves } from './ludoStall'

/** Ludo's stall in the market. Calls `onWear` when the user puts an item on, and after each purchase. */
export function useLudoStall(onWear?: (shelf: LudoKind) => void): MarketStall {
  const t = useT()
  const wallet = useWalletStore()
  const worn = useLudoLoadout()
  return {
    id: 'ludo',
    name: t('game.monch'),
    icon: gameArtUrl('ludo', 'sm')!,
    shelves: ludoShelves(t, wallet, worn),
    Art: LudoStallArt,
    Preview: LudoStallPreview,
    Loadout: LudoLoadoutMock,
    buy: async (shelf, item) => {
      const outcome = await buyLudoItem(shelf as LudoKind, item)
      if (outcome.ok) onWear?.(shelf as LudoKind)
      return outcome
    },
    wear: async (shelf: string, { id }: MarketItem) => {
      wearLudoItem(shelf as LudoKind, id)
      onWear?.(shelf as LudoKind)
      return { ok: true }
    },
    kinds: LUDO_SHELVES,
    absorb: absorbLudoOwned,
  }
}
