import { serverIsoDay } from '#/core/clock/serverDay'
import { currentAccountId } from '#/core/session/sessionStore'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { pause, SECOND } from '#/lib/time'
import { flushAdEvents } from '#/rewards/ads/adEvents'
import { pendingPurchases, sendPurchases } from '#/rewards/purchases'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'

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

/** Pauses before the balance is read again, because the server may pay some seconds later. */
const PAUSES_MS = [0, SECOND, 2 * SECOND, 4 * SECOND]
const TIMEOUT_MS = 6 * SECOND
const LATE_MS = 20 * SECOND

/** Reads the user's coins. Null without a response, or while a purchase is under way, which would hide a reward. */
async function readCoins(): Promise<number | null> {
  await Promise.race([sendPurchases(), pause(TIMEOUT_MS)])
  const isKnown = !pendingPurchases().length && (await syncWallet.runAgain())
  return isKnown ? useWalletStore.getState().coins : null
}

/**
 * Call this when a video for coins begins, and the returned function when it was watched: it reports the video to the server, and returns
 * whether it was paid. False: not yet, or the day's videos were already watched on another phone.
 */
export function followVideo(): () => Promise<boolean> {
  const atStart = readCoins()
  return async () => {
    const before = (await atStart) ?? (await readCoins())
    // The report is repeated until there is a response.
    const isReported = await Promise.race([flushAdEvents(), pause(TIMEOUT_MS)])
    if (isReported && before !== null)
      for (const wait of PAUSES_MS) {
        await pause(wait)
        const after = await readCoins()
        if (after === null) break
        if (after > before) return true
      }
    setTimeout(syncWallet, LATE_MS)
    return false
  }
}
