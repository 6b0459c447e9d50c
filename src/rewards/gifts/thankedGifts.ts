import { optionalList } from '#/lib/readFields'
import { readText, writeText } from '#/lib/storedText'

const KEY = 'kv.gift.thanked'
const MOST = 300

function read(): string[] {
  try {
    return optionalList(JSON.parse(readText(KEY) ?? '[]'), 'string')
  } catch {
    return []
  }
}

/** The keys of gifts for which the user has thanked the sender. */
export const readThankedGifts = (): Set<string> => new Set(read())

export function markGiftThanked(key: string, isThanked = true): void {
  const others = read().filter((one) => one !== key)
  writeText(KEY, JSON.stringify((isThanked ? [...others, key] : others).slice(-MOST)))
}
