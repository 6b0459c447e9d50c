import { useWalletStore } from '#/rewards/walletStore'
import type { TextKey } from '#/ui/i18n/translate'
import { DICE_SKINS } from './diceSkins'
import { type LudoKind, type LudoLoadout, useLudoLoadout, wearLudoItem } from './ludoLoadout'
import { LUDO_PAWN_LIST } from './ludoPawnSets'
import { LUDO_BOARD_LIST } from './ludoThemes'

export interface StallItem {
  id: string
  name: TextKey
  /** In coins. */
  price: number
  owned: boolean
  worn: boolean
}

export interface StallShelf {
  kind: LudoKind
  label: TextKey
  hint: TextKey
  items: StallItem[]
}

type Owned = Record<LudoKind, readonly string[]>

/** What ludo has on offer. What one wears is one's own, also where the account doesn't say so yet. */
export function ludoShelves(owned: Owned, worn: LudoLoadout): StallShelf[] {
  const items = <Id extends string>(
    kind: LudoKind,
    list: readonly { id: string; price: number }[],
    name: (id: Id) => TextKey,
  ): StallItem[] =>
    list.map(({ id, price }) => ({
      ...{ id, price, name: name(id as Id), worn: worn[kind] === id },
      owned: price === 0 || worn[kind] === id || owned[kind].includes(id),
    }))
  return [
    {
      ...{ kind: 'dice', label: 'ludo.tab.dice', hint: 'market.hint.ludo.dice' },
      items: items<'ivory'>('dice', DICE_SKINS, (id) => `ludo.dice.${id}`),
    },
    {
      ...{ kind: 'pawns', label: 'ludo.tab.pawns', hint: 'market.hint.ludo.pawns' },
      items: items<'classic'>('pawns', LUDO_PAWN_LIST, (id) => `ludo.pawns.${id}`),
    },
    {
      ...{ kind: 'boards', label: 'ludo.tab.board', hint: 'market.hint.ludo.boards' },
      items: items<'courtyard'>('boards', LUDO_BOARD_LIST, (id) => `ludo.board.${id}`),
    },
  ]
}

/** Takes an item into use, and buys it first if it has to be. False: there aren't enough coins. */
export function takeLudoItem(kind: LudoKind, { id, price, owned }: StallItem): boolean {
  const { buyDice, buyPawns, buyBoard } = useWalletStore.getState()
  const buy = { dice: buyDice, pawns: buyPawns, boards: buyBoard }[kind]
  const { [kind]: before } = useLudoLoadout.getState()
  // What is worn counts as owned, so what was refused must not stay on.
  const takeOff = () => useLudoLoadout.getState()[kind] === id && wearLudoItem(kind, before)
  if (!owned && !buy(id, price, takeOff)) return false
  wearLudoItem(kind, id)
  return true
}
