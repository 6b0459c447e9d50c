import { create } from 'zustand'
import type { SettingRows } from '#/account/settingRow'
import { syncRows } from '#/account/settingsSync'
import { resetPerUser } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { DICE_SKINS, type DiceSkin, diceSkinOf } from './diceSkins'

const KEY = 'kv.ludo.dice'

/** The id of the user's dice skin, which all games with dice use. */
export const useWornDice = create<{ id: string }>()(() => ({ id: DICE_SKINS[0]!.id }))
// Another user starts with the default dice, not with those that were stored when this module loaded.
resetPerUser(useWornDice)
useWornDice.setState({ id: diceSkinOf(readText(KEY) ?? '').id })

/** The caller checks whether the user owns them. */
export function wearDice(id: string): void {
  writeText(KEY, id)
  useWornDice.setState({ id })
}

/** Returns null for the default, which isn't sent to the server. Otherwise a new phone would overwrite the choice made on another one. */
export const nullIfDefault = (plain: string) => (worn: string) => (worn === plain ? null : worn)

const SYNCED: SettingRows<{ id: string }> = {
  id: { server: 'games.dice', toServer: nullIfDefault(DICE_SKINS[0]!.id), choices: DICE_SKINS.map(({ id }) => id), search: [] },
}
syncRows({ games: 'settings/games/dice' }, SYNCED, useWornDice, ({ id }) => id && wearDice(id))

export const useDiceSkin = (): DiceSkin => diceSkinOf(useWornDice((worn) => worn.id))
