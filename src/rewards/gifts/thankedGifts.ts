import { readJson, writeJson } from '#/core/storage/storedText'
import { optionalList } from '#/lib/readFields'

const KEY = 'kv.gift.thanked'
const MAX_IDS = 300

const readThanked = (): string[] => optionalList(readJson(KEY), 'string')

/** The keys of gifts for which the user has thanked the sender. */
export const readThankedGifts = (): Set<string> => new Set(readThanked())

export function markGiftThanked(key: string, isThanked = true): void {
  const otherKeys = readThanked().filter((thanked) => thanked !== key)
  writeJson(KEY, (isThanked ? [...otherKeys, key] : otherKeys).slice(-MAX_IDS))
}
