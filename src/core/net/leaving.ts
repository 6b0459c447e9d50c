import { pause, SECOND } from '#/lib/time'
import type { TextKey } from '#/ui/i18n/translate'

/** What a store has of a person that is nowhere else: it is gone when they leave the account on this phone. */
export interface Waiting {
  /** What it is called, with its number `n`. */
  called: TextKey
  /** How much of it there is now. */
  count: () => number | Promise<number>
  /** Tries to send it now, and ends when there is no more to be done at the moment. A draft, which waits for its writer, has none. */
  send?: () => Promise<unknown>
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

/** Sends what waits, for some seconds at most, and names what is left. To be asked before anybody leaves an account on this phone. */
export async function sendBeforeLeaving(): Promise<Remaining[]> {
  const all = await readWaiting().catch(() => [])
  const before = await countAll(all)
  const sent = Promise.allSettled(all.map(async ({ send }, k) => before[k] && send?.()))
  await Promise.race([sent, pause(LONGEST_SENDING_MS)])
  const left = await countAll(all)
  return all.flatMap(({ called }, k) => (left[k] ? { called, n: left[k] } : []))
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
