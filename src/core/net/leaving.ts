import { create } from 'zustand'
import { pause, SECOND } from '#/lib/time'
import type { TextKey } from '#/ui/i18n/translate'
import { isGuestTaking } from './sessionStore'
import { hasSession } from './tokens'

/** What a store has of a person that is nowhere else: it is gone when they leave the account on this phone. */
export interface Waiting {
  /** What it is called, with its number `n`. */
  called: TextKey
  /** How much of it there is now. */
  count: () => number | Promise<number>
  /** Tries to send it now, and ends when there is no more to be done at the moment. A draft, which waits for its writer, has none. */
  send?: () => Promise<unknown>
  /** When the account becomes one with another, or a guest gets a new one, it goes there with its person. */
  joins?: true
  /** The names of its entries, which the list of all that waits knows. */
  keeps?: readonly string[]
}

export interface Remaining {
  called: TextKey
  n: number
}

let readWaiting: () => Promise<readonly Waiting[]> = async () => []
/** The list of all that can wait stands above the features, in `core/shell/whatWaits.ts`. */
export const provideWaiting = (read: typeof readWaiting): void => {
  readWaiting = read
}

/** So long somebody who wants to go will wait. */
const LONGEST_SENDING_MS = 6 * SECOND

async function countOf({ count }: Waiting): Promise<number> {
  try {
    return await count()
  } catch {
    return 0
  }
}

const countAll = (all: readonly Waiting[]) => Promise.all(all.map(countOf))

/**
 * Sends what waits, for some seconds at most, and names what is left. To be asked before anybody leaves an account on this phone. `joins`: it
 * may become one with another account. `isGuest`: they get a new one, and take along what they can.
 */
export async function sendBeforeLeaving({ joins = false, isGuest = false } = {}): Promise<Remaining[]> {
  const found = await readWaiting().catch(() => [])
  const goesAlong = (one: Waiting) => ((joins || isGuest) && one.joins) || (isGuest && one.keeps?.every(isGuestTaking))
  const all = found.filter((one) => !goesAlong(one))
  const before = await countAll(all)
  // Whose session is over can tell nobody anything.
  if (hasSession()) {
    const sent = Promise.allSettled(all.map(async ({ send }, k) => before[k] && send?.()))
    await Promise.race([sent, pause(LONGEST_SENDING_MS)])
  }
  const left = await countAll(all)
  return all.flatMap(({ called }, k) => (left[k] ? { called, n: left[k] } : []))
}

interface LeaveQuestion {
  left: readonly Remaining[]
  /** Whose account comes in its place, where that is known. */
  next: string | null
  /** It is the person's own, which they have just made. */
  isGuest: boolean
  answer: (goes: boolean) => void
}

/** What somebody is asked before another account takes the place of theirs. `account/signIn/LeaveQuestion` draws it. */
export const useLeaveQuestion = create<{ asked: LeaveQuestion | null }>()(() => ({ asked: null }))

/** Sends what waits, and asks only where something is left that would be lost. False: the person stays. */
export async function mayLeaveFor(next: string | null, isGuest = false): Promise<boolean> {
  const left = await sendBeforeLeaving({ isGuest })
  if (!left.length) return true
  const goes = await new Promise<boolean>((answer) => useLeaveQuestion.setState({ asked: { left, next, isGuest, answer } }))
  useLeaveQuestion.setState({ asked: null })
  return goes
}

interface Readable<State> {
  getState: () => State
  subscribe: (listener: () => void) => () => void
}

/** Ends as soon as a store says so. */
export const untilStore = <State>({ getState, subscribe }: Readable<State>, isSo: (state: State) => boolean): Promise<void> =>
  new Promise((resolve) => {
    if (isSo(getState())) return resolve()
    const stop = subscribe(() => {
      if (!isSo(getState())) return
      stop()
      resolve()
    })
  })
