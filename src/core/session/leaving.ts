import { create } from 'zustand'
import type { TextKey } from '#/core/i18n/translate'
import { isKeptWithUser } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'
import { hasSession } from './tokens'

/** Unsent data in a store, which would be lost when the user leaves the account on this phone. */
export interface UnsentData {
  /** A text that names it, with the number `n`. */
  called: TextKey
  /** The current number of unsent items. */
  count: () => number | Promise<number>
  /** Tries to send them now, and resolves when nothing more can be done. Drafts have none. */
  send?: () => Promise<unknown>
  /** The data moves to the new account if this one is merged, or if a guest gets an account. */
  joins?: true
  /** Names of its stored entries, set by the list of all unsent data. */
  keeps?: readonly string[]
}

export interface Remaining {
  called: TextKey
  n: number
}

let readWaiting: () => Promise<readonly UnsentData[]> = async () => []
/** The list is in `app/unsentData.ts`, above the features. */
export const provideUnsentData = (read: typeof readWaiting): void => {
  readWaiting = read
}

/** Maximum time that leaving the account is delayed. */
const MAX_SENDING_MS = 6 * SECOND

async function countOf({ count }: UnsentData): Promise<number> {
  try {
    return await count()
  } catch {
    return 0
  }
}

const countAll = (all: readonly UnsentData[]) => Promise.all(all.map(countOf))

/**
 * Tries to send all unsent data for some seconds, and returns what is left. Call it before a user leaves an account on this phone. `joins`:
 * the account may be merged into another one. `isGuest`: the guest gets a new account and takes data along.
 */
export async function sendBeforeLeaving({ joins = false, isGuest = false } = {}): Promise<Remaining[]> {
  const found = await readWaiting().catch(() => [])
  // Databases store their data under the account's name, so it doesn't move to another account.
  const isTaken = (name: string) => name.startsWith('kv.') && isKeptWithUser(name)
  const isTransferred = (data: UnsentData) => ((joins || isGuest) && data.joins) || (isGuest && data.keeps?.every(isTaken))
  const all = found.filter((data) => !isTransferred(data))
  const before = await countAll(all)
  // With an expired session, nothing can be sent.
  if (hasSession()) {
    const sent = Promise.allSettled(all.map(async ({ send }, k) => before[k] && send?.()))
    await Promise.race([sent, pause(MAX_SENDING_MS)])
  }
  const left = await countAll(all)
  return all.flatMap(({ called }, k) => (left[k] ? { called, n: left[k] } : []))
}

interface LeaveQuestion {
  left: readonly Remaining[]
  /** The account that replaces this one, if it is known. */
  next: string | null
  /** The new account belongs to the same user, who has just created it. */
  isGuest: boolean
  /** The user leaves a guest account behind, with all that it has collected. */
  leavesGuest: boolean
  answer: (goes: boolean) => void
}

/** The question before another account replaces the current one. `account/signIn/LeaveQuestion` shows it. */
export const useLeaveQuestion = create<{ question: LeaveQuestion | null }>()(() => ({ question: null }))

/** Sends unsent data, and asks the user if some would be lost or a guest account stays behind. False: the user stays. */
export async function mayLeaveFor(next: string | null, { isGuest = false, leavesGuest = false } = {}): Promise<boolean> {
  const left = await sendBeforeLeaving({ isGuest })
  if (!left.length && !leavesGuest) return true
  const goes = await new Promise<boolean>((answer) => useLeaveQuestion.setState({ question: { left, next, isGuest, leavesGuest, answer } }))
  useLeaveQuestion.setState({ question: null })
  return goes
}

interface Readable<State> {
  getState: () => State
  subscribe: (listener: () => void) => () => void
}

/** Resolves as soon as the store's state meets the condition. */
export const waitForState = <State>({ getState, subscribe }: Readable<State>, isSo: (state: State) => boolean): Promise<void> =>
  new Promise((resolve) => {
    if (isSo(getState())) return resolve()
    const stop = subscribe(() => {
      if (!isSo(getState())) return
      stop()
      resolve()
    })
  })
