import { readText, writeText } from '#/lib/storedText'
import { adDayKey } from '#/rewards/ads/adDismissal'

const KEY = 'kv.ads.freecoins'

/** Videos watched for coins since midnight. */
export function freeCoinsToday(): number {
  const [day, count] = readText(KEY)?.split('|') ?? []
  const watched = Number(count)
  return day === adDayKey() && Number.isInteger(watched) && watched > 0 ? watched : 0
}

export const setFreeCoinsToday = (count: number): void => writeText(KEY, `${adDayKey()}|${count}`)
