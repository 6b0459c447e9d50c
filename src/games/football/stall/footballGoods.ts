import type { Translate } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { hasSession } from '#/core/session/tokens'
import { buyStallItem } from '#/games/platform/market/cosmetics'
import type { BuyOutcome, MarketItem, MarketShelf, OwnedLists, WearOutcome } from '#/games/platform/market/stalls/stall'
import { useFootballStore } from '../footballStore'
import { kitLabelKey, ownsKitItem } from '../kit'
import { BALL_SHEET_KEYS, BALL_SHEETS, FOOTBALL_CATALOGUE, FOOTBALL_KINDS, type FootballKind, type FootballKit } from '../kitCatalogue'
import { type FootballPrices, footballPriceOf } from './footballPrices'
import { saveLoadout } from './loadoutCalls'

interface Wardrobe {
  kit: FootballKit
  owned: Record<FootballKind, string[]>
}

/** The items of the football shop by kind, in the catalogue's order. */
export function footballShelves({ kit, owned }: Wardrobe, prices: FootballPrices, t: Translate): MarketShelf[] {
  const translateName = (key: string) => t(builtKey(key)) ?? ''
  return FOOTBALL_KINDS.map((kind) => ({
    id: kind,
    label: t(`football.kit.${kind}`),
    hint: t(`football.shop.on.${kind}`),
    ...(kind === 'stadium' && { wide: true }),
    items: FOOTBALL_CATALOGUE[kind].flatMap((id): MarketItem[] => {
      const price = footballPriceOf(prices, kind, id)
      if (!price) return []
      const { free, gems, coins } = price
      return [
        {
          id,
          name: translateName(kitLabelKey(kind, id)),
          price: free ? 0 : gems || coins,
          currency: gems > 0 ? 'gem' : 'coin',
          owned: ownsKitItem(owned, kind, id, free),
          equipped: kit[kind] === id,
          ...(kind === 'ball' && { group: translateName(BALL_SHEET_KEYS[BALL_SHEETS.findIndex((sheet) => sheet.includes(id))]!) }),
        },
      ]
    }),
  }))
}

/** Equips an item at once. An account that is offline, or doesn't exist yet, gets it later. */
export async function wearFootballItem(shelf: string, { id }: Pick<MarketItem, 'id'>): Promise<WearOutcome> {
  const saved = await saveLoadout(shelf as FootballKind, id)
  return saved.ok ? saved : { ok: false, why: saved.why === 'not_owned' ? 'failed' : saved.why }
}

/** Buys an item, and equips it unless the user has chosen another one meanwhile. */
export async function buyFootballItem(shelf: string, item: MarketItem): Promise<BuyOutcome> {
  if (!hasSession()) return { ok: false, why: 'account' }
  const kind = shelf as FootballKind
  const before = useFootballStore.getState().kit[kind]
  const bought = await buyStallItem(shelf, item, () => useFootballStore.getState().owned[kind])
  if (!bought.ok) return bought
  absorbFootballOwned({ [shelf]: bought.owned })
  if (useFootballStore.getState().kit[kind] === before) await wearFootballItem(shelf, item)
  return { ok: true }
}

export function absorbFootballOwned(owned: OwnedLists): void {
  const entries = FOOTBALL_KINDS.flatMap((kind) => (owned[kind] ? [[kind, [...owned[kind]]] as const] : []))
  useFootballStore.getState().setOwned(Object.fromEntries(entries))
}
