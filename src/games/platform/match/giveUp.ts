import { isRefusal } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { DAY, SECOND } from '#/lib/time'
import { inTime } from './inTime'

const LONGEST_WAIT_MS = 5 * SECOND

const leaving = deedKind<string>('match.leave', { call: (path) => ({ path, json: {} }), about: (path) => path, life: DAY })

/**
 * Gives a match up: `ask` says so to the server. Where no answer comes this fails soon, so that nobody is kept at a table, and the server hears
 * of it later. `path`: of the same call over the API.
 */
export async function giveUp<T>(path: string, ask: () => Promise<T>): Promise<T> {
  try {
    return await inTime(ask(), LONGEST_WAIT_MS)
  } catch (error) {
    if (!isRefusal(error)) void leaving.tell(path)
    throw error
  }
}
