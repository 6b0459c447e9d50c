import { readText, writeText } from '#/core/storage/storedText'

/** The possible lengths of a match, in points. */
export const NARD_LENGTHS = ['1', '3', '5'] as const
export type NardLength = (typeof NARD_LENGTHS)[number]

const KEY = 'kv.nard.to'

/** Without `to`, returns the length chosen last. */
export const readNardLength = (to = readText(KEY)): NardLength => NARD_LENGTHS.find((length) => length === to) ?? '3'
export const writeNardLength = (length: NardLength): void => writeText(KEY, length)
