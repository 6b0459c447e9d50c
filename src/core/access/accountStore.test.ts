import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { noteServerTime } from '#/core/clock/serverClock'
import { openWarnings } from './accountNotices'
import { type AccountNotice, activeSanction, activeSanctions, type Sanction, useAccountStore } from './accountStore'

const sanction = (id: number, fields: Partial<Sanction> = {}): Sanction => ({
  id,
  scope: 'post',
  reason: 'spam',
  startsAt: 0,
  endsAt: null,
  ...fields,
})

test.each<[string, Sanction[], number | undefined]>([
  ['for all scopes', [sanction(1, { scope: 'all' })], 1],
  ['for another scope', [sanction(1, { scope: 'game' })], undefined],
  ['not started yet', [sanction(1, { startsAt: 101 })], undefined],
  ['just ended', [sanction(1, { endsAt: 100 })], undefined],
  ['lifted', [sanction(1, { revokedAt: 50 })], undefined],
  ['the one that ends last', [sanction(1, { endsAt: 200 }), sanction(2, { endsAt: 300 }), sanction(3, { endsAt: 300 })], 2],
  ['the open-ended one', [sanction(1), sanction(2, { endsAt: 900 })], 1],
])('the active sanction: %s', (_, sanctions, id) => expect(activeSanction(sanctions, 'post', 100)?.id).toBe(id))

const account = () => useAccountStore.getState()
beforeEach(() => account().clear())

test('the server’s data replaces the fields that it contains', () => {
  const banned = { at: 0, reason: 'spam', until: null, appealToken: null }
  account().hydrate({ sanctions: [sanction(1)], banned })
  account().hydrate({ sanctions: null, notices: [] })
  expect(account()).toMatchObject({ sanctions: [{ id: 1 }], banned })
  account().hydrate({ sanctions: [], banned: null })
  expect(account()).toMatchObject({ sanctions: [], banned: null })
})

test('a ban ends at its time, even while the app is open', () => {
  vi.useFakeTimers()
  const days = 30 * 24 * 60 * 60_000
  account().setBanned({ at: 0, reason: 'spam', until: Date.now() + days, appealToken: null })
  vi.advanceTimersByTime(days - 1)
  expect(account().banned).not.toBeNull()
  vi.advanceTimersByTime(1)
  expect(account().banned).toBeNull()
  vi.useRealTimers()
})

test('listeners are called when a restriction ends', () => {
  vi.useFakeTimers()
  const ends = [2, 1].map((hours) => Date.now() + hours * 60 * 60_000)
  account().hydrate({ sanctions: ends.map((endsAt, id) => sanction(id, { endsAt })) })
  const seen: number[] = []
  const stop = useAccountStore.subscribe(({ sanctions }) => seen.push(activeSanctions(sanctions).length))
  vi.advanceTimersByTime(2 * 60 * 60_000)
  expect(seen).toEqual([1, 0])
  stop()
  vi.useRealTimers()
})

test('warnings stay open until they are read, the oldest first', () => {
  const notice = (id: number, fields: Partial<AccountNotice> = {}) => ({ id, kind: 'warning', createdAt: id, ...fields })
  account().hydrate({ notices: [notice(4, { clearedAt: 9 }), notice(3, { kind: 'news' }), notice(2), notice(1)] })
  expect(openWarnings(account().notices).map(({ id }) => id)).toEqual([1, 2])
  account().ack(1)
  expect(openWarnings(account().notices).map(({ id }) => id)).toEqual([2])
  expect(account().notices.at(-1)).toMatchObject({ id: 1, seenAt: expect.any(Number) })
})

test('a sanction ends by the server’s clock, even on a phone that is a day behind', () => {
  const day = 24 * 60 * 60_000
  onTestFinished(() => noteServerTime(Date.now(), 0))
  noteServerTime(Date.now() + day, 0)
  expect(activeSanction([sanction(1, { endsAt: Date.now() + day / 2 })], 'post')).toBeNull()
})
