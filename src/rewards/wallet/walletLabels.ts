import type { LedgerEntry } from './ledgerStore'

const KINDS = [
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
  'other',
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

/** What moved a balance. */
export function walletKindLabel(kind: string) {
  if (kind === 'profile_step') return 'complete.title'
  return `wallet.kind.${KINDS.find((one) => one === kind) ?? 'other'}` as const
}

export const WALLET_UNITS = {
  gem: 'wallet.unit.gem',
  coin: 'wallet.unit.coin',
  day: 'wallet.unit.day',
} as const satisfies Record<LedgerEntry['currency'], string>
