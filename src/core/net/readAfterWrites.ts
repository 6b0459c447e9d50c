import { perUserMemory } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'

/*
 * A response to a read that began before a write ended doesn't include that write, and would undo it on the screen. So `apiRequest` reads
 * again what a write may have changed meanwhile: the write's own address and those above it. `POST /me/missions/7/claim`, for example,
 * concerns `/me/missions` and `/me`. For queued writes, stores lay `recent()` over the response.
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
const WRITE_MS = 2 * SECOND
/** Maximum delay after the first response. */
const REPEAT_MS = 3 * SECOND

const addressOf = (path: string) => path.replace(/\?.*/, '')

export const isMerged = (read: string): boolean => MERGED.some((address) => address.test(addressOf(read)))

/** Whether a write may change the response to a read. Writes that may be lost concern only the reads in the table. */
export function canAffect(write: string, read: string, fireAndForget = false): boolean {
  const [changed, address] = [addressOf(write), addressOf(read)]
  if (ALSO_CHANGES.some(([by, also]) => by.test(changed) && also.test(address))) return true
  return !fireAndForget && `${changed}/`.startsWith(`${address}/`)
}

const memory = perUserMemory(() => ({
  /** Pending writes, until they take too long to wait for them. */
  writes: new Set<{ canAffect: (read: string) => boolean; ended: Promise<unknown> }>(),
  /** Pending reads. */
  reads: new Set<{ path: string; isOutdated: boolean }>(),
}))

/** Runs a request that changes something at this address. */
export function trackWrite<T>(path: string, work: () => Promise<T>, fireAndForget = false): Promise<T> {
  const { writes, reads } = memory()
  const done = work()
  const write = {
    canAffect: (read: string) => canAffect(path, read, fireAndForget),
    ended: Promise.race([done.catch(() => {}), pause(WRITE_MS)]),
  }
  const outdateReads = () => {
    for (const read of reads) if (write.canAffect(read.path)) read.isOutdated = true
  }
  writes.add(write)
  void write.ended.then(() => writes.delete(write))
  outdateReads()
  done.then(outdateReads, outdateReads)
  return done
}

/** Reads an address, and once more if it was changed meanwhile. If the repetition fails or takes long, the first response is used. */
export async function readAfterWrites<T>(path: string, read: () => Promise<T>): Promise<T> {
  if (isMerged(path)) return read()
  const { writes, reads } = memory()
  const pendingWrites = () => [...writes].filter((write) => write.canAffect(path)).map(({ ended }) => ended)
  const thisRead = { path, isOutdated: pendingWrites().length > 0 }
  reads.add(thisRead)
  const response = await read().finally(() => reads.delete(thisRead))
  if (!thisRead.isOutdated) return response
  const again = Promise.all(pendingWrites()).then(read)
  return Promise.race([again, pause(REPEAT_MS).then(() => response)]).catch(() => response)
}
