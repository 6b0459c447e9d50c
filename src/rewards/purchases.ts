import { create } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { hasSession, useTokenStore } from '#/core/net/tokens'
import { captureError } from '#/lib/crash'
import { kept } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { listOf } from '#/lib/readFields'

interface Asked {
  /** The idempotency key, the same for every attempt. */
  key: string
  path: string
  json?: object
  /** When it was bought, in epoch milliseconds. */
  at: number
  /** It has waited so long that the server's balances hold again, whether or not they know of it. */
  passed?: boolean
}

export interface Order extends Pick<Asked, 'path' | 'json'> {
  /** The server's answer. The balances are read by themselves. */
  done?: (reply: unknown) => void
  /** The server has refused: takes the thing away again. */
  undo: (error: unknown) => void
}

/** Reads the balances from the server; false when there was no answer. */
let readBalances: () => Promise<boolean> = async () => true
export const provideBalances = (read: () => Promise<boolean>): void => {
  readBalances = read
}

/** What the server has not answered yet, in order. It outlives a restart, and is asked for again until there is an answer. */
const usePurchases = create<{ waiting: Asked[] }>()(
  kept((): { waiting: Asked[] } => ({ waiting: [] }), {
    name: 'kv.purchases',
    read: ({ waiting }) => ({
      waiting: (listOf<Asked>(waiting, 'object') ?? []).map((asked) => ({ ...asked, at: asked.at ?? Date.now() })),
    }),
  }),
)
const waiting = () => usePurchases.getState().waiting
const without = (asked: Asked) => waiting().filter((other) => other !== asked)
const answers = new Map<string, Pick<Order, 'done' | 'undo'>>()

let answeredAt = 0
let balancesUnread = false
/** What the server said then of the balances knows less than the wallet does, which will be read again. */
export const isAheadOf = (askedAt: number): boolean => waiting().some(({ passed }) => !passed) || answeredAt > askedAt

export const isOrdered = ({ path, json }: Order): boolean =>
  waiting().some((other) => other.path === path && JSON.stringify(other.json) === JSON.stringify(json))

/** Tells the server of something that the person has already, and asks until there is an answer, also after a restart. */
export function order({ path, json, done, undo }: Order): void {
  const key = newId()
  answers.set(key, { done, undo })
  usePurchases.setState({ waiting: [...waiting(), { key, path, json, at: Date.now() }] })
  void settlePurchases()
}

const LONGEST_WAIT_MS = 20_000
const LONGEST_PAUSE_MS = 60_000
/** A server that answers everything else for so long has its own mind about this purchase. */
const PATIENCE_MS = 2 * 60_000
/** After that the server may have forgotten the key, and would take the price again. */
const KEY_LIFE_MS = 24 * 3_600_000
let settling: Promise<void> | null = null
let pause = 1000
let timer: ReturnType<typeof setTimeout> | undefined

/** Asks for everything that waits. Never fails; what finds no answer is asked for again later. */
export function settlePurchases(): Promise<void> {
  clearTimeout(timer)
  settling ??= settle().then((settled) => {
    settling = null
    if (settled) {
      pause = 1000
      settleOpen()
    } else {
      timer = setTimeout(settlePurchases, pause)
      pause = Math.min(LONGEST_PAUSE_MS, pause * 2)
    }
  })
  return settling
}

/** False: something is still open. */
async function settle(): Promise<boolean> {
  dropExpired()
  while (waiting().length || balancesUnread) {
    if (!hasSession()) return true
    const [next] = waiting()
    if (next && !(await ask(next))) {
      await letBalancesPass()
      return false
    }
    if (waiting().length) continue
    balancesUnread = !(await readBalances())
    if (balancesUnread) return false
  }
  return true
}

/** What the person holds of it is the server's to say, as with everything that it lists. */
function dropExpired(): void {
  const expired = waiting().filter(({ at }) => Date.now() - at >= KEY_LIFE_MS)
  if (!expired.length) return
  for (const { key } of expired) answers.delete(key)
  usePurchases.setState({ waiting: waiting().filter((asked) => !expired.includes(asked)) })
  balancesUnread = true
}

/** One purchase without an answer must not hide for good what else comes and goes. It is asked for further on, with its key. */
async function letBalancesPass(): Promise<void> {
  const isLate = ({ at, passed }: Asked) => !passed && Date.now() - at >= PATIENCE_MS
  const late = waiting().some(isLate)
  // Where no balances come either, it is the connection that fails, and the purchase may still be on its way.
  if (late && (await readBalances()))
    usePurchases.setState({ waiting: waiting().map((asked) => (isLate(asked) ? { ...asked, passed: true } : asked)) })
  if ((late || balancesUnread) && !isAheadOf(Date.now())) balancesUnread = !(await readBalances())
}

async function ask(asked: Asked): Promise<boolean> {
  const { key, path, json } = asked
  let tell: (answer: Pick<Order, 'done' | 'undo'>) => void
  try {
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS)
    const reply = await apiRequest(path, { method: 'POST', json, idempotencyKey: key, signal })
    tell = ({ done }) => done?.(reply)
  } catch (error) {
    if (!isRefusal(error)) {
      // One that the server can't answer holds up no other.
      if (waiting().includes(asked)) usePurchases.setState({ waiting: [...without(asked), asked] })
      return false
    }
    tell = ({ undo }) => undo(error)
  }
  const answer = answers.get(key)
  answers.delete(key)
  // Otherwise it went with its account.
  if (!waiting().includes(asked)) return true
  usePurchases.setState({ waiting: without(asked) })
  answeredAt = Date.now()
  balancesUnread = true
  try {
    if (answer) tell(answer)
  } catch (error) {
    captureError(error)
  }
  return true
}

const settleOpen = () => {
  if ((waiting().length || balancesUnread) && hasSession()) void settlePurchases()
}
// What waits may be of the account before until the whole entry is through.
useTokenStore.subscribe(() => queueMicrotask(settleOpen))
if (typeof window !== 'undefined') addEventListener('online', settleOpen)
