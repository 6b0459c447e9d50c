import { readText, writeText } from '#/lib/storedText'

const KEY = 'kv.gift.thanked'
const MOST = 300

function read(): string[] {
  try {
    const keys: unknown = JSON.parse(readText(KEY) ?? '[]')
    return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : []
  } catch {
    return []
  }
}

/** The keys of gifts for which the user has thanked the sender. */
export const readThankedGifts = (): Set<string> => new Set(read())

export const markGiftThanked = (key: string): void => writeText(KEY, JSON.stringify([...new Set([...read(), key])].slice(-MOST)))
