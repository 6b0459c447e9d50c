import { apiRequest } from '#/core/net/apiClient'
import { type Failure, failureOf } from '#/core/net/failure'
import { fieldsOf } from '#/lib/readFields'
import { type Person, personOf } from './person'

/** Finds a person by username, with or without the @. Null: there is none. */
export async function lookupUser(handle: string): Promise<Person | Failure | null> {
  const name = handle.trim().replace(/^@/, '')
  if (!name) return null
  try {
    return personOf(fieldsOf(fieldsOf(await apiRequest(`/users/${encodeURIComponent(name)}`)).data))
  } catch (error) {
    const why = failureOf(error)
    return why === 'refused' ? null : why
  }
}
