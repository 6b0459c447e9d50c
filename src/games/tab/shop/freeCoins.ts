import { serverIsoDay } from '#/core/clock/serverDay'
import { apiRequest } from '#/core/net/apiClient'
import { currentAccountId } from '#/core/session/sessionStore'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { pause, SECOND } from '#/lib/time'
import { flushAdEvents } from '#/rewards/ads/adEvents'
import { pendingPurchases } from '#/rewards/purchases'
import { syncWallet } from '#/rewards/walletStore'

const KEY = 'kv.ads.freecoins'
/** The server's count for an account continues, so the account's entry stays when the user signs out. */
function currentEntryKey(): string {
  const user = currentAccountId()
  return user ? phoneKey(`${KEY}.${user}`) : KEY
}

/** How many videos the user has watched for coins on the current day of the server, which pays for them. */
export function freeCoinsToday(): number {
  // Earlier versions stored every count under the key without a user.
  const [day, count] = (readText(currentEntryKey()) ?? readText(KEY))?.split('|') ?? []
  const watched = Number(count)
  return day === serverIsoDay() && Number.isInteger(watched) && watched > 0 ? watched : 0
}

export const setFreeCoinsToday = (count: number): void => writeText(currentEntryKey(), `${serverIsoDay()}|${count}`)

/** The user's coins on the server. Null if there was no response, or if a purchase is under way, which would hide a reward. */
export const fetchCoins = async (): Promise<number | null> =>
  pendingPurchases().length ? null : numberOf(fieldsOf(await apiRequest('/me/wallet').catch(() => null)).coins)

const TIMEOUT_MS = 6 * SECOND
/** Pauses before the balance is read again, because the server may pay some seconds later. */
const PAUSES_MS = [SECOND, 2 * SECOND, 4 * SECOND]
const LATE_MS = 20 * SECOND

/**
 * Reports a watched video to the server, and returns whether it was paid. False: not yet, or the day's videos were already watched on
 * another phone. The report is repeated until there is a response. `before`: the coins before the video.
 */
export async function isVideoPaid(before: number | null): Promise<boolean> {
  const isTold = await Promise.race([flushAdEvents(), pause(TIMEOUT_MS)])
  if (isTold && before !== null)
    for (const wait of [0, ...PAUSES_MS]) {
      await pause(wait)
      const after = await fetchCoins()
      if (after === null) break
      if (after > before) return true
    }
  setTimeout(syncWallet, LATE_MS)
  return false
}
