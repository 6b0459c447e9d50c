import { formatPhoneAsYouType } from '#/core/net/phone'
import { foldDigits } from '#/ui/text/foldDigits'

/** What one may give to the makers of the app, in gems. */
export const SPONSOR_TIP_TIERS = [
  { gems: 10, label: 'sponsor.tier.small', art: 'tea' },
  { gems: 50, label: 'sponsor.tier.mid', art: 'pizza' },
  { gems: 200, label: 'sponsor.tier.big', art: 'moonlamp' },
] as const

/** What the phone field shows for what was typed: an Iranian number grows its spaces, one with + keeps its digits only. */
export function normalizePitchPhone(typed: string): string {
  const text = foldDigits(typed).trimStart()
  return text.startsWith('+') ? `+${text.replace(/\D/g, '')}` : formatPhoneAsYouType(text, 'IR')
}
