import { create } from 'zustand'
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

export const useDiceSkin = (): DiceSkin => diceSkinOf(useWornDice((worn) => worn.id))
