import { foldDigits } from '#/core/text/foldDigits'
import { formatPhoneAsYouType } from '#/safety/support/phone'

/** The tips that users can give to the makers of the app, in gems. */
export const SPONSOR_TIP_TIERS = [
  { gems: 10, label: 'sponsor.tier.small', art: 'tea' },
  { gems: 50, label: 'sponsor.tier.mid', art: 'pizza' },
  { gems: 200, label: 'sponsor.tier.big', art: 'moonlamp' },
] as const

/** Formats a phone number during typing. Iranian numbers get spaces; numbers with + keep only their digits. */
export function normalizePitchPhone(typed: string): string {
  const text = foldDigits(typed).trimStart()
  return text.startsWith('+') ? `+${text.replace(/\D/g, '')}` : formatPhoneAsYouType(text, 'IR')
}
