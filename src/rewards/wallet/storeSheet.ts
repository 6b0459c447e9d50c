import { useEffect, useState } from 'react'
import { create } from 'zustand'
import { hasSession } from '#/core/session/tokens'
import { pause, SECOND } from '#/lib/time'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { type Price, sendPurchases, showPurchaseNotice, waitingPrices } from '../purchases'
import { balancesOf, syncWallet, useWalletStore } from '../walletStore'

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

/** Shows the balance of a currency and how to get more of it. */
export function openStoreSheet(tab: Currency, reason: StoreSheet['reason'] = null): void {
  useStoreSheet.setState({ open: true, tab, reason, balanceBefore: balancesOf(useWalletStore.getState())[tab] })
}

/** The amount that is still missing, updated when the balance grows while the sheet is open. */
export const getShortfall = ({ reason, balanceBefore }: Pick<StoreSheet, 'reason' | 'balanceBefore'>, balance: number): number =>
  reason ? Math.max(0, reason.need - (balance - balanceBefore)) : 0

/** How much is missing for a price by the shown balance; 0 or less if the user can pay. */
export const getMissingAmount = ({ price, currency }: Price): number => price - balancesOf(useWalletStore.getState())[currency]

/** Shows how much is missing. Only the server knows that for sure, so call `canPay` instead, unless it has just said so. */
export const showShortage = (price: Price): void =>
  openStoreSheet(price.currency, { kind: 'short', need: Math.max(1, getMissingAmount(price)) })

/** Without a response for this time, the last known balances count. */
const MAX_DOUBT_MS = 4 * SECOND

/** Reloads the balances before the user is told that one is too low. Returns false if only the server can tell. */
async function refreshBalance(price: Price): Promise<boolean> {
  if (!hasSession()) return true
  const isRead = await Promise.race([sendPurchases().then(syncWallet), pause(MAX_DOUBT_MS)])
  // The server may have charged the waiting purchases already, or may refuse them.
  if (getMissingAmount(price) <= waitingPrices(price.currency)) return false
  const { coin, gem } = balancesOf(useWalletStore.getState())
  // Before the first response, both are 0.
  return isRead || coin + gem > 0
}

/**
 * Whether the user can pay. If it seems too expensive, the server is asked first, which may take seconds. `unknown`: only the server can
 * tell. `left`: the user has moved on meanwhile, so nothing may be shown or bought.
 */
export async function checkBalance(price: Price): Promise<'enough' | 'short' | 'unknown' | 'left'> {
  if (getMissingAmount(price) <= 0) return 'enough'
  const isStillHere = guardNavigation()
  const isKnown = await refreshBalance(price)
  if (!isStillHere()) return 'left'
  if (getMissingAmount(price) <= 0) return 'enough'
  return isKnown ? 'short' : 'unknown'
}

/** Whether the user can pay. If not, shows how much is missing, or that the balance couldn't be loaded. `buy` does this by itself. */
export async function canPay(price: Price): Promise<boolean> {
  const balance = await checkBalance(price)
  if (balance === 'short') showShortage(price)
  if (balance === 'unknown') showPurchaseNotice('wallet.unknown')
  return balance === 'enough'
}

/** `canPay` for a button, which is busy while `isAsking`. */
export function useCanPay(): { isAsking: boolean; canPay: typeof canPay } {
  const [isAsking, setAsking] = useState(false)
  async function checkPrice(price: Price): Promise<boolean> {
    setAsking(getMissingAmount(price) > 0)
    const can = await canPay(price)
    setAsking(false)
    return can
  }
  return { isAsking, canPay: checkPrice }
}

/**
 * How much is missing, for a sheet that says so by itself. Null while the server is asked, and 0 if the balance is unknown. `opening` is a
 * new object for each opening.
 */
export function useMissingAmount(item: Price | null | undefined, opening: object | null): number | null {
  const { price = 0, currency = 'coin' } = item ?? {}
  const missing = useWalletStore((wallet) => Math.max(0, price - balancesOf(wallet)[currency]))
  const isShort = missing > 0
  const [balanceCheck, setBalanceCheck] = useState<{ opening: object; isKnown: boolean } | null>(null)
  useEffect(() => {
    if (isShort && opening) void refreshBalance({ price, currency }).then((isKnown) => setBalanceCheck({ opening, isKnown }))
  }, [isShort, opening, price, currency])
  if (!isShort || !hasSession()) return missing
  return balanceCheck?.opening === opening ? (balanceCheck.isKnown ? missing : 0) : null
}
