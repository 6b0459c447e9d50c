/*
 * Checks which writes make a read repeat, how long the repetition waits, and which response wins.
 * Reads and writes are plain functions that count calls or hang, and a write started inside a read
 * is one that overlaps it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { canAffect, readAfterWrites, trackWrite } from './readAfterWrites'

afterEach(() => void vi.useRealTimers())

const LIST = '/me/notifications?limit=40'
const CHANGE = '/me/notifications/7'

test('a list that changes during a read is read again', async () => {
  let reads = 0
  await readAfterWrites(LIST, async () => {
    // `reads++` yields 0 only the first time, so the repetition contains no write.
    if (!reads++) await trackWrite(CHANGE, async () => {})
  })
  expect(reads).toBe(2)
  reads = 0
  await readAfterWrites(LIST, async () => {
    reads++
    await trackWrite('/me/tickets/7/close', async () => {})
  })
  expect(reads).toBe(1)
})

test('a read waits for an earlier pending change, but not for one that hangs', async () => {
  let respond = () => {}
  const come = new Promise<void>((resolve) => {
    respond = resolve
  })
  const telling = trackWrite(CHANGE, () => come)
  let reads = 0
  const read = async () => void reads++
  const late = readAfterWrites(LIST, read)
  // The first read starts at once, although a write is pending. It is marked as outdated, and only
  // its repetition waits for `respond`.
  await vi.waitFor(() => expect(reads).toBe(1))
  respond()
  await Promise.all([telling, late])
  expect(reads).toBe(2)

  vi.useFakeTimers()
  void trackWrite(CHANGE, () => new Promise(() => {}))
  const other = readAfterWrites(LIST, read)
  // The hanging write is given up after 2 s, then the repetition runs: reads 3 and 4.
  await vi.advanceTimersByTimeAsync(5000)
  await other
  expect(reads).toBe(4)
})

test('if a repeated read fails or is slow, the first response is used', async () => {
  const finishChange = async () => void (await trackWrite(CHANGE, async () => {}))
  const answers = ['first', 'second']
  const read = async () => {
    await finishChange()
    const answer = answers.shift()
    if (!answer) throw new Error('busy')
    return answer
  }
  expect(await readAfterWrites(LIST, read)).toBe('second')
  // Both answers are used up, so the first read itself throws, and there is no earlier response to
  // return.
  await expect(readAfterWrites(LIST, read)).rejects.toThrow('busy')

  vi.useFakeTimers()
  let reads = 0
  const slow = readAfterWrites(LIST, async () => {
    await finishChange()
    return reads++ ? new Promise(() => {}) : 'first'
  })
  // The repetition never ends; after 3 s the first response wins the race.
  await vi.advanceTimersByTimeAsync(3000)
  expect(await slow).toBe('first')
})

test.each([
  ['/me/missions/7/claim', '/me/missions', true],
  ['/me/missions/7/claim', '/me?fields=all', true],
  ['/me/missions/7/claim', '/me/missionsList', false],
  ['/me/missions', '/me/missions/7', false],
  ['/users/7/follow', '/me/friends', true],
])('a change of %s concerns %s: %s', (write, read, does) => {
  expect(canAffect(write, read)).toBe(does)
})

test('a write that may be lost causes no further reads', async () => {
  let reads = 0
  await readAfterWrites('/me', async () => {
    reads++
    // `true` switches off the rule for addresses above, by which this write would concern `/me`.
    await trackWrite('/me/presence', async () => {}, true)
  })
  expect(reads).toBe(1)
})
