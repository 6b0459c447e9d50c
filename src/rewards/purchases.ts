import { type ApiError, afterLostReply } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { askAgain } from '#/core/net/whenBack'
import { countsHere } from '#/core/net/withoutAccount'
import { ownMemory } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { readText, removeText } from '#/lib/storedText'
import { DAY, MINUTE } from '#/lib/time'

interface Asked {
  id: string
  path: string
  json?: object
}

export interface Order extends Pick<Asked, 'path' | 'json'> {
  /** The server's answer. The balances are read by themselves. */
  done?: (reply: unknown) => void
  /** The server has refused: takes the thing away again. */
  undo: (error: ApiError) => void
}

/** Reads the balances from the server; false when there was no answer. */
let readBalances: () => Promise<boolean> = async () => true
export const provideBalances = (read: () => Promise<boolean>): void => {
  readBalances = read
}

const mine = ownMemory(() => ({
  /** Who waits for which answer, in this run. */
  answers: new Map<string, Pick<Order, 'done' | 'undo'>>(),
  /** What has waited so long that the server's balances hold again, whether or not they know of it. */
  passed: new Set<string>(),
  /** When the server last took or refused something, or told the balances, on the page's clock (`performance.now`). */
  heardAt: 0,
  /** They have changed since they were last read. */
  unread: false,
}))

/** A server that answers everything else for so long has its own mind about this purchase. */
const PATIENCE_MS = 2 * MINUTE

const purchases = deedKind<Asked>('purchase', {
  call: ({ path, json }) => ({ path, json }),
  done: ({ id }, reply) => answered(id)?.done?.(reply),
  refused: ({ id }, error) => answered(id)?.undo(error),
  // What the person holds of it is the server's to say, as with everything that it lists.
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

/** For who takes over balances: what was asked for before now, and comes later, may be older. */
export const noteBalances = (): void => {
  mine().heardAt = performance.now()
}

function noteChange(): void {
  noteBalances()
  mine().unread = true
}

/** Something that the person has already is missing in the server's balances. When it has answered, they are read again. */
export const isSettling = (): boolean => purchases.waiting().some(isOpen)

/** Balances that were asked for then may know less than the wallet does. */
export const isOutdated = (askedAt: number): boolean => mine().heardAt > askedAt

export const isOrdered = ({ path, json }: Pick<Order, 'path' | 'json'>): boolean =>
  purchases.waiting().some(({ data }) => data.path === path && JSON.stringify(data.json) === JSON.stringify(json))

/** Tells the server of something that the person has already, and asks until there is an answer, also after a restart. */
export function order({ path, json, done, undo }: Order): void {
  const id = newId()
  mine().answers.set(id, { done, undo })
  void purchases.tell({ id, path, json }, { key: id })
}

/** Asks for everything that waits. Never fails; what finds no answer is asked for again later. */
export const settlePurchases = (): Promise<void> => purchases.send()

const isOpen = ({ data }: { data: Asked }) => !mine().passed.has(data.id)

async function settleBalances(): Promise<void> {
  const late = purchases.waiting().filter((one) => isOpen(one) && serverNow() - one.at >= PATIENCE_MS)
  // One purchase without an answer must not hide for good what else comes and goes; it is asked for further on, with its key. Where no
  // balances come either, it is the connection that fails, and the purchase may still be on its way.
  if (late.length && (await readBalances())) {
    for (const { data } of late) mine().passed.add(data.id)
    mine().unread = true
  }
  if (!(await readWhatChanged())) void readLater()
}

async function readWhatChanged(): Promise<boolean> {
  if (!mine().unread || countsHere() || isSettling()) return true
  mine().unread = false
  if (await readBalances()) return true
  mine().unread = true
  return false
}
const readLater = sharedRead(() => askAgain(readWhatChanged))

afterLostReply(() => {
  noteChange()
  return settleBalances()
})

/** Where an earlier version kept what it had asked for. */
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
    // damage
  }
}
takeOver()
