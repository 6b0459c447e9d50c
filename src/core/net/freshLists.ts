import { SECOND } from '#/lib/time'

/*
 * Lists that the person changes by a tap or a swipe, and that are read when they enter. An answer that was on its way meanwhile may not know
 * what they have done, and would undo it on the screen: `apiRequest` asks for it again by itself. A new such list is a line here, also where
 * something else tells old news from new. What the server hasn't heard of at all, a store still lays over the answer.
 */

/** The addresses of lists, and of the calls that change them. */
export const CHANGED_BY: readonly (readonly [list: RegExp, call: RegExp])[] = [
  [/^\/auth\/devices$/, /^\/auth\/devices\//],
  [/^\/games\/invites$/, /^\/games\/invites\//],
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
  [/^(\/me\/friends|\/users\/[^/]+\/follow(ing|ers))$/, /^\/users\/[^/]+\/follow$/],
]

/** By line: how often something began or ended, and what is on its way. */
const lists = CHANGED_BY.map(([list, call]) => ({ list, call, steps: 0, open: new Set<Promise<unknown>>() }))
/** A change that takes longer than this keeps no list waiting. */
const PATIENCE_MS = 2 * SECOND
/** Whoever taps on and on sees what there is. */
const MOST_READS = 5

const patiently = (work: Promise<unknown>) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, PATIENCE_MS)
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
  const soon = patiently(done)
  for (const list of changed) {
    list.steps++
    list.open.add(soon)
    void soon.then(() => list.open.delete(soon))
    const end = () => void list.steps++
    done.then(end, end)
  }
  return done
}

/** Reads what stands at this address: again, where it was changed meanwhile. */
export async function reading<T>(path: string, read: () => Promise<T>): Promise<T> {
  const address = path.replace(/\?.*/, '')
  const list = lists.find((one) => one.list.test(address))
  if (!list) return read()
  for (let reads = 1; ; reads++) {
    const { steps, open } = list
    const wasOpen = open.size > 0
    const reply = await read()
    if (reads === MOST_READS || (!wasOpen && steps === list.steps)) return reply
    await Promise.all(open)
  }
}
