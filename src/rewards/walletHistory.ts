import { apiRequest } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { type LedgerEntry, useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { syncWallet } from './walletStore'

export const WALLET_KINDS = [
  'admin_grant',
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
  'welcome',
  'wheel',
] as const

type WalletCurrency = 'diamonds' | 'coins'
interface HistoryPage {
  entries: LedgerEntry[]
  cursor: string | null
}

export const loadWalletHistory = (currency: WalletCurrency, cursor?: string | null): Promise<HistoryPage | null> =>
  fromServer(null, async () => {
    const query = new URLSearchParams({ currency, ...(cursor && { cursor }) })
    const { data, meta } = fieldsOf(await apiRequest(`/me/wallet/history?${query}`))
    const entries = readList(data, ({ id, at, kind, amount }): LedgerEntry | null => {
      const [number, time] = [numberOf(id), numberOf(at)]
      if (number === null || time === null) return null
      return {
        id: `s${number.toString(36)}`,
        kind: WALLET_KINDS.find((one) => one === kind) ?? 'other',
        amount: numberOf(amount) ?? 0,
        currency: currency === 'diamonds' ? 'gem' : 'coin',
        at: time,
      }
    })
    return { entries, cursor: idOf(fieldsOf(meta).cursor) }
  })

/** Reloads the balances and the latest transactions of both currencies, the newest first. Returns false if there was no response. */
export async function refreshWalletHistory(): Promise<boolean> {
  const [, ...pages] = await Promise.all([syncWallet(), loadWalletHistory('diamonds'), loadWalletHistory('coins')])
  const found = pages.filter((page) => page !== null)
  if (!found.length) return false
  useLedgerStore.getState().hydrate(found.flatMap((page) => page.entries).sort((a, b) => b.at - a.at))
  return true
}
