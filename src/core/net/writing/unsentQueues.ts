import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE, SECOND } from '#/lib/time'
import { hasNetwork } from '../connection/reachability'

/*
 * What the user has done must reach the server, also on a bad line and after a restart. Writes, messages and posts are stored by their own
 * features, and all are sent by these rules:
 *
 * 1. A queue sends one item after another, in the order of the taps. There is one for each kind of write and each conversation, and one for
 *    posts. They don't wait for each other.
 * 2. An item that was neither accepted nor refused is sent again with the same key: after growing pauses, and when the network, the realtime
 *    service or the user returns, or the user adds something or taps "Retry". The items behind it wait, unless `onFailure` says otherwise.
 * 3. An item that has failed five times by itself keeps its place, but no longer holds up the others, because the server may never be able to
 *    process it.
 */

interface QueueOptions<Name, Item> {
  /** What the server has neither accepted nor refused, in the order of the taps. */
  unsent: (name: Name) => readonly Item[]
  /** The idempotency key. */
  keyOf: (item: Item) => string
  /** Runs before each round. False: nothing can be sent now. */
  prepare?: (name: Name) => Promise<boolean>
  /** Whether an item can't be sent yet. The others don't wait for it. */
  mustWait?: (item: Item) => boolean
  /** Sends an item and applies the response. Throws if it was neither accepted nor refused. */
  send: (item: Item) => Promise<unknown>
  /** Returns whether the items behind this one can be sent before it is tried again, as after `hasFailedOften`. */
  onFailure: (item: Item, error: unknown) => boolean
  /** Resolves when the items behind this one no longer wait for its response. Default: when it comes. */
  othersWait?: (item: Item) => Promise<unknown>
  /**
   * After the last of `RETRY_PAUSES`, only an event starts the next round. With `true`, new pauses follow that round, and with `forGood` none.
   * Default: the last pause is repeated.
   */
  retriesEnd?: true | 'forGood'
  /** Runs when only an event can start the next round. */
  onRetriesEnd?: () => unknown
  /** Runs after each round, with any result. */
  onRoundEnd?: (name: Name) => unknown
}

interface UnsentQueues<Name> {
  /** Sends what is new. Resolves after the round, even without a response. */
  sendNew: (name: Name) => Promise<void>
  /** Sends everything now, also what has just failed. */
  sendAll: (name: Name) => Promise<void>
  isOnTheWay: (key: string) => boolean
}

/** The pauses after the first, second… failed round. */
export const RETRY_PAUSES = [2 * SECOND, 5 * SECOND, 15 * SECOND, 45 * SECOND]

export function unsentQueues<Name, Item extends object>(options: QueueOptions<Name, Item>): UnsentQueues<Name> {
  const { unsent, keyOf, prepare, mustWait, send, onFailure, othersWait, retriesEnd, onRetriesEnd, onRoundEnd } = options
  const onTheWay = new Set<string>()

  function createQueue(name: Name) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let round = Promise.resolve()
    let isRunning = false
    /** What is to be sent next, perhaps after the current round. */
    let requested: 'new' | 'all' | null = null
    /** Keys of the items that were tried since everything was last requested. */
    const tried = new Set<string>()
    /** Keys of all items that were ever tried. */
    const known = new Set<string>()
    /** Since something was sent successfully or for the first time. An event also starts the count anew, unless the retries end for good. */
    let failedRounds = 0

    function startRound(what: 'new' | 'all'): Promise<void> {
      if (requested !== 'all') requested = what
      if (!isRunning) {
        isRunning = true
        round = runRound()
      }
      return round
    }

    async function runRound(): Promise<void> {
      clearTimeout(timer)
      // The network may have returned while a request was still waiting on the old connection.
      try {
        while (requested) {
          if (requested === 'all') tried.clear()
          requested = null
          if (!prepare || (await prepare(name))) await sendEach()
        }
      } finally {
        isRunning = false
      }
      if (findSendable().length && hasNetwork() && hasSession())
        retryAfter(RETRY_PAUSES[failedRounds++] ?? (retriesEnd ? undefined : RETRY_PAUSES.at(-1)))
      await onRoundEnd?.(name)
    }

    function retryAfter(wait: number | undefined): void {
      if (wait === undefined) return void onRetriesEnd?.()
      const since = serverNow()
      const retry = () => {
        // If the phone has slept meanwhile, the features first check what still has to be sent. That takes less than the longest pause.
        if (elapsedSince(since) > wait + MINUTE) retryAfter(RETRY_PAUSES.at(-1))
        else void startRound('all')
      }
      timer = setTimeout(retry, wait)
    }

    const findSendable = () => unsent(name).filter((item) => !onTheWay.has(keyOf(item)) && !mustWait?.(item))
    const findNext = () => findSendable().find((item) => !tried.has(keyOf(item)))

    async function sendEach(): Promise<void> {
      for (let item = findNext(); item; item = findNext()) {
        const attempt = tryItem(item)
        const isLate = othersWait && (await Promise.race([attempt.then(() => false), othersWait(item).then(() => true)]))
        // Some may have to wait for it all the same.
        if (isLate) void attempt.then(() => startRound('new'))
        else if (!(await attempt)) return
      }
    }

    /** Returns whether the items behind it can be sent now. */
    async function tryItem(item: Item): Promise<boolean> {
      const key = keyOf(item)
      onTheWay.add(key)
      const failure = await send(item).then(
        () => null,
        (error: unknown) => {
          rethrowBug(error)
          return { error }
        },
      )
      onTheWay.delete(key)
      if (!failure || !known.has(key)) failedRounds = 0
      known.add(key)
      const canGoOn = !failure || onFailure(item, failure.error)
      if (canGoOn) tried.add(key)
      return canGoOn
    }

    return (what: 'new' | 'all') => {
      if (retriesEnd !== 'forGood') failedRounds = 0
      return startRound(what)
    }
  }

  const queues = new Map<Name, ReturnType<typeof createQueue>>()
  function queueOf(name: Name) {
    const queue = queues.get(name) ?? createQueue(name)
    queues.set(name, queue)
    return queue
  }
  return {
    sendNew: (name) => queueOf(name)('new'),
    sendAll: (name) => queueOf(name)('all'),
    isOnTheWay: (key) => onTheWay.has(key),
  }
}
