import { type ApiError, afterLostReply } from '#/core/net/apiClient'
import { keepRetrying } from '#/core/net/retry'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { countsLocally } from '#/core/net/withoutAccount'
import { queuedWrite } from '#/core/net/writeQueue'
import { newId } from '#/lib/newId'
import { perUserMemory } from '#/lib/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { readText, removeText } from '#/lib/storedText'
import { DAY, MINUTE } from '#/lib/time'

interface Asked {
  id: string
  path: string
  json?: object
}

export interface Order extends Pick<Asked, 'path' | 'json'> {
  /** Gets the server's response. The balances are reloaded separately. */
  done?: (reply: unknown) => void
  /** Removes the purchased item again, because the server refused it. */
  undo: (error: ApiError) => void
}

/** Reloads the balances. Resolves to false if there was no response. */
let readBalances: () => Promise<boolean> = async () => true
export const provideBalances = (read: () => Promise<boolean>): void => {
  readBalances = read
}

const mine = perUserMemory(() => ({
  /** The callbacks of purchases made since the app started, by id. */
  answers: new Map<string, Pick<Order, 'done' | 'undo'>>(),
  /** Purchases that have waited so long that the server's balances apply again, whether or not they include them. */
  passed: new Set<string>(),
  /** When the server last processed a purchase or sent the balances, by `performance.now()`. */
  heardAt: 0,
  /** The balances have changed since they were last loaded. */
  unread: false,
}))

/** If the server responds to everything else for this long, a missing response to a purchase no longer holds back its balances. */
const PATIENCE_MS = 2 * MINUTE

const purchases = queuedWrite<Asked>('purchase', {
  call: ({ path, json }) => ({ path, json }),
  done: ({ id }, reply) => answered(id)?.done?.(reply),
  refused: ({ id }, error) => answered(id)?.undo(error),
  // After that, the server's lists decide what the user owns.
  life: DAY,
  expired: ({ id }) => answered(id),
  after: settleBalances,
})

function answered(id: string): Pick<Order, 'done' | 'undo'> | undefined {
  const { answers } = mine()
  const answer = answers.get(id)
  answers.delete(id)
  noteChange()
  return answer
}

/** Called when new balances are applied. Responses to earlier requests may be older. */
export const noteBalances = (): void => {
  mine().heardAt = performance.now()
}

function noteChange(): void {
  noteBalances()
  mine().unread = true
}

/** Whether a purchase is missing in the server's balances. They are reloaded when the server has responded to it. */
export const isSettling = (): boolean => purchases.waiting().some(isOpen)

/** Whether the wallet has newer data than balances requested at that time. */
export const isOutdated = (askedAt: number): boolean => mine().heardAt > askedAt

export const isOrdered = ({ path, json }: Pick<Order, 'path' | 'json'>): boolean =>
  purchases.waiting().some(({ data }) => data.path === path && JSON.stringify(data.json) === JSON.stringify(json))

/** Tells the server about something that the user already has in the app. Retries until there is a response, also after a restart. */
export function order({ path, json, done, undo }: Order): void {
  const id = newId()
  mine().answers.set(id, { done, undo })
  void purchases.tell({ id, path, json }, { key: id })
}

/** Sends all waiting purchases. Never fails; those without a response are retried later. */
export const settlePurchases = (): Promise<void> => purchases.send()

const isOpen = ({ data }: { data: Asked }) => !mine().passed.has(data.id)

async function settleBalances(): Promise<void> {
  const late = purchases.waiting().filter((one) => isOpen(one) && serverNow() - one.at >= PATIENCE_MS)
  // A single purchase without a response must not hide all other changes of the balances for good. It is still retried with the same key.
  // If the balances can't be loaded either, the connection is down, and the purchase may still arrive.
  if (late.length && (await readBalances())) {
    for (const { data } of late) mine().passed.add(data.id)
    mine().unread = true
  }
  if (!(await readWhatChanged())) void readLater()
}

async function readWhatChanged(): Promise<boolean> {
  if (!mine().unread || countsLocally() || isSettling()) return true
  mine().unread = false
  if (await readBalances()) return true
  mine().unread = true
  return false
}
const readLater = sharedRead(() => keepRetrying(readWhatChanged))

afterLostReply(() => {
  noteChange()
  return settleBalances()
})

/** The storage key of an earlier version. */
const EARLIER = 'kv.purchases'

function takeOver(): void {
  const stored = readText(EARLIER)
  removeText(EARLIER)
  if (!stored) return
  try {
    const { waiting } = fieldsOf(fieldsOf(JSON.parse(stored)).state)
    for (const { key, path, json, at } of optionalList<Record<string, unknown>>(waiting, 'object'))
      if (textOf(key) && textOf(path))
        void purchases.tell(
          { id: key as string, path: path as string, json: json as object | undefined },
          { key: key as string, at: numberOf(at) ?? undefined },
        )
  } catch {
    // The entry is damaged.
  }
}
takeOver()
