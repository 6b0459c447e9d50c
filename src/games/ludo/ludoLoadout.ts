import { create } from 'zustand'
import { DICE_SKINS } from '#/games/dice/diceSkins'
import { forgetWithOwner } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'
import { useWalletStore } from '#/rewards/walletStore'
import { LUDO_PAWN_LIST } from './ludoPawnSets'
import { LUDO_BOARD_LIST, LUDO_THEMES } from './ludoThemes'

/** What is worn, by its id. */
export interface LudoLoadout {
  dice: string
  pawns: string
  boards: string
}
export type LudoKind = keyof LudoLoadout

const PLAIN: LudoLoadout = { dice: 'ivory', pawns: 'classic', boards: 'courtyard' }

const KINDS: Record<LudoKind, { key: string; exists: (id: string) => boolean }> = {
  dice: { key: 'kv.ludo.dice', exists: (id) => DICE_SKINS.some((skin) => skin.id === id) },
  pawns: { key: 'kv.ludo.pawns', exists: (id) => LUDO_PAWN_LIST.some((pawns) => pawns.id === id) },
  boards: { key: 'kv.ludo.theme', exists: (id) => Object.hasOwn(LUDO_THEMES, id) },
}

function readWorn(kind: LudoKind): string {
  const { key, exists } = KINDS[kind]
  const id = readText(key)
  return id && exists(id) ? id : PLAIN[kind]
}

/** What the person wears at every table where dice are thrown. */
export const useLudoLoadout = create<LudoLoadout>()(() => PLAIN)
// Whoever enters another account begins with the plain things, not with what was worn when this was loaded.
forgetWithOwner(useLudoLoadout)
useLudoLoadout.setState({ dice: readWorn('dice'), pawns: readWorn('pawns'), boards: readWorn('boards') })

/** Whether it is theirs, the shop has asked. */
export function wearLudoItem(kind: LudoKind, id: string): void {
  writeText(KINDS[kind].key, id)
  useLudoLoadout.setState({ [kind]: id })
}

/** How much of what the shop offers isn't the person's yet. */
export function useUnownedLudoCount(): number {
  const { dice, pawns, boards } = useWalletStore()
  const worn = useLudoLoadout((loadout) => loadout.boards)
  return (
    DICE_SKINS.filter(({ id }) => !dice.includes(id)).length +
    LUDO_PAWN_LIST.filter(({ id }) => !pawns.includes(id)).length +
    LUDO_BOARD_LIST.filter(({ id, price }) => price > 0 && id !== worn && !boards.includes(id)).length
  )
}
