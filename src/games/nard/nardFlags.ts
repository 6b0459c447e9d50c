import { readText, writeText } from '#/lib/storedText'
import { playSfx, type SfxName } from '#/ui/sound/sfx'

/** What the player has set on the board: the hit risk of single checkers, and its sounds. Both are on at first. */
type NardFlag = 'risk' | 'sound'

export const readNardFlag = (flag: NardFlag): boolean => readText(`kv.nard.${flag}`) !== '0'
export const writeNardFlag = (flag: NardFlag, on: boolean): void => writeText(`kv.nard.${flag}`, on ? '1' : '0')

export function playNardSound(name: SfxName): void {
  if (readNardFlag('sound')) playSfx(name)
}
