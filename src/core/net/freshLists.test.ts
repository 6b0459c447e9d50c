import { afterEach, expect, test, vi } from 'vitest'
import { routes } from '../../../dev/server/routes'
import { CHANGED_BY, changing, reading } from './freshLists'

afterEach(() => void vi.useRealTimers())

const LIST = '/me/notifications?limit=40'
const CHANGE = '/me/notifications/7'

test('a list that changes during a read is read again', async () => {
  let reads = 0
  await reading(LIST, async () => {
    if (!reads++) await changing(CHANGE, async () => {})
  })
  expect(reads).toBe(2)
  reads = 0
  await reading(LIST, async () => {
    reads++
    await changing('/me/tickets/7/close', async () => {})
  })
  expect(reads).toBe(1)
})

test('a read waits for an earlier pending change, but not for one that hangs', async () => {
  let arrive = () => {}
  const come = new Promise<void>((resolve) => {
    arrive = resolve
  })
  const telling = changing(CHANGE, () => come)
  let reads = 0
  const read = async () => void reads++
  const late = reading(LIST, read)
  await vi.waitFor(() => expect(reads).toBe(1))
  arrive()
  await Promise.all([telling, late])
  expect(reads).toBe(2)

  vi.useFakeTimers()
  void changing(CHANGE, () => new Promise(() => {}))
  const other = reading(LIST, read)
  await vi.advanceTimersByTimeAsync(5000)
  await other
  expect(reads).toBe(4)
})

test('if a repeated read fails or is slow, the first response is used', async () => {
  const changed = async () => void (await changing(CHANGE, async () => {}))
  const answers = ['first', 'second']
  const read = async () => {
    await changed()
    const answer = answers.shift()
    if (!answer) throw new Error('busy')
    return answer
  }
  expect(await reading(LIST, read)).toBe('second')
  await expect(reading(LIST, read)).rejects.toThrow('busy')

  vi.useFakeTimers()
  let reads = 0
  const slow = reading(LIST, async () => {
    await changed()
    return reads++ ? new Promise(() => {}) : 'first'
  })
  await vi.advanceTimersByTimeAsync(3000)
  expect(await slow).toBe('first')
})

/** Endpoints whose stores detect outdated responses themselves. */
const OWN_WAY: Record<string, string> = {
  '/around': 'cards that were answered are never dealt again',
  '/conversations': 'what was chosen for one since it was asked for holds',
  '/conversations/:id': 'as above',
  '/conversations/:id/messages': 'messages have their own order, and changes lie over them',
  '/games': 'no list',
  '/games/matches/:id': 'a match has versions',
  '/games/nard/matches/:id': 'as above',
  '/games/quiz/queue': 'no list',
  '/games/rooms/:id': 'no list',
  '/games/sets': 'what is bought is laid over it',
  '/me': 'settings, photos and the purse each know what was done since',
  '/me/boost': 'no list',
  '/me/missions': 'a claim that was taken since stays taken',
  '/me/referral': 'no list',
  '/me/wallet': 'the purse knows what was spent since',
  '/posts/:id': 'a record knows when it was asked for, and what was done lies over it',
  '/posts/:id/promotion': 'no list',
  '/style': 'what is worn lies over it',
  '/wheel': 'a spin brings the wheel along',
}

test('every list with a request that changes it is registered here or detects outdated responses itself', () => {
  const changes = routes.filter(({ method }) => method !== 'GET').map(({ pattern }) => pattern)
  const lists = routes.filter(
    ({ method, pattern }) => method === 'GET' && changes.some((path) => path === pattern || path.startsWith(`${pattern}/`)),
  )
  const address = (pattern: string) => pattern.replace(/:\w+/g, '7')
  const unknown = lists.filter(({ pattern }) => !OWN_WAY[pattern] && !CHANGED_BY.some(([list]) => list.test(address(pattern))))
  expect(unknown.map(({ pattern }) => pattern)).toEqual([])
})
