import { create } from 'zustand'
import type { SettingRows } from '#/account/settingRow'
import { syncRows } from '#/account/settingsSync'
import { forgetWithOwner } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'
import { DICE_SKINS, type DiceSkin, diceSkinOf } from './diceSkins'

const KEY = 'kv.ludo.dice'

/** The dice that the person throws in every game, by the id of their skin. */
export const useWornDice = create<{ id: string }>()(() => ({ id: DICE_SKINS[0]!.id }))
// Whoever enters another account begins with the plain ones, not with what was worn when this was loaded.
forgetWithOwner(useWornDice)
useWornDice.setState({ id: diceSkinOf(readText(KEY) ?? '').id })

/** Whether they are theirs, the shop has asked. */
export function wearDice(id: string): void {
  writeText(KEY, id)
  useWornDice.setState({ id })
}

/** The server hears nothing of what everybody begins with: a new phone would undo with it what another one has chosen. */
export const unlessPlain = (plain: string) => (worn: string) => (worn === plain ? null : worn)

const SYNCED: SettingRows<{ id: string }> = {
  id: { server: 'games.dice', says: unlessPlain(DICE_SKINS[0]!.id), choices: DICE_SKINS.map(({ id }) => id), search: [] },
}
syncRows(SYNCED, useWornDice, ({ id }) => id && wearDice(id))

export const useDiceSkin = (): DiceSkin => diceSkinOf(useWornDice((worn) => worn.id))
