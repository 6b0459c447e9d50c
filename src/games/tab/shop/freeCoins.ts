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
/** The server's count for an account continues, so the account's entry stays when the user signs out. */
function entryNow(): string {
  const user = countsLocally() ? null : signedInAs()
  return user ? phoneText(`${KEY}.${user}`) : KEY
}

/** How many videos the user has watched for coins on the current day of the server, which pays for them. */
export function freeCoinsToday(): number {
  // Earlier versions stored every count under the key without a user.
  const [day, count] = (readText(entryNow()) ?? readText(KEY))?.split('|') ?? []
  const watched = Number(count)
  return day === serverIsoDay() && Number.isInteger(watched) && watched > 0 ? watched : 0
}

export const setFreeCoinsToday = (count: number): void => writeText(entryNow(), `${serverIsoDay()}|${count}`)

/** The user's coins on the server. Null if there was no response. */
export const readCoins = (): Promise<number | null> =>
  fromServer(null, async () => numberOf(fieldsOf(await apiRequest('/me/wallet')).coins))

const PATIENCE_MS = 6 * SECOND

/**
 * Reports a watched video to the server, and returns whether it was paid. False: the day's videos were already watched on another phone.
 * Null: there was no response yet, and the report is repeated until there is one. `before`: the coins before the video.
 */
export async function isVideoPaid(before: number | null): Promise<boolean | null> {
  const isTold = await Promise.race([flushAdEvents(), pause(PATIENCE_MS)])
  const after = isTold && !isSettling() ? await readCoins() : null
  return before === null || after === null ? null : after > before
}
