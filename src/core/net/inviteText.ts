import { inviteCodeFromLink } from './deepLinks'
import { normalizeReferralCode } from './referralCode'

/** The code of an invite link, which may be inside a longer message. */
export function codeOfInviteLink(text: string): string | null {
  for (const word of text.split(/\s+/)) {
    const code = word.includes('/') && (inviteCodeFromLink(word) ?? inviteCodeFromLink(`https://${word}`))
    if (code) return code
  }
  return null
}

/** The code in pasted text: an invite link, or the code itself. Other links contain no code. */
export const codeOfInvite = (text: string): string | null =>
  codeOfInviteLink(text) ?? (text.includes('/') ? null : normalizeReferralCode(text))
