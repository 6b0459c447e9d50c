/*
 * Holds the wallet label and the name for a guest.
 */
import type { Words } from '../words'

export const me = {
  'me.wallet': { fa: 'کیف پول', en: 'Wallet' },
  'me.guest.name': { fa: 'مهمان', en: 'Guest' },
} satisfies Words<'me'>
