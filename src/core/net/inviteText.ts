import { inviteCodeFromLink } from './deepLinks'
import { normalizeReferralCode } from './referralCode'

/** The code of an invite link, also in the middle of the message that came with it. */
export function codeOfInviteLink(text: string): string | null {
  for (const word of text.split(/\s+/)) {
    const code = word.includes('/') && (inviteCodeFromLink(word) ?? inviteCodeFromLink(`https://${word}`))
    if (code) return code
  }
  return null
}

/** The code in what somebody pasted: their friend's link, or the code itself. Another address is no code. */
export const codeOfInvite = (text: string): string | null =>
  codeOfInviteLink(text) ?? (text.includes('/') ? null : normalizeReferralCode(text))
