import { type ApiError, afterLostReply } from '#/core/net/apiClient'
import { refreshMe } from '#/core/net/resync'
import { keepRetrying } from '#/core/net/retry'
import { sharedRead } from '#/core/net/sharedRead'
import { hasSession } from '#/core/net/tokens'
import { queuedWrite } from '#/core/net/writeQueue'
import { newId } from '#/lib/newId'
import { perUserMemory } from '#/lib/persistedStore'
import { fieldsOf, listOf, textOf } from '#/lib/readFields'
import { getLocale } from '#/ui/i18n/locale'
import { type TextKey, translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'

export interface Price {
  /** 0 for something free. */
  price: number
  currency: 'gem' | 'coin'
}

interface Asked extends Partial<Price> {
  id: string
  path: string
  json?: object
}

export interface Order extends Omit<Asked, 'id'> {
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
  /** When the server last processed a purchase or sent the balances, by `performance.now()`. */
  heardAt: 0,
  /** The balances have changed since they were last loaded. */
  unread: false,
}))

const purchases = queuedWrite<Asked>('purchase', {
  call: ({ path, json }) => ({ path, json }),
  done: ({ id }, reply) => answered(id)?.done?.(reply),
  refused: ({ id, price }, error) => {
    answered(id)?.undo(error)
    // An item that was bought before, perhaps on another phone, stays.
    if (!price || error.code === 'owned') return
    say('wallet.refused')
    // After a restart, only the server's lists show that the item isn't the user's.
    void refreshMe()
  },
  // After that, the server's lists decide what the user owns.
  expired: ({ id, price }) => {
    answered(id)
    if (price) say('wallet.lost')
  },
  after: settleBalances,
})

const say = (text: TextKey) => pushAlert({ id: 'purchase', title: translate(getLocale(), text), tone: 'warning' })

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

/** Whether the server's balances may lack a purchase. */
export const isSettling = (): boolean => purchases.waiting().length > 0

/** Whether the wallet has newer data than balances requested at that time. */
export const isOutdated = (askedAt: number): boolean => mine().heardAt > askedAt

/** Whether such a purchase waits for a response, or has got one since `askedAt`. */
export const isOrdered = ({ path, json }: Pick<Order, 'path' | 'json'>, askedAt?: number): boolean =>
  purchases.waiting(askedAt).some(({ data }) => data.path === path && JSON.stringify(data.json) === JSON.stringify(json))

// Purchases that wait for a response are displayed, too. These functions add them to the server's responses, also after a restart.

/** The purchases that a response lacks, the oldest first. With `askedAt`, also those that the server has answered since its request. */
export const waitingPurchases = (askedAt?: number): (Omit<Asked, 'id'> & { at: number })[] =>
  purchases.waiting(askedAt).map(({ data, at }) => ({ ...data, at }))

/**
 * Adds the changes by waiting purchases to a number from the server, such as a balance. The server may have made the first of them
 * already, so of the possible results, the one closest to the `shown` number counts.
 */
export function withWaiting(told: number, shown: number, changes: readonly number[]): number {
  let closest = told
  let possible = told
  for (const change of [...changes].reverse()) {
    possible += change
    if (Math.abs(possible - shown) <= Math.abs(closest - shown)) closest = possible
  }
  return closest
}

/** Subtracts the prices of waiting purchases from a balance that the server has sent. */
export const afterPurchases = (told: number, shown: number, currency: Price['currency']): number =>
  withWaiting(
    told,
    shown,
    waitingPurchases().map((purchase) => (purchase.currency === currency ? -(purchase.price ?? 0) : 0)),
  )

/** Reads a list of owned items, and adds those of this kind whose purchase waits. Undefined without a list. */
export function ownedIn(list: unknown, kind: string): string[] | undefined {
  const told = listOf<string>(list, 'string')
  const bought = waitingPurchases().flatMap(({ path, json }) => {
    const item = fieldsOf(json)
    return path === '/games/cosmetics' && item.kind === kind ? (textOf(item.ref) ?? []) : []
  })
  return told ? [...new Set([...told, ...bought])] : undefined
}

/** Sends a purchase that the app already shows. Retries until there is a response, also after a restart. */
export function order({ done, undo, ...asked }: Order): void {
  const id = newId()
  mine().answers.set(id, { done, undo })
  void purchases.tell({ ...asked, id })
}

/** Sends all waiting purchases. Never fails; those without a response are retried later. */
export const settlePurchases = (): Promise<void> => purchases.send()

async function settleBalances(): Promise<void> {
  if (!(await readWhatChanged())) void readLater()
}

async function readWhatChanged(): Promise<boolean> {
  if (!mine().unread || !hasSession()) return true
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
