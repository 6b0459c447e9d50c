import { serverIsoDay } from '#/core/net/serverDay'
import { readText, writeText } from '#/lib/storedText'

const KEY = 'kv.ads.freecoins'

/** Videos watched for coins on this day of the server's, which pays for them. */
export function freeCoinsToday(): number {
  const [day, count] = readText(KEY)?.split('|') ?? []
  const watched = Number(count)
  return day === serverIsoDay() && Number.isInteger(watched) && watched > 0 ? watched : 0
}

export const setFreeCoinsToday = (count: number): void => writeText(KEY, `${serverIsoDay()}|${count}`)
