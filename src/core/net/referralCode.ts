import { foldDigits } from '#/ui/text/foldDigits'

/** A typed or linked invite code: 4 to 12 capitals and digits, or nothing. */
export function normalizeReferralCode(text: string): string | null {
  const code = foldDigits(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
  return code.length >= 4 && code.length <= 12 ? code : null
}
