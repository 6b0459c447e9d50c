import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { ApiError } from '#/core/net/request/apiErrors'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { refreshMe } from '#/core/session/resync'
import { perUserMemory } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf, listOf, textOf } from '#/lib/readFields'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'

export interface Price {
  /** 0 for something free. */
  price: number
  currency: 'gem' | 'coin'
}

interface Purchase extends Partial<Price> {
  id: string
  path: string
  json?: object
}

export interface PurchaseCallbacks {
  /** Gets the server's response. The balances are read separately. */
  done?: (response: unknown) => void
  /** Removes the purchased item again, because the server refused it. */
  undo: (error: ApiError) => void
}

/** The callbacks of purchases made since the app started, by id. */
const callbacks = perUserMemory(() => new Map<string, PurchaseCallbacks>())

let updateBalances = (_: Purchase) => {}
/** Registers what updates the balances after each purchase. */
export const onPurchaseEnded = (update: typeof updateBalances): void => {
  updateBalances = update
}

const purchases = queuedWrite<Purchase>('purchase', {
  changes: ['games', 'missions', 'style', 'wallet'],
  call: ({ path, json }) => ({ path, json }),
  onSuccess: (purchase, response) => endPurchase(purchase)?.done?.(response),
  onRefused: (purchase, error) => {
    endPurchase(purchase)?.undo(error)
    // An item that was bought before, perhaps on another phone, stays.
    if (!purchase.price || error.code === 'owned') return
    showLater('wallet.refused')
    // After a restart, only the server's lists show that the item isn't the user's.
    void refreshMe()
  },
  // After that, the server's lists decide what the user owns.
  onExpired: (purchase) => {
    const ended = endPurchase(purchase)
    if (purchase.price) showLater('wallet.lost')
    // A reward, whose caller still waits.
    else if (purchase.price === undefined) ended?.undo(new ApiError(408, null))
  },
})

export const showPurchaseNotice = (text: TextKey): void =>
  pushAlert({ id: 'purchase', title: translate(getLocale(), text), tone: 'warning' })
const showLater = (text: TextKey) => whenFree('result', () => showPurchaseNotice(text))

function endPurchase(purchase: Purchase): PurchaseCallbacks | undefined {
  const ended = callbacks().get(purchase.id)
  callbacks().delete(purchase.id)
  updateBalances(purchase)
  return ended
}

/** Sends a purchase until there is a response, also after a restart. The wallet's `buyAtOnce` calls this. */
export function sendPurchase(purchase: Omit<Purchase, 'id'>, whenEnded: PurchaseCallbacks): void {
  const id = newId()
  callbacks().set(id, whenEnded)
  void purchases.enqueue({ ...purchase, id })
}

/**
 * Claims a reward in the same way, so that a lost connection costs the user nothing. Rejects if the server refuses, or hasn't responded for a
 * day.
 */
export const claimReward = (path: string, json?: object): Promise<unknown> =>
  new Promise((done, undo) => sendPurchase({ path, json }, { done, undo }))

/** Sends all waiting purchases. Never fails; those without a response are retried later. */
export const sendPurchases = (): Promise<void> => purchases.send()

/** Those without a response. Lay them over lists of what the user has. */
export const pendingPurchases = () => purchases.pending().map(({ data, at }) => ({ ...data, at }))

/** What the purchases without a response cost. It is missing from the shown balance, and twice if the server has charged it already. */
export const waitingPrices = (currency: Price['currency']): number =>
  pendingPurchases().reduce((sum, purchase) => (purchase.currency === currency ? sum + (purchase.price ?? 0) : sum), 0)

export const usePendingPurchases = () => purchases.useAll().map(({ data }) => data)

export const isPurchasePending = ({ path, json }: Pick<Purchase, 'path' | 'json'>): boolean =>
  pendingPurchases().some((purchase) => purchase.path === path && JSON.stringify(purchase.json) === JSON.stringify(json))

/** What `buyAtOnce` sends for an item of a game, and how it changes the list of the owned ones. */
export const gameItemPurchase = (kind: string, id: string, changeOwned: (change: (owned: string[]) => string[]) => unknown) => ({
  path: '/games/cosmetics',
  json: { kind, ref: id },
  take: () => void changeOwned((owned) => [...owned, id]),
  done: (response: unknown) => {
    const list = ownedIn(fieldsOf(response).owned, kind)
    if (list) changeOwned(() => list)
  },
  undo: () => void changeOwned((owned) => owned.filter((other) => other !== id)),
})

/** Reads a list of owned items, and adds those of this kind whose purchase waits. Undefined without a list. */
export function ownedIn(list: unknown, kind: string): string[] | undefined {
  const owned = listOf<string>(list, 'string')
  const bought = pendingPurchases().flatMap(({ path, json }) => {
    const item = fieldsOf(json)
    return path === '/games/cosmetics' && item.kind === kind ? (textOf(item.ref) ?? []) : []
  })
  return owned ? [...new Set([...owned, ...bought])] : undefined
}
