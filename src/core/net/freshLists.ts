import { SECOND } from '#/lib/time'

/*
 * Lists that the person changes by a tap or a swipe, and that are read when they enter. An answer that was on its way meanwhile may not know
 * what they have done, and would undo it on the screen: `apiRequest` asks for it again by itself. A new such list is a line here, also where
 * something else tells old news from new. What the server hasn't heard of at all, a store still lays over the answer.
 */

/** What is changed where it is read. */
const WHOLE = /^\/(games\/(football\/loadout|publish-requests)|me\/(gifts\/wishes|verification))$/

/** The addresses of lists, and of the calls that change them. */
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

/** By line: how often something began or ended, and what is on its way. */
const lists = CHANGED_BY.map(([list, call]) => ({ list, call, steps: 0, open: new Set<Promise<unknown>>() }))
/** A change that takes longer than this keeps no list waiting. */
const PATIENCE_MS = 2 * SECOND
/** Whoever taps on and on sees what there is, so long after the first answer. */
const LATEST_MS = 3 * SECOND
const MOST_READS = 5

/** Until it has ended in whatever way, but no longer than that. */
const patiently = (work: Promise<unknown>, ms: number) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, ms)
    const end = () => {
      clearTimeout(timer)
      resolve()
    }
    work.then(end, end)
  })

/** Does what changes something at this address. */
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

/** Reads what stands at this address: again, where it was changed meanwhile. An answer that is there is better than a later failure. */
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
