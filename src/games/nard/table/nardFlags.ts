import { playSfx, type SfxName } from '#/core/sound/sfx'
import { readText, writeText } from '#/core/storage/storedText'

/** The user's settings: hit risks of single checkers, and sounds. Both are on by default. */
type NardFlag = 'risk' | 'sound'

export const readNardFlag = (flag: NardFlag): boolean => readText(`kv.nard.${flag}`) !== '0'
export const writeNardFlag = (flag: NardFlag, on: boolean): void => writeText(`kv.nard.${flag}`, on ? '1' : '0')

export function playNardSound(name: SfxName): void {
  if (readNardFlag('sound')) playSfx(name)
}
