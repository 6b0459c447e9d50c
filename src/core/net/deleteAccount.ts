import { apiRequest } from './apiClient'

/** Asks for the account to be deleted. Throws when the server doesn't take it, and then nothing here may be wiped. */
export async function deleteAccount(reason: string | null, note: string): Promise<void> {
  await apiRequest('/me/delete', { method: 'POST', json: { reason, note: note.trim() || null }, once: true })
}
