import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { type LedgerEntry, useLedgerStore } from '#/rewards/wallet/ledgerStore'
import type { Price } from './purchases'
import { syncWallet } from './walletStore'

export const WALLET_KINDS = [
  'admin_grant',
  'boost',
  'challenge',
  'chest',
  'convert',
  'cup_entry',
  'cup_prize',
  'exchange',
  'game',
  'gift',
  'judge',
  'league',
  'lifeline',
  'merge',
  'mission',
  'mission_chest',
  'opening',
  'profile_step',
  'promote',
  'purchase',
  'question',
  'referral',
  'referral_reversal',
  'refund',
  'subscription',
  'topup',
  'welcome',
  'wheel',
] as const

type WalletCurrency = Price['currency']
interface HistoryPage {
  entries: LedgerEntry[]
  cursor: string | null
}

export async function loadWalletHistory(currency: WalletCurrency, cursor?: string | null): Promise<HistoryPage | null> {
  try {
    const query = new URLSearchParams({ currency: currency === 'gem' ? 'diamonds' : 'coins', ...(cursor && { cursor }) })
    const { data, meta } = fieldsOf(await apiRequest(`/me/wallet/history?${query}`, { reads: ['wallet'] }))
    const entries = readList(data, ({ id, at, kind, amount }): LedgerEntry | null => {
      const [number, time] = [numberOf(id), numberOf(at)]
      if (number === null || time === null) return null
      return {
        id: `s${number.toString(36)}`,
        kind: WALLET_KINDS.find((known) => known === kind) ?? 'other',
        amount: numberOf(amount) ?? 0,
        currency,
        at: time,
      }
    })
    return { entries, cursor: idOf(fieldsOf(meta).cursor) }
  } catch (error) {
    rethrowBug(error)
    return null
  }
}

/**
 * Reloads the balances and the latest transactions of both currencies, the newest first. Returns false if a response is missing. The known
 * transactions of that currency then stay.
 */
export async function refreshWalletHistory(): Promise<boolean> {
  const [, gems, coins] = await Promise.all([syncWallet(), loadWalletHistory('gem'), loadWalletHistory('coin')])
  const { entries, source, hydrate } = useLedgerStore.getState()
  const isWhole = gems !== null && coins !== null
  // Half of the transactions would look like all of them.
  if (!isWhole && source !== 'server') return false
  const entriesOf = (page: HistoryPage | null, currency: LedgerEntry['currency']) =>
    page?.entries ?? entries.filter((entry) => entry.currency === currency)
  hydrate([...entriesOf(gems, 'gem'), ...entriesOf(coins, 'coin')].sort((a, b) => b.at - a.at))
  return isWhole
}
