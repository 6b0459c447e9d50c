import { joinEntries } from '#/core/net/reading/pagedRequests'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { type LedgerEntry, MAX_ENTRIES, useLedgerStore } from '#/rewards/wallet/ledgerStore'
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

async function loadWalletHistory(currency: WalletCurrency, cursor?: string | null): Promise<HistoryPage | null> {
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

/** The newest transactions of each currency, as read in this run of the app, without gaps. */
const ledger = perUserMemory((): Record<WalletCurrency, LedgerEntry[]> => ({ gem: [], coin: [] }))

const shownEntries = (currency: WalletCurrency) => useLedgerStore.getState().entries.filter((entry) => entry.currency === currency)
const aboveShown = (currency: WalletCurrency, newest: LedgerEntry[]) => [
  ...newest,
  ...shownEntries(currency).filter(({ at }) => at < (newest.at(-1)?.at ?? 0)),
]

/**
 * The newest transactions of a currency, as many as the list can show. Of fewer, older ones of the other currency would follow a gap. Known
 * ones aren't read again. If the connection breaks off, what the list shows below stays. Null without any response. `showFirst`: called with
 * the first page, because the others may take long on a slow line.
 */
async function loadNewest(currency: WalletCurrency, showFirst: (entries: LedgerEntry[]) => void): Promise<LedgerEntry[] | null> {
  const memory = ledger()
  const known = memory[currency]
  let newest: LedgerEntry[] = []
  let cursor: string | null = null
  do {
    const page: HistoryPage | null = await loadWalletHistory(currency, cursor)
    if (!page) return newest.length ? aboveShown(currency, newest) : null
    const isFirst = !cursor
    const joint = known.findIndex(({ id }) => id === page.entries.at(-1)?.id)
    newest = joinEntries(newest, [...page.entries, ...(joint < 0 ? [] : known.slice(joint + 1))])
    cursor = joint < 0 && page.entries.length ? page.cursor : null
    if (isFirst) showFirst(aboveShown(currency, newest))
  } while (cursor && newest.length < MAX_ENTRIES)
  memory[currency] = newest.slice(0, MAX_ENTRIES)
  return newest
}

function showEntries(gems: LedgerEntry[] | null, coins: LedgerEntry[] | null): boolean {
  const { source, hydrate } = useLedgerStore.getState()
  const isWhole = gems !== null && coins !== null
  // Half of the transactions would look like all of them.
  if (!isWhole && source !== 'server') return false
  hydrate([...(gems ?? shownEntries('gem')), ...(coins ?? shownEntries('coin'))].sort((a, b) => b.at - a.at))
  return isWhole
}

const refresh = dedupe(async () => {
  const first: Record<WalletCurrency, LedgerEntry[] | null> = { gem: null, coin: null }
  const load = (currency: WalletCurrency) =>
    loadNewest(currency, (entries) => {
      first[currency] = entries
      showEntries(first.gem, first.coin)
    })
  const [, gems, coins] = await Promise.all([syncWallet(), load('gem'), load('coin')])
  return showEntries(gems, coins)
})

/**
 * Reloads the balances and the latest transactions of both currencies, the newest first. Returns false if a response is missing. The known
 * transactions of that currency then stay. Runs one after another, because the new balance of the first one often asks for the next.
 */
export const refreshWalletHistory = refresh.runAgain
