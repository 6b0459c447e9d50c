import { useAccountStore } from '#/core/access/accountStore'
import { apiRequest, WITHOUT_TOKEN } from '#/core/net/request/apiClient'
import { failureOf, type Outcome } from '#/core/net/request/failure'

export const APPEAL_MIN_CHARS = 20
export const APPEAL_MAX_CHARS = 1000

/** Sends an appeal against the ban. It uses a separate token, because a banned account's own token is refused. */
export async function sendBanAppeal(text: string): Promise<Outcome> {
  const { appealBan, banned } = useAccountStore.getState()
  try {
    const json = { appeal_token: banned?.appealToken, body: text.trim() }
    await apiRequest('/me/appeals', { method: 'POST', changes: ['account'], json, headers: WITHOUT_TOKEN, once: true })
    // Stored only now. If the app ended during the request, the user could otherwise never try again.
    appealBan(text)
    return { ok: true }
  } catch (error) {
    return { ok: false, why: failureOf(error) }
  }
}
