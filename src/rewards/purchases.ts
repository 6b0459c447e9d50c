import { type ApiError, onResponseLost } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { retryWithBackoff } from '#/core/net/retry'
import { queuedWrite } from '#/core/net/writeQueue'
import { refreshMe } from '#/core/session/resync'
import { hasSession } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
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
  done?: (response: unknown) => void
  /** Removes the purchased item again, because the server refused it. */
  undo: (error: ApiError) => void
}

/** Reloads the balances. Resolves to false if there was no response. */
let readBalances: () => Promise<boolean> = async () => true
export const provideBalances = (read: () => Promise<boolean>): void => {
  readBalances = read
}

const memory = perUserMemory(() => ({
  /** The callbacks of purchases made since the app started, by id. */
  answers: new Map<string, Pick<Order, 'done' | 'undo'>>(),
  /** When the server last processed a purchase or sent the balances, by `performance.now()`. */
  heardAt: 0,
  /** The balances have changed since they were last loaded. */
  unread: false,
}))

const purchases = queuedWrite<Asked>('purchase', {
  call: ({ path, json }) => ({ path, json }),
  onSuccess: ({ id }, response) => answered(id)?.done?.(response),
  onRefused: ({ id, price }, error) => {
    answered(id)?.undo(error)
    // An item that was bought before, perhaps on another phone, stays.
    if (!price || error.code === 'owned') return
    say('wallet.refused')
    // After a restart, only the server's lists show that the item isn't the user's.
    void refreshMe()
  },
  // After that, the server's lists decide what the user owns.
  onExpired: ({ id, price }) => {
    answered(id)
    if (price) say('wallet.lost')
  },
  onSettled: settleBalances,
})

const say = (text: TextKey) => pushAlert({ id: 'purchase', title: translate(getLocale(), text), tone: 'warning' })

function answered(id: string): Pick<Order, 'done' | 'undo'> | undefined {
  const { answers } = memory()
  const answer = answers.get(id)
  answers.delete(id)
  noteChange()
  return answer
}

/** Called when new balances are applied. Responses to earlier requests may be older. */
export const noteBalances = (): void => {
  memory().heardAt = performance.now()
}

function noteChange(): void {
  noteBalances()
  memory().unread = true
}

/** Whether the server's balances may lack a purchase. */
export const hasPendingPurchases = (): boolean => purchases.pending().length > 0

/** Whether the wallet has newer data than balances requested at that time. */
export const isOutdated = (requestedAt: number): boolean => memory().heardAt > requestedAt

/** Whether such a purchase waits for a response, or has got one since `requestedAt`. */
export const isPurchasePending = ({ path, json }: Pick<Order, 'path' | 'json'>, requestedAt?: number): boolean =>
  purchases.pending(requestedAt).some(({ data }) => data.path === path && JSON.stringify(data.json) === JSON.stringify(json))

// Purchases that wait for a response are displayed, too. These functions add them to the server's responses, also after a restart.

/** The purchases that a response lacks, the oldest first. With `requestedAt`, also those that the server has answered since its request. */
export const pendingPurchases = (requestedAt?: number): (Omit<Asked, 'id'> & { at: number })[] =>
  purchases.pending(requestedAt).map(({ data, at }) => ({ ...data, at }))

/**
 * Adds the changes by waiting purchases to a number from the server, such as a balance. The server may have made the first of them
 * already, so of the possible results, the one closest to the `shown` number counts.
 */
export function withPending(serverValue: number, shown: number, changes: readonly number[]): number {
  let closest = serverValue
  let possible = serverValue
  for (const change of [...changes].reverse()) {
    possible += change
    if (Math.abs(possible - shown) <= Math.abs(closest - shown)) closest = possible
  }
  return closest
}

/** Subtracts the prices of waiting purchases from a balance that the server has sent. */
export const minusPendingPurchases = (serverValue: number, shown: number, currency: Price['currency']): number =>
  withPending(
    serverValue,
    shown,
    pendingPurchases().map((purchase) => (purchase.currency === currency ? -(purchase.price ?? 0) : 0)),
  )

/** Reads a list of owned items, and adds those of this kind whose purchase waits. Undefined without a list. */
export function ownedIn(list: unknown, kind: string): string[] | undefined {
  const owned = listOf<string>(list, 'string')
  const bought = pendingPurchases().flatMap(({ path, json }) => {
    const item = fieldsOf(json)
    return path === '/games/cosmetics' && item.kind === kind ? (textOf(item.ref) ?? []) : []
  })
  return owned ? [...new Set([...owned, ...bought])] : undefined
}

/** Sends a purchase that the app already shows. Retries until there is a response, also after a restart. */
export function order({ done, undo, ...request }: Order): void {
  const id = newId()
  memory().answers.set(id, { done, undo })
  void purchases.enqueue({ ...request, id })
}

/** Sends all waiting purchases. Never fails; those without a response are retried later. */
export const sendPurchases = (): Promise<void> => purchases.send()

async function settleBalances(): Promise<void> {
  if (!(await readWhatChanged())) void readLater()
}

async function readWhatChanged(): Promise<boolean> {
  if (!memory().unread || !hasSession()) return true
  memory().unread = false
  if (await readBalances()) return true
  memory().unread = true
  return false
}
const readLater = dedupe(() => retryWithBackoff(readWhatChanged))

onResponseLost(() => {
  noteChange()
  return settleBalances()
})
