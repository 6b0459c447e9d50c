import { readText, writeText } from '#/lib/storedText'

/** How many points a match goes to. */
export const NARD_LENGTHS = ['1', '3', '5'] as const
export type NardLength = (typeof NARD_LENGTHS)[number]

const KEY = 'kv.nard.to'

export const readNardLength = (): NardLength => NARD_LENGTHS.find((length) => length === readText(KEY)) ?? '3'
export const writeNardLength = (length: NardLength): void => writeText(KEY, length)
