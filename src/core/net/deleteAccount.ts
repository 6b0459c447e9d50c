import { ApiError, anyReply, apiRequest } from './apiClient'
import { hasSession } from './tokens'

/** Asks for the account to be deleted. Throws when the server doesn't take it, and then nothing here may be wiped. */
export async function deleteAccount(reason: string | null, note: string): Promise<void> {
  try {
    const json = { reason, note: note.trim() || null }
    await apiRequest('/me/delete', { method: 'POST', json, once: 'ever', isAnswer: anyReply })
  } catch (error) {
    // The answer was lost, and who asks again is nobody to the server any more: it is done. A session that goes on was only not renewed.
    const isGone = error instanceof ApiError && error.status === 401 && error.isRepeated && error.code !== 'banned' && !hasSession()
    if (!isGone) throw error
  }
}
