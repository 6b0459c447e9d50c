import { useAccountStore } from '#/core/net/accountStore'
import { anyReply, apiRequest } from '#/core/net/apiClient'
import { failureOf, type Outcome } from '#/core/net/failure'

export const APPEAL_MIN_CHARS = 20
export const APPEAL_MAX_CHARS = 1000

/**
 * Shows the appeal as sent at once, and removes it if sending fails. It uses a separate token, because a banned account's own token is
 * refused.
 */
export async function sendBanAppeal(text: string): Promise<Outcome> {
  const { appealBan, banned } = useAccountStore.getState()
  appealBan(text)
  try {
    const json = { appeal_token: banned?.appealToken, body: text.trim() }
    await apiRequest('/me/appeals', { method: 'POST', json, once: 'ever', isAnswer: anyReply })
    return { ok: true }
  } catch (error) {
    const { banned: held, setBanned } = useAccountStore.getState()
    if (held) setBanned({ ...held, appeal: null })
    return { ok: false, why: failureOf(error) }
  }
}
