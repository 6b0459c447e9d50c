import { create } from 'zustand'
import type { SettingRows } from '#/account/settingRow'
import { syncRows } from '#/account/settingsSync'
import { resetPerUser } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { DICE_SKINS } from '#/games/dice/diceSkins'
import { nullIfDefault, useWornDice, wearDice } from '#/games/dice/wornDice'
import { useWalletStore } from '#/rewards/walletStore'
import { LUDO_PAWN_LIST } from './ludoPawnSets'
import { LUDO_BOARD_LIST, LUDO_THEMES } from './ludoThemes'

/** Ids of the equipped items that only ludo uses. */
interface LudoSet {
  pawns: string
  boards: string
}
export interface LudoLoadout extends LudoSet {
  dice: string
}
export type LudoKind = keyof LudoLoadout

const PLAIN: LudoSet = { pawns: 'classic', boards: 'courtyard' }

const KINDS: Record<keyof LudoSet, { key: string; exists: (id: string) => boolean }> = {
  pawns: { key: 'kv.ludo.pawns', exists: (id) => LUDO_PAWN_LIST.some((pawns) => pawns.id === id) },
  boards: { key: 'kv.ludo.theme', exists: (id) => Object.hasOwn(LUDO_THEMES, id) },
}

function readWorn(kind: keyof LudoSet): string {
  const { key, exists } = KINDS[kind]
  const id = readText(key)
  return id && exists(id) ? id : PLAIN[kind]
}

export const useLudoSet = create<LudoSet>()(() => PLAIN)
// Another user starts with the default items, not with those that were stored when this module loaded.
resetPerUser(useLudoSet)
useLudoSet.setState({ pawns: readWorn('pawns'), boards: readWorn('boards') })

/** All items that the user has equipped for ludo. */
export const useLudoLoadout = (): LudoLoadout => ({ ...useLudoSet(), dice: useWornDice(({ id }) => id) })

export const wornLudoItem = (kind: LudoKind): string => (kind === 'dice' ? useWornDice.getState().id : useLudoSet.getState()[kind])

const SYNCED: SettingRows<LudoSet> = {
  pawns: { server: 'games.ludoPawns', toServer: nullIfDefault(PLAIN.pawns), choices: LUDO_PAWN_LIST.map(({ id }) => id), search: [] },
  boards: { server: 'games.ludoBoard', toServer: nullIfDefault(PLAIN.boards), choices: Object.keys(LUDO_THEMES), search: [] },
}

/** The caller checks whether the user owns it. */
export function wearLudoItem(kind: LudoKind, id: string): void {
  if (kind === 'dice') wearDice(id)
  else {
    useLudoSet.setState({ [kind]: id })
    writeText(KINDS[kind].key, id)
  }
}

syncRows({ games: 'settings/games/ludoPawns' }, SYNCED, useLudoSet, ({ pawns, boards }) => {
  if (pawns) wearLudoItem('pawns', pawns)
  if (boards) wearLudoItem('boards', boards)
})

/** Number of shop items that the user doesn't own yet. */
export function useUnownedLudoCount(): number {
  const { dice, pawns, boards } = useWalletStore()
  const worn = useLudoSet(({ boards: board }) => board)
  return (
    DICE_SKINS.filter(({ id }) => !dice.includes(id)).length +
    LUDO_PAWN_LIST.filter(({ id }) => !pawns.includes(id)).length +
    LUDO_BOARD_LIST.filter(({ id, price }) => price > 0 && id !== worn && !boards.includes(id)).length
  )
}
