import { foldDigits } from '#/core/text/foldDigits'

/** Normalises an invite code: 4 to 12 capital letters and digits, or null. */
export function normalizeReferralCode(text: string): string | null {
  const code = foldDigits(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
  return code.length >= 4 && code.length <= 12 ? code : null
}
