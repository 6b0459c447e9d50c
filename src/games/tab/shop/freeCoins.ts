import { apiRequest } from '#/core/net/apiClient'
import { serverIsoDay } from '#/core/net/serverDay'
import { signedInAs } from '#/core/net/sessionStore'
import { countsLocally, fromServer } from '#/core/net/withoutAccount'
import { phoneText } from '#/lib/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { readText, writeText } from '#/lib/storedText'
import { pause, SECOND } from '#/lib/time'
import { flushAdEvents } from '#/rewards/ads/adEvents'
import { isSettling } from '#/rewards/purchases'

const KEY = 'kv.ads.freecoins'
/** The server goes on counting for an account, so its entry stays when the user signs out. */
function entryNow(): string {
  const user = countsLocally() ? null : signedInAs()
  return user ? phoneText(`${KEY}.${user}`) : KEY
}

/** Videos watched for coins on this day of the server's, which pays for them. */
export function freeCoinsToday(): number {
  // Earlier versions kept every count under the plain name.
  const [day, count] = (readText(entryNow()) ?? readText(KEY))?.split('|') ?? []
  const watched = Number(count)
  return day === serverIsoDay() && Number.isInteger(watched) && watched > 0 ? watched : 0
}

export const setFreeCoinsToday = (count: number): void => writeText(entryNow(), `${serverIsoDay()}|${count}`)

/** The coins that the server knows of. Null: no answer. */
export const readCoins = (): Promise<number | null> =>
  fromServer(null, async () => numberOf(fieldsOf(await apiRequest('/me/wallet')).coins))

const PATIENCE_MS = 6 * SECOND

/**
 * Tells the server of a watched video. False: it has paid nothing, because the day's videos were watched on another phone. Null: no answer yet;
 * the video is told until there is one. `before`: the coins before the video.
 */
export async function isVideoPaid(before: number | null): Promise<boolean | null> {
  const isTold = await Promise.race([flushAdEvents(), pause(PATIENCE_MS)])
  const after = isTold && !isSettling() ? await readCoins() : null
  return before === null || after === null ? null : after > before
}
