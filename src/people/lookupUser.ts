import { apiRequest } from '#/core/net/request/apiClient'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { hasSession } from '#/core/session/tokens'
import { normalizeUsername } from '#/core/signIn/typedIdentity'
import { fieldsOf } from '#/lib/readFields'
import { loadSamplePeople } from './loadSamplePeople'
import { type Person, parsePerson } from './person'

/** Finds a person by username, with or without the @. Null: there is none. A username begins with a letter, and a number would be an id. */
export async function lookupUser(handle: string): Promise<Person | Failure | null> {
  const name = normalizeUsername(handle).replace(/^@/, '')
  if (!/^[a-z]/.test(name)) return null
  if (!hasSession()) return (await loadSamplePeople()).samplePeople().find(({ username }) => username === name) ?? 'account'
  try {
    return parsePerson(fieldsOf(fieldsOf(await apiRequest(`/users/${encodeURIComponent(name)}`, { reads: [] })).data))
  } catch (error) {
    const why = failureOf(error)
    return why === 'refused' ? null : why
  }
}
