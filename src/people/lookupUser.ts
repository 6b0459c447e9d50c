import { apiRequest } from '#/core/net/apiClient'
import { type Person, toPeople } from './person'

/** The person behind a name that was typed or tapped, with its @ or without. Null: nobody, or no answer. */
export async function lookupUser(handle: string): Promise<Person | null> {
  const name = handle.trim().replace(/^@/, '')
  if (!name) return null
  try {
    const reply = (await apiRequest(`/users/${encodeURIComponent(name)}`)) as { data?: unknown } | null
    return toPeople([reply?.data])[0] ?? null
  } catch {
    return null
  }
}
