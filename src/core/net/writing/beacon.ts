import { onSessionChange } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { isSampleId } from '../request/sampleIds'

const FULL = 20
const MAX_AT_ONCE = 50
const WAIT_MS = 15_000
const NEXT_MS = 1000

interface BeaconOptions<Item> {
  idOf: (item: Item) => number
  /** Sends one request. `groupOf` splits the items into several. */
  send: (items: Item[]) => Promise<unknown>
  groupOf?: (item: Item) => unknown
}

/**
 * Reports viewed items to the server in batches. Each item is sent once per run of the app, and again only if its request failed or after
 * `forgetItems`.
 */
export function createBeacon<Item>({ idOf, send, groupOf = () => null }: BeaconOptions<Item>) {
  const known = new Set<number>()
  let waiting: Item[] = []
  let timer: ReturnType<typeof setTimeout> | undefined

  function scheduleFlush(ms: number): void {
    timer ??= setTimeout(flush, ms)
  }

  function flush(): void {
    clearTimeout(timer)
    timer = undefined
    const groups = new Map<unknown, Item[]>()
    for (const item of waiting.slice(0, MAX_AT_ONCE)) groups.set(groupOf(item), [...(groups.get(groupOf(item)) ?? []), item])
    waiting = waiting.slice(MAX_AT_ONCE)
    for (const items of groups.values())
      send(items).catch(() => {
        for (const item of items) known.delete(idOf(item))
      })
    if (waiting.length) scheduleFlush(NEXT_MS)
  }

  function queueItem(item: Item): void {
    const id = idOf(item)
    if (id <= 0 || isSampleId(id) || known.has(id) || !hasSession()) return
    known.add(id)
    waiting.push(item)
    if (waiting.length >= FULL) flush()
    else scheduleFlush(WAIT_MS)
  }

  /** Discards the waiting items, as if the user had never seen them. */
  function discardItems(): void {
    for (const item of waiting) known.delete(idOf(item))
    waiting = []
  }

  // The next user's views count separately.
  onSessionChange(() => {
    known.clear()
    waiting = []
  })

  /** From now on, an item that the user views again is also sent again. */
  function forgetItems(): void {
    flush()
    known.clear()
  }

  return { queueItem, flush, discardItems, forgetItems }
}
