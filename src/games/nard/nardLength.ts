import { readText, writeText } from '#/lib/storedText'

/** How many points a match goes to. */
export const NARD_LENGTHS = ['1', '3', '5'] as const
export type NardLength = (typeof NARD_LENGTHS)[number]

const KEY = 'kv.nard.to'

/** The one that was chosen last, if no other is given. */
export const readNardLength = (to = readText(KEY)): NardLength => NARD_LENGTHS.find((length) => length === to) ?? '3'
export const writeNardLength = (length: NardLength): void => writeText(KEY, length)
