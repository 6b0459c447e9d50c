import { ApiError, anyReply, apiRequest } from './apiClient'
import { hasSession } from './tokens'

/**
 * For a request that ends the session: if its response was lost, the repeated request fails with 401. If the session still exists, only the
 * token refresh has failed.
 */
export const hasEndedSession = (error: unknown): boolean =>
  error instanceof ApiError && error.status === 401 && error.isRepeated && error.code !== 'banned' && !hasSession()

/** Deletes the account. Throws if the server refuses, and then nothing on this phone may be wiped. */
export async function deleteAccount(reason: string | null, note: string): Promise<void> {
  try {
    const json = { reason, note: note.trim() || null }
    await apiRequest('/me/delete', { method: 'POST', json, once: 'ever', isAnswer: anyReply })
  } catch (error) {
    if (!hasEndedSession(error)) throw error
  }
}
