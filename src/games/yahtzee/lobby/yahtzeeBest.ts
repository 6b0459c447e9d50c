import { readText, writeText } from '#/core/storage/storedText'

const KEY = 'kv.yahtzee.best'

/** The best practice game on this phone. */
export function readYahtzeeBest(): number | null {
  const best = Number(readText(KEY) ?? Number.NaN)
  return Number.isFinite(best) && best > 0 ? best : null
}

export const saveYahtzeeBest = (total: number): void => writeText(KEY, String(total))
