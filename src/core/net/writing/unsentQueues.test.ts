/*
 * Tests the retry rules of `unsentQueues` with a list in memory in place of a feature's store. The
 * default `send` logs each key in `attempts`, then throws the next error planned for it in
 * `errors` or takes the item out of `items`. The expected strings are the joined keys, so 'aabc'
 * means that a needed two attempts before b and c followed. Each test builds its own queue,
 * because the failed rounds and the tried keys are remembered inside it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pause } from '#/lib/time'
import { useReachability } from '../connection/reachability'
import { ApiError, InvalidResponseError } from '../request/apiErrors'
import { countTries, hasFailedOften } from '../request/attempts'
import { RETRY_PAUSES, unsentQueues } from './unsentQueues'

// After a round that leaves something unsent, the queue sets a timer only while `hasSession()` is
// true.
vi.mock('#/core/session/tokens', async (load) => ({ ...(await load<object>()), hasSession: () => true }))

interface Item {
  key: string
  tries?: number
}
let items: Item[]
/** The attempts, in order. */
let attempts: string[]
/** The errors of the next attempts, by key. */
let errors: Record<string, unknown[]>
beforeEach(() => {
  // The queue reads this array at the end of a round, so filling it in place is enough. Its length
  // stays four, which the tests of the ending retries rely on.
  RETRY_PAUSES.fill(5)
  items = ['a', 'b', 'c'].map((key) => ({ key }))
  attempts = []
  errors = {}
})

const queueWith = (options: Partial<Parameters<typeof unsentQueues<string, Item>>[0]> = {}) =>
  unsentQueues<string, Item>({
    unsent: () => items,
    keyOf: ({ key }) => key,
    send: async ({ key }) => {
      attempts.push(key)
      // Each planned error is used once. When none is left, `shift` gives undefined and the
      // attempt succeeds.
      const error = errors[key]?.shift()
      if (error) throw error
      items = items.filter((item) => item.key !== key)
    },
    onFailure: (item, error) => {
      const tries = countTries(item, error)
      // The queue calls `unsent` again for each next item, so the new count is passed to
      // `countTries` at the next attempt.
      items = items.map((other) => (other.key === item.key ? { ...other, tries } : other))
      return hasFailedOften({ tries })
    },
    ...options,
  })
const waitForAttempts = (expected: string) => vi.waitFor(() => expect(attempts.join('')).toBe(expected))

test.each([
  ['without a response', new TypeError('Failed to fetch')],
  ['that gets the sign-in page of a network', new InvalidResponseError('a page', true)],
])('an item %s holds up those behind it, and is sent again after pauses', async (_, error) => {
  useReachability.setState({ isUnreachable: true })
  onTestFinished(() => useReachability.setState({ isUnreachable: false }))
  // Six failures and a success make seven attempts. Five pauses would be one more than
  // `RETRY_PAUSES` has, so this also covers the repetition of the last pause.
  errors.a = Array(6).fill(error)
  await queueWith().sendNew('')
  expect(attempts).toEqual(['a'])
  await waitForAttempts('aaaaaaabc')
})

test.each([
  { how: 'with new pauses', retriesEnd: true },
  { how: 'only once', retriesEnd: 'forGood' },
] as const)('if its retries end, an item waits for an event after four pauses, which sends it $how', async ({ retriesEnd }) => {
  errors.a = Array(6).fill(new TypeError('Failed to fetch'))
  const { sendNew, sendAll } = queueWith({ retriesEnd })
  await sendNew('')
  // The first round and one after each of the four pauses make five attempts.
  await waitForAttempts('aaaaa')
  await pause(50)
  expect(attempts).toHaveLength(5)
  await sendAll('')
  // With `forGood`, `sendAll` doesn't reset the count of failed rounds, so the sixth failure sets
  // no timer, and only another event brings the seventh attempt.
  if (retriesEnd === 'forGood') {
    await pause(50)
    expect(attempts).toHaveLength(6)
    await sendAll('')
  }
  await waitForAttempts('aaaaaaabc')
})

test('an item that has failed five times by itself no longer holds up the others, which have pauses of their own, but keeps its place', async () => {
  errors = { a: Array(7).fill(new ApiError(500, null)), b: [new ApiError(503, null), new ApiError(503, null)] }
  void queueWith().sendNew('')
  // The rounds are a, a, a, a, ab, ab, abc, a. The fifth failure of a lets b go in the same round,
  // and the first failure of b starts the pauses anew.
  await waitForAttempts('aaaaabababca')
})

test('an error in a feature doesn’t stop the queue for ever', async () => {
  errors.a = [new ApiError(500, null)]
  const onFailure = () => {
    throw new Error('a bug')
  }
  const { sendNew } = queueWith({ onFailure })
  // The exception leaves the round before a timer is set, but the queue is marked as idle again,
  // so the next call can start a round.
  await expect(sendNew('')).rejects.toThrow('a bug')
  await sendNew('')
  expect(attempts.join('')).toBe('aabc')
})

test('what may be overtaken is sent again after the pause, not with the next new item', async () => {
  // No timer can fire during the test, so only the calls below cause attempts.
  RETRY_PAUSES.fill(60_000)
  errors.a = [new TypeError('Failed to fetch')]
  const { sendNew, sendAll } = queueWith({ onFailure: () => true })
  await sendNew('')
  items = [...items, { key: 'd' }]
  await sendNew('')
  expect(attempts.join('')).toBe('abcd')
  await sendAll('')
  expect(attempts.join('')).toBe('abcda')
})

test('if everything is requested while an item is on its way, and that fails, it is sent again at once', async () => {
  let fail = () => {}
  const { sendNew, sendAll } = queueWith({
    send: async ({ key }) => {
      attempts.push(key)
      // Only the very first attempt hangs, until `fail` is called. The later ones succeed.
      if (attempts.length === 1) await new Promise((_, reject) => (fail = () => reject(new ApiError(503, null))))
      items = items.filter((item) => item.key !== key)
    },
    onFailure: () => true,
  })
  void sendNew('')
  // The round is still running, so this returns its promise, which resolves only after the second
  // pass that the call has requested.
  const sent = sendAll('')
  fail()
  await sent
  expect(attempts.join('')).toBe('abca')
})

test('others no longer wait for a slow item, which isn’t sent twice, except those that must', async () => {
  let finish = () => {}
  const { sendNew, isOnTheWay } = queueWith({
    send: async ({ key }) => {
      attempts.push(key)
      if (key === 'a') await new Promise<void>((resolve) => (finish = resolve))
      items = items.filter((item) => item.key !== key)
    },
    othersWait: () => pause(5),
    // b depends on a and stays behind as long as a is in the list, while c may overtake both.
    mustWait: ({ key }) => key === 'b' && items.some((item) => item.key === 'a'),
  })
  await sendNew('')
  await sendNew('')
  expect([attempts.join(''), isOnTheWay('a')]).toEqual(['ac', true])
  finish()
  await waitForAttempts('acb')
})

test('after a sleep of the phone, a pause begins anew, so that the features can first check what still has to be sent', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  onTestFinished(() => void vi.useRealTimers())
  errors.a = [new TypeError('Failed to fetch')]
  await queueWith().sendNew('')
  // This moves the clock without firing timers. When the timer fires, an hour has passed, more
  // than the pause of 5 ms plus a minute, so the queue waits once more.
  vi.setSystemTime(Date.now() + 3_600_000)
  await vi.advanceTimersByTimeAsync(5)
  expect(attempts).toEqual(['a'])
  await vi.advanceTimersByTimeAsync(5)
  expect(attempts.join('')).toBe('aabc')
})
