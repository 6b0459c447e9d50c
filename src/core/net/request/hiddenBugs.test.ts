import { expect, test, vi } from 'vitest'
import { createAroundDeck } from '#/discovery/deck/aroundDeck'
import { readList } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { catchRethrownBugs } from '#/lib/rethrowBug.testing'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { retryUntilSuccess } from '../connection/retry'
import { unsentQueues } from '../writing/unsentQueues'
import { isRefusal } from './apiErrors'
import { dedupe } from './dedupe'
import { failureOf, mayHaveSucceeded } from './failure'

const server = standInForTests()

/** Places where a failed request is expected. `fail` is called after the response. */
const places: Record<string, (fail: () => never) => unknown> = {
  'a shared read': (fail) => dedupe(async () => fail())().catch(() => null),
  'a repeated read': (fail) => void retryUntilSuccess(fail),
  'a call with an outcome': (fail) => (async () => fail())().catch(failureOf),
  'a read without which the app goes on': (fail) => (async () => fail())().catch(orElse(null)),
  'an unsent item': (fail) =>
    unsentQueues({ unsent: () => [{}], keyOf: () => 'one', send: async () => fail(), onFailure: () => true, retriesEnd: true }).sendNew(
      'a',
    ),
  'one item of a list': (fail) => readList([{}], fail),
  'the cards of people nearby': async (fail) => {
    await server.signIn()
    createAroundDeck(() => ({ scope: { mode: 'country' } }), { onDealt: fail }).reload()
  },
}

test.each(Object.entries(places))('a bug in %s reaches the crash reporter once', async (_, run) => {
  const bugs = catchRethrownBugs()
  const bug = new TypeError('Cannot read properties of undefined')
  const fail = () => {
    throw bug
  }
  await run(fail)
  await run(fail)
  await vi.waitFor(() => expect(bugs).toEqual([bug]))
})

test('a bug isn’t called a missing connection, and a missing connection isn’t a bug', async () => {
  const bugs = catchRethrownBugs()
  expect(
    ['Failed to fetch', 'Failed to fetch dynamically imported module: /a.js', 'network error', 'fetch failed'].map((text) =>
      failureOf(new TypeError(text)),
    ),
  ).toEqual(Array(4).fill('offline'))
  expect(failureOf(new DOMException('no answer', 'TimeoutError'))).toBe('offline')
  await Promise.resolve()
  expect(bugs).toEqual([])
  expect(failureOf(new RangeError('Invalid time value'))).toBe('server')
})

test('a question about an error reports nothing', async () => {
  const bugs = catchRethrownBugs()
  const bug = new RangeError('Invalid time value')
  expect([isRefusal(bug), mayHaveSucceeded(bug)]).toEqual([false, true])
  await Promise.resolve()
  expect(bugs).toEqual([])
})
