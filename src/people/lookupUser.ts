import { apiRequest } from '#/core/net/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { type Person, personOf } from './person'

/** The person behind a name that was typed or tapped, with its @ or without. Null: nobody, or no answer. */
export async function lookupUser(handle: string): Promise<Person | null> {
  const name = handle.trim().replace(/^@/, '')
  if (!name) return null
  try {
    return personOf(fieldsOf(fieldsOf(await apiRequest(`/users/${encodeURIComponent(name)}`)).data))
  } catch {
    return null
  }
}
