import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, UnsentError } from '#/core/net/request/apiErrors'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, removeText, writeText } from '#/core/storage/storedText'
import { hasSession } from './tokens'

/**
 * For a request that ends the session: if its response was lost, the repeated request fails with 401. If the session still exists, only the
 * token refresh has failed.
 */
export const hasEndedSession = (error: unknown): boolean =>
  error instanceof ApiError && error.status === 401 && error.isRepeated && error.code !== 'banned' && !hasSession()

/** Set while a deletion hasn't been answered. */
const OPEN = phoneKey('kv.deleting')

/** Whether the app has ended during a deletion that then went through. */
export const wasDeleted = (): boolean => readText(OPEN) !== null && !hasSession()
/** The account still exists. */
export const dropDeletion = (): void => removeText(OPEN)

/** Deletes the account. Throws if the server refuses, and then nothing on this phone may be wiped. */
export async function deleteAccount(reason: string | null, note: string): Promise<void> {
  writeText(OPEN, '1')
  try {
    const json = { reason, note: note.trim() || null }
    await apiRequest('/me/delete', { method: 'POST', changes: [], json, once: true })
  } catch (error) {
    // After a lost response, the account may be deleted, so the entry stays until the next start has checked.
    if ((error instanceof ApiError || error instanceof UnsentError) && !error.isRepeated) dropDeletion()
    if (!hasEndedSession(error)) throw error
  }
}
