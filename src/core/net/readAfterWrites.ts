import { currentSessionId } from '#/core/session/tokens'
import { SECOND } from '#/lib/time'

/*
 * A response to a read that began before a write ended doesn't include that write, and would undo it on the screen. So `apiRequest` reads
 * again what a write may have changed meanwhile: the write's own address and those above it. `POST /me/missions/7/claim`, for example,
 * concerns `/me/missions` and `/me`. Stores only merge what the server hasn't received yet (`pending()` of a queued write).
 */

/** Writes that also change other addresses. `troubles.test.ts` runs each write and names missing rows. */
const ALSO_CHANGES: readonly (readonly [write: RegExp, read: RegExp])[] = [
  [/^\/blocks/, /^\/me(\/blocks|\/friends)?$/],
  [/^\/comments/, /^\/posts\/[^/]+\/comments$/],
  [/^\/games\/(cosmetics|sets)/, /^\/games\/me$/],
  [/^\/games\/\w+\/matches\/[^/]+\/play$/, /^\/games\/active$/],
  [/^\/me\/(handle|username)$/, /^\/me\/referral$/],
  [/^\/me\/inventory\/seen$/, /^\/me\/inventory\/unseen$/],
  [/^\/me\/notifications\//, /^\/me\/notifications$/],
  [/^\/posts$/, /^\/me$/],
  [/^\/posts\/[^/]+\/like$/, /^\/posts\/[^/]+\/(likers|viewers)$/],
  [/^\/posts\/[^/]+\/promotion/, /^\/posts\/[^/]+\/promotion$/],
  [/^\/users\/[^/]+\/follow$/, /^\/me(\/friends)?$/],
  [/^(\/users\/[^/]+\/follow$|\/blocks)/, /^\/users\/[^/]+\/follow(ing|ers)$/],
  [/^\/users\/[^/]+\/gift$/, /^(\/me\/gifts\/sent|\/users\/[^/]+\/gifts)$/],
  [/^\/wheel\//, /^\/me\/inventory$/],
]

/** Addresses that are never read again, because their stores apply newer changes to any response, or a game polls them. */
const MERGED = [
  /^\/around$/,
  /^\/conversations(\/.+)?$/,
  /^\/games(\/(nard\/)?matches\/.+|\/\w+\/queue)?$/,
  /^(\/explore|\/posts\/[^/]+|\/users\/[^/]+\/posts)$/,
]

/** Reads don't wait longer than this for a write. */
const TIMEOUT_MS = 2 * SECOND
/** Maximum delay after the first response, for a user who keeps making changes. */
const LATEST_MS = 3 * SECOND
const MAX_READS = 5

const addressOf = (path: string) => path.replace(/\?.*/, '')

export const isMerged = (read: string): boolean => MERGED.some((address) => address.test(addressOf(read)))

/** Whether a write may change the response to a read. Writes that may be lost concern only the reads in the table. */
export function concerns(write: string, read: string, fireAndForget = false): boolean {
  const [changed, address] = [addressOf(write), addressOf(read)]
  if (ALSO_CHANGES.some(([by, also]) => by.test(changed) && also.test(address))) return true
  return !fireAndForget && `${changed}/`.startsWith(`${address}/`)
}

/** Pending writes, until they take too long to wait for them. */
const writes = new Set<{ concerns: (read: string) => boolean; soon: Promise<void> }>()
/** Pending reads. */
const reads = new Set<{ path: string; isOutdated: boolean }>()

/** Resolves when the work has ended in any way, or after this time. */
const untilEnd = (work: Promise<unknown>, ms: number) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, ms)
    const end = () => {
      clearTimeout(timer)
      resolve()
    }
    work.then(end, end)
  })

/** Runs a request that changes something at this address. */
export function trackWrite<T>(path: string, work: () => Promise<T>, fireAndForget = false): Promise<T> {
  const done = work()
  const sessionId = currentSessionId()
  const write = {
    concerns: (read: string) => sessionId === currentSessionId() && concerns(path, read, fireAndForget),
    soon: untilEnd(done, TIMEOUT_MS),
  }
  const note = () => {
    for (const read of reads) if (write.concerns(read.path)) read.isOutdated = true
  }
  writes.add(write)
  void write.soon.then(() => writes.delete(write))
  note()
  done.then(note, note)
  return done
}

/** Reads an address, and again if it was changed meanwhile. If the repetition fails, the first response is used. */
export async function readAfterWrites<T>(path: string, read: () => Promise<T>): Promise<T> {
  if (isMerged(path)) return read()
  const pending = () => [...writes].filter((write) => write.concerns(path)).map(({ soon }) => soon)
  let response: T
  let isGiven = false
  const isFresh = async () => {
    const thisRead = { path, isOutdated: pending().length > 0 }
    reads.add(thisRead)
    try {
      response = await read()
    } finally {
      reads.delete(thisRead)
    }
    return !thisRead.isOutdated
  }
  const refresh = async () => {
    for (let count = 1; count < MAX_READS && !isGiven; count++) {
      await Promise.all(pending())
      if (await isFresh()) return
    }
  }
  if (!(await isFresh())) await untilEnd(refresh(), LATEST_MS)
  isGiven = true
  return response!
}
