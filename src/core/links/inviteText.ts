import { inviteCodeFromLink } from './deepLinks'
import { normalizeReferralCode } from './referralCode'

/** The code of an invite link, which may be inside a longer message. */
export function parseInviteLink(text: string): string | null {
  for (const word of text.split(/\s+/)) {
    const code = word.includes('/') && (inviteCodeFromLink(word) ?? inviteCodeFromLink(`https://${word}`))
    if (code) return code
  }
  return null
}

/** The code in pasted text: an invite link, or the code itself. Other links contain no code. */
export const parseInvite = (text: string): string | null =>
  parseInviteLink(text) ?? (text.includes('/') ? null : normalizeReferralCode(text))
