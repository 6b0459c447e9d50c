import { useEffect, useState } from 'react'
import { create } from 'zustand'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { hasSession } from '#/core/session/tokens'
import { pause, SECOND } from '#/lib/time'
import { pushAlert } from '#/ui/kit/alertStore'
import { guardNavigation } from '#/ui/kit/guardNavigation'
import { type Price, pendingPurchases, sendPurchases } from '../purchases'
import { syncWallet, useWalletStore } from '../walletStore'

export type Currency = Price['currency']

interface StoreSheet {
  open: boolean
  tab: Currency
  /** The amount that is missing for what the user wanted. */
  reason: { kind: 'short'; need: number } | null
  /** The balance when the missing amount was calculated. */
  balanceBefore: number
  hide: () => void
}

export const useStoreSheet = create<StoreSheet>()((set) => ({
  open: false,
  tab: 'coin',
  reason: null,
  balanceBefore: 0,
  hide: () => set({ open: false }),
}))

/**
 * Shows the balance of a currency and how to get more of it. Opened by a tap on a balance, or because something was too expensive. Only the
 * server knows that for sure, so call `canPay` instead, unless it has just said so.
 */
export function openStoreSheet(tab: Currency, reason: StoreSheet['reason'] = null): void {
  useStoreSheet.setState({ open: true, tab, reason, balanceBefore: balanceIn(tab, useWalletStore.getState()) })
}

export const balanceIn = (tab: Currency, { diamonds, coins }: { diamonds: number; coins: number }): number =>
  tab === 'gem' ? diamonds : coins

/** The amount that is still missing, updated when the balance grows while the sheet is open. */
export const getShortfall = ({ reason, balanceBefore }: Pick<StoreSheet, 'reason' | 'balanceBefore'>, balance: number): number =>
  reason ? Math.max(0, reason.need - (balance - balanceBefore)) : 0

/** How much is missing for a price by the shown balance; 0 or less if the user can pay. */
export const getMissingAmount = ({ price, currency }: Price): number => price - balanceIn(currency, useWalletStore.getState())

/** Without a response for this time, the last known balances count. */
const MAX_DOUBT_MS = 4 * SECOND

/** Reloads the balances before the user is told that one is too low. Returns false if it is unknown. */
async function refreshBalance(currency: Currency): Promise<boolean> {
  if (!hasSession()) return true
  const isRead = await Promise.race([sendPurchases().then(syncWallet), pause(MAX_DOUBT_MS)])
  // Until its response, a purchase may be missing twice from the shown balance.
  if (pendingPurchases().some((purchase) => purchase.price && purchase.currency === currency)) return false
  const { coins, diamonds } = useWalletStore.getState()
  // Before the first response, both are 0.
  return isRead || coins + diamonds > 0
}

/**
 * How much is missing for a price; 0 also if the balance is unknown. If it seems too expensive, the server is asked first, which may take
 * seconds. Null if the user has moved on meanwhile: then nothing may be shown or bought.
 */
export async function confirmMissing(price: Price): Promise<number | null> {
  if (getMissingAmount(price) <= 0) return 0
  const isStillHere = guardNavigation()
  const isKnown = await refreshBalance(price.currency)
  if (!isStillHere()) return null
  return isKnown ? Math.max(0, getMissingAmount(price)) : 0
}

/**
 * Whether the user can pay. If not, shows how much is missing, or that the balance couldn't be loaded. Also false if the user has moved on
 * meanwhile.
 */
export async function canPay(price: Price): Promise<boolean> {
  if (getMissingAmount(price) <= 0) return true
  const isStillHere = guardNavigation()
  const isKnown = await refreshBalance(price.currency)
  if (!isStillHere()) return false
  const need = getMissingAmount(price)
  if (need <= 0) return true
  if (isKnown) openStoreSheet(price.currency, { kind: 'short', need })
  else pushAlert({ id: 'purchase', title: translate(getLocale(), 'wallet.unknown'), tone: 'warning' })
  return false
}

/** `canPay` for a button, which is busy while `isAsking`. */
export function useCanPay(): { isAsking: boolean; canPay: typeof canPay } {
  const [isAsking, setAsking] = useState(false)
  async function checkBalance(price: Price): Promise<boolean> {
    setAsking(getMissingAmount(price) > 0)
    const can = await canPay(price)
    setAsking(false)
    return can
  }
  return { isAsking, canPay: checkBalance }
}

/**
 * How much is missing, for a sheet that says so by itself. Null while the server is asked, and 0 if the balance is unknown. `opening` is a
 * new object for each opening.
 */
export function useMissing(item: Price | null | undefined, opening: object | null): number | null {
  const missing = useWalletStore((wallet) => (item ? Math.max(0, item.price - balanceIn(item.currency, wallet)) : 0))
  const isShort = missing > 0
  const currency = item?.currency ?? 'coin'
  const [balanceCheck, setBalanceCheck] = useState<{ opening: object; isKnown: boolean } | null>(null)
  useEffect(() => {
    if (isShort && opening) void refreshBalance(currency).then((isKnown) => setBalanceCheck({ opening, isKnown }))
  }, [isShort, opening, currency])
  if (!isShort || !hasSession()) return missing
  return balanceCheck?.opening === opening ? (balanceCheck.isKnown ? missing : 0) : null
}
