import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => {
  entries.clear()
  vi.resetModules()
})

const store = (name: string, state: object, version = 0) => entries.set(name, JSON.stringify({ state, version }))

test('the position isn’t restored after a restart, but the app remembers that it has asked for it', async () => {
  store('kv.myLocation', { at: [51.4, 35.7], asked: true })
  const { useMyLocation } = await import('./myLocation')
  expect(useMyLocation.getState()).toMatchObject({ at: null, asked: true, state: 'idle' })
  expect(entries.get('kv.myLocation')).not.toContain('51.4')
})

test('the activity log keeps the latest 300 entries, each with a unique id', async () => {
  const { logActivity, useActivityLog } = await import('#/people/activityLog')
  for (let at = 0; at <= 300; at++) logActivity({ kind: 'follow', subject: '', at })
  const { entries: kept } = useActivityLog.getState()
  expect([kept.length, kept[0]!.at, kept.at(-1)!.at, new Set(kept.map(({ id }) => id)).size]).toEqual([300, 300, 1, 300])
})
