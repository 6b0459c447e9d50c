import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => {
  entries.clear()
  vi.resetModules()
})

const store = (name: string, state: object, version = 0) => entries.set(name, JSON.stringify({ state, version }))

test('no position survives a restart, though the question does', async () => {
  store('kv.myLocation', { at: [51.4, 35.7], asked: true })
  const { useMyLocation } = await import('./myLocation')
  expect(useMyLocation.getState()).toMatchObject({ at: null, asked: true, state: 'idle' })
  expect(entries.get('kv.myLocation')).not.toContain('51.4')
})

test('blocked people stay blocked, and the server’s lists only add', async () => {
  store('kv.blocks', { ids: [1] })
  const { useBlocksStore, isBlockedOrMuted } = await import('./blocksStore')
  useBlocksStore.getState().absorb({ block: [1, 2], mute: [3] })
  const { ids, muted } = useBlocksStore.getState()
  expect([ids, muted]).toEqual([[1, 2], [3]])
  expect([1, 3, 4].map((id) => isBlockedOrMuted(ids, muted, id))).toEqual([true, true, false])
})

test('the log keeps the latest 300 entries, each with an id of its own', async () => {
  const { logActivity, useActivityLog } = await import('./activityLog')
  for (let at = 0; at <= 300; at++) logActivity({ kind: 'follow', subject: '', at })
  const { entries: kept } = useActivityLog.getState()
  expect([kept.length, kept[0]!.at, kept.at(-1)!.at, new Set(kept.map(({ id }) => id)).size]).toEqual([300, 300, 1, 300])
})
