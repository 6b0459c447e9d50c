import { builtKey } from '#/ui/i18n/translate'
import type { LedgerEntry } from './ledgerStore'

/** What moved a balance. One that the server has learnt since has no text. */
export const walletKindLabel = (kind: string) => (kind === 'profile_step' ? 'complete.title' : builtKey(`wallet.kind.${kind}`))

export const WALLET_UNITS = {
  gem: 'wallet.unit.gem',
  coin: 'wallet.unit.coin',
  day: 'wallet.unit.day',
} as const satisfies Record<LedgerEntry['currency'], string>
