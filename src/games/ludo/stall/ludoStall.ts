import type { Translate } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { hasSession } from '#/core/session/tokens'
import { DICE_SKINS } from '#/games/dice/diceSkins'
import { buyStallItem } from '#/games/platform/market/cosmetics'
import type { BuyOutcome, MarketItem, MarketShelf, MarketStall } from '#/games/platform/market/stalls/stall'
import { getMissingAmount, showShortage } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { type LudoKind, type LudoLoadout, wearLudoItem, wornLudoItem } from './ludoLoadout'
import { LUDO_PAWN_LIST } from './ludoPawnSets'
import { LUDO_BOARD_LIST } from './ludoThemes'

/** The server's names for the shop's sections. */
const SERVER_KINDS = { dice: 'dice', pawns: 'pawn', boards: 'board' } as const satisfies Record<LudoKind, string>
export const LUDO_SHELVES: MarketStall['kinds'] = Object.fromEntries(Object.entries(SERVER_KINDS).map(([shelf, kind]) => [kind, shelf]))

type Owned = Record<LudoKind, readonly string[]>

/** The items of the ludo shop. Equipped items count as owned, even if the account's lists don't contain them yet. */
export function ludoShelves(t: Translate, owned: Owned, worn: LudoLoadout): MarketShelf[] {
  const toMarketItems = <Id extends string>(
    shelf: LudoKind,
    list: readonly { id: string; price: number }[],
    name: (id: Id) => TextKey,
  ): MarketItem[] =>
    list.map(({ id, price }) => ({
      id,
      price,
      currency: 'coin',
      name: t(name(id as Id)),
      equipped: worn[shelf] === id,
      owned: price === 0 || worn[shelf] === id || owned[shelf].includes(id),
    }))
  return [
    {
      id: 'dice',
      label: t('ludo.tab.dice'),
      hint: t('market.hint.ludo.dice'),
      items: toMarketItems<'ivory'>('dice', DICE_SKINS, (id) => `ludo.dice.${id}`),
    },
    {
      id: 'pawns',
      label: t('ludo.tab.pawns'),
      hint: t('market.hint.ludo.pawns'),
      items: toMarketItems<'classic'>('pawns', LUDO_PAWN_LIST, (id) => `ludo.pawns.${id}`),
    },
    {
      id: 'boards',
      label: t('ludo.tab.board'),
      hint: t('market.hint.ludo.boards'),
      items: toMarketItems<'courtyard'>('boards', LUDO_BOARD_LIST, (id) => `ludo.board.${id}`),
    },
  ]
}

export const absorbLudoOwned: MarketStall['absorb'] = ({ dice, pawn, board }) =>
  useWalletStore
    .getState()
    .hydrateLudo({ ...(dice && { dice: [...dice] }), ...(pawn && { pawn: [...pawn] }), ...(board && { board: [...board] }) })

/** What the user wants to buy. */
type Wanted = Pick<MarketItem, 'id' | 'price' | 'currency'>

async function buyOnServer(shelf: LudoKind, item: Wanted): Promise<BuyOutcome> {
  const kind = SERVER_KINDS[shelf]
  const bought = await buyStallItem(kind, item, () => useWalletStore.getState()[shelf])
  if (!bought.ok) return bought
  absorbLudoOwned({ [kind]: bought.owned })
  return { ok: true }
}

async function buyOnPhone(shelf: LudoKind, item: Wanted): Promise<BuyOutcome> {
  if (getMissingAmount(item) > 0) {
    showShortage(item)
    return { ok: false, why: 'short' }
  }
  const { buyDice, buyPawns, buyBoard } = useWalletStore.getState()
  return { dice: buyDice, pawns: buyPawns, boards: buyBoard }[shelf](item.id, item.price) ? { ok: true } : { ok: false, why: 'failed' }
}

/** Buys an item, and equips it unless the user has chosen another one meanwhile. */
export async function buyLudoItem(shelf: LudoKind, item: Wanted): Promise<BuyOutcome> {
  const before = wornLudoItem(shelf)
  const outcome = await (hasSession() ? buyOnServer : buyOnPhone)(shelf, item)
  if (outcome.ok && wornLudoItem(shelf) === before) wearLudoItem(shelf, item.id)
  return outcome
}
