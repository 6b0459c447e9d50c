import { SECOND } from '#/lib/time'

/*
 * Lists that the user changes and that are read when they open. A response to a read from before the change would undo it on the screen, so
 * `apiRequest` reads the list again. Register each such list here, even if its store also detects outdated responses. Changes that the
 * server hasn't received are merged by the stores.
 */

/** Endpoints that are read and changed at the same address. */
const WHOLE = /^\/(games\/(football\/loadout|publish-requests)|me\/(gifts\/wishes|verification))$/

/** The addresses of lists, with those of the requests that change them. */
export const CHANGED_BY: readonly (readonly [list: RegExp, call: RegExp])[] = [
  [WHOLE, WHOLE],
  [/^\/auth\/devices$/, /^\/auth\/devices\//],
  [/^\/games\/invites$/, /^\/games\/invites\//],
  [/^\/games\/me$/, /^\/games\/(cosmetics|sets)/],
  [/^\/games\/challenges$/, /^\/games\/challenges\//],
  [/^\/games\/rooms$/, /^\/games\/rooms\//],
  [/^\/games\/next$/, /^\/games\/next\//],
  [/^\/cups(\/[^/]+)?$/, /^\/cups\//],
  [/^\/leagues$/, /^\/leagues\/settlements\//],
  [/^\/me\/badges$/, /^\/me\/badges\/(featured|seen)$/],
  [/^\/me\/blocks$/, /^\/blocks/],
  [/^\/me\/inventory(\/unseen)?$/, /^\/me\/inventory\/seen$/],
  [/^\/me\/notifications$/, /^\/me\/notifications\//],
  [/^\/me\/rewards$/, /^\/me\/rewards\//],
  [/^\/me\/tickets(\/[^/]+)?$/, /^\/me\/tickets/],
  [/^\/posts\/[^/]+\/comments$/, /^\/comments\//],
  [/^(\/me\/friends|\/users\/[^/]+\/follow(ing|ers))$/, /^\/(users\/[^/]+\/follow|blocks)$/],
]

/** By row: how many changes have begun or ended, and which are pending. */
const lists = CHANGED_BY.map(([list, call]) => ({ list, call, steps: 0, open: new Set<Promise<unknown>>() }))
/** Reads don't wait longer than this for a change. */
const PATIENCE_MS = 2 * SECOND
/** Maximum delay after the first response, for a user who keeps making changes. */
const LATEST_MS = 3 * SECOND
const MOST_READS = 5

/** Resolves when the work has ended in any way, or after this time. */
const patiently = (work: Promise<unknown>, ms: number) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, ms)
    const end = () => {
      clearTimeout(timer)
      resolve()
    }
    work.then(end, end)
  })

/** Runs a request that changes something at this address. */
export function changing<T>(path: string, work: () => Promise<T>): Promise<T> {
  const changed = lists.filter(({ call }) => call.test(path))
  const done = work()
  if (!changed.length) return done
  const soon = patiently(done, PATIENCE_MS)
  for (const list of changed) {
    list.steps++
    list.open.add(soon)
    void soon.then(() => list.open.delete(soon))
    const end = () => void list.steps++
    done.then(end, end)
  }
  return done
}

/** Reads an address, and again if it was changed meanwhile. If the repetition fails, the first response is used. */
export async function reading<T>(path: string, read: () => Promise<T>): Promise<T> {
  const address = path.replace(/\?.*/, '')
  const list = lists.find((one) => one.list.test(address))
  if (!list) return read()
  let reply: T
  let isGiven = false
  const isFresh = async () => {
    const { steps, open } = list
    const wasOpen = open.size > 0
    reply = await read()
    return !wasOpen && steps === list.steps
  }
  const refresh = async () => {
    for (let reads = 1; reads < MOST_READS && !isGiven; reads++) {
      await Promise.all(list.open)
      if (await isFresh()) return
    }
  }
  if (!(await isFresh())) await patiently(refresh(), LATEST_MS)
  isGiven = true
  return reply!
}
