import type { Translate } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { hasSession } from '#/core/session/tokens'
import { DICE_SKINS } from '#/games/dice/diceSkins'
import { buyStallItem } from '#/games/platform/market/cosmetics'
import type { BuyOutcome, MarketItem, MarketShelf, MarketStall } from '#/games/platform/market/stalls/stall'
import { useWalletStore } from '#/rewards/walletStore'
import { type LudoKind, type LudoLoadout, wearLudoItem } from './ludoLoadout'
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

/** Buys and equips an item. */
export async function buyLudoItem(shelf: LudoKind, item: MarketItem): Promise<BuyOutcome> {
  const { coins, [shelf]: known, buyDice, buyPawns, buyBoard } = useWalletStore.getState()
  if (hasSession()) {
    const bought = await buyStallItem(SERVER_KINDS[shelf], item, known)
    if (!bought.ok) return bought
    absorbLudoOwned({ [SERVER_KINDS[shelf]]: bought.owned })
  } else {
    if (coins < item.price) return { ok: false, why: 'short', need: item.price - coins, currency: 'coin' }
    if (!{ dice: buyDice, pawns: buyPawns, boards: buyBoard }[shelf](item.id, item.price)) return { ok: false, why: 'failed' }
  }
  wearLudoItem(shelf, item.id)
  return { ok: true }
}
