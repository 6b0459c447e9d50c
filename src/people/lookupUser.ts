import { apiRequest } from '#/core/net/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { type Person, personOf } from './person'

/** Finds a person by username, with or without the @. Null: there is none, or no response. */
export async function lookupUser(handle: string): Promise<Person | null> {
  const name = handle.trim().replace(/^@/, '')
  if (!name) return null
  try {
    return personOf(fieldsOf(fieldsOf(await apiRequest(`/users/${encodeURIComponent(name)}`)).data))
  } catch {
    return null
  }
}
