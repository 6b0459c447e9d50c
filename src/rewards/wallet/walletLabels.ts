import { builtKey } from '#/core/i18n/translate'
import type { LedgerEntry } from './ledgerStore'

/** The text for a transaction's reason. Kinds that the server added later have none. */
export const walletKindLabel = (kind: string) => (kind === 'profile_step' ? 'complete.title' : builtKey(`wallet.kind.${kind}`))

export const WALLET_UNITS = {
  gem: 'wallet.unit.gem',
  coin: 'wallet.unit.coin',
  day: 'wallet.unit.day',
} as const satisfies Record<LedgerEntry['currency'], string>
