import { guestName, hasAccount, namesOf, useSessionStore } from '#/core/session/sessionStore'
import type { Database } from '#/core/storage/openDatabase'
import { storedOwner } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'

/**
 * The owner of what this phone stores now. Guests can create posts before they have an account, and after a session has expired, the data
 * still belongs to the same user.
 */
export const storageOwner = (): string | null => useSessionStore.getState().userId ?? guestName() ?? (hasAccount() ? storedOwner() : null)

/** All names under which data of the current user may be stored. */
const currentUserNames = (): (string | null)[] => [storageOwner(), ...namesOf()]

/** Whether something that was begun for `owner` belongs to the current user. A guest may have got an account since. */
export const isCurrentOwner = (owner: string | null): boolean => currentUserNames().includes(owner)

/**
 * Reads the user's entries in a database, which are marked with their `owner`. What the user created as a guest, or in a previous account,
 * is moved to the current one.
 */
export async function loadOwnEntries(database: Database): Promise<[key: string, value: unknown][]> {
  const all = await database.read()
  const owner = storageOwner()
  if (owner === null) return []
  const names = currentUserNames()
  const isOwn = (value: unknown) => names.includes(String(fieldsOf(value).owner))
  const renamed = all.flatMap(([key, value]): [string, unknown][] =>
    isOwn(value) && fieldsOf(value).owner !== owner ? [[key, { ...fieldsOf(value), owner }]] : [],
  )
  if (renamed.length) await database.write(renamed)
  return all.filter(([, value]) => isOwn(value))
}
