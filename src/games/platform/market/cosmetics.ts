import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { type Fields, fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { type Currency, openStoreSheet } from '#/rewards/wallet/storeSheet'
import { applyWalletDelta, spendAhead, syncWallet, useWalletStore } from '#/rewards/walletStore'
import type { BuyOutcome, MarketItem } from './stalls/stall'

interface Price {
  price: number
  currency: Currency
}

const balanceOf = (currency: Currency): number => {
  const { diamonds, coins } = useWalletStore.getState()
  return currency === 'gem' ? diamonds : coins
}
/** How much the person still needs for it; 0 or less when they can pay. */
export const missingFor = ({ price, currency }: Price): number => price - balanceOf(currency)

/** Pays for something and waits for the answer. */
async function pay(path: string, json?: object): Promise<Fields> {
  const askedAt = performance.now()
  const isAnswer = (reply: unknown) => {
    const { owned, coins, gems } = fieldsOf(reply)
    return (owned ?? coins ?? gems) != null
  }
  const reply = fieldsOf(await apiRequest(path, { method: 'POST', json, once: 'ever', isAnswer }))
  applyWalletDelta({ coins: numberOf(reply.coins), diamonds: numberOf(reply.gems) }, askedAt)
  return reply
}

export type Refusal = Exclude<BuyOutcome, { ok: true }>

/** The server's lists of what is owned come with the good news. */
type PaidOutcome = { ok: true; owned: unknown } | Refusal

/** Buys at the shop's counter: nothing changes hands before the server has agreed. */
export async function buyAtCounter(path: string, { price, currency }: Price, json?: object): Promise<PaidOutcome> {
  const short = (need: number): Refusal => ({ ok: false, why: 'short', need: Math.max(1, need), currency })
  const missing = missingFor({ price, currency })
  if (missing > 0) return short(missing)
  if (typeof navigator === 'object' && navigator.onLine === false) return { ok: false, why: 'offline' }
  try {
    const { owned } = await pay(path, json)
    return { ok: true, owned }
  } catch (error) {
    if (!isRefusal(error)) return { ok: false, why: 'unsure' }
    if (error.code === 'insufficient_balance' || error.code === 'insufficient_gems') {
      // The purse held less than was shown.
      await syncWallet()
      return short(missingFor({ price, currency }))
    }
    if (error.code === 'owned') {
      if (!error.isRepeated) return { ok: false, why: 'owned' }
      // It was bought just now, by the try whose answer was lost.
      void syncWallet()
      return { ok: true, owned: undefined }
    }
    return { ok: false, why: error.status === 404 ? 'missing' : 'failed' }
  }
}

/** What the server says is owned of a kind. Where it says nothing, what was known and what was bought. */
export const ownedNow = (told: unknown, known: readonly string[], bought: readonly string[]): string[] =>
  listOf<string>(told, 'string') ?? [...new Set([...known, ...bought])]

/** For the stalls. `known`: what the person had of this kind; `owned`: all that they have now. */
export async function buyStallItem(
  kind: string,
  item: MarketItem,
  known: readonly string[],
): Promise<{ ok: true; owned: string[] } | Refusal> {
  const bought = await buyAtCounter('/games/cosmetics', item, { kind, ref: item.id })
  return bought.ok ? { ok: true, owned: ownedNow(bought.owned, known, [item.id]) } : bought
}

interface Cosmetic extends Price {
  /** The server's name for what it is. */
  kind: string
  id: string
  owned: () => readonly string[]
  /** Puts it into the person's hands, and on, if it should be worn. */
  add: () => unknown
  /** The server has refused: takes it away again. */
  remove: () => unknown
  /** The server's list replaces the local one. */
  takeList: (owned: string[]) => unknown
}

/** Buys at once, as `spendAhead` does. False, and nothing changed, when it is owned already or too dear, which is said. */
export function buyCosmetic({ kind, id, price, currency, owned, add, remove, takeList }: Cosmetic): boolean {
  if (owned().includes(id)) return false
  const need = missingFor({ price, currency })
  if (need > 0) {
    openStoreSheet(currency, { kind: 'short', need })
    return false
  }
  return spendAhead({
    price,
    currency,
    path: '/games/cosmetics',
    json: { kind, ref: id },
    take: add,
    done: (reply) => {
      const list = listOf<string>(fieldsOf(reply).owned, 'string')
      if (list) takeList(list)
    },
    undo: remove,
  })
}
