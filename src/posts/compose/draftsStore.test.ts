import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { giveLocalStorage } from '../../../dev/localStorage'
import { giveDatabases, startPhone } from '../../../dev/phones'
import { newDraftId, useDraftsStore } from './draftsStore'

giveDatabases()
const entries = giveLocalStorage()

test('a draft that is deleted while the drafts are loading doesn’t return', () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '1' })
    const { load, save, remove } = useDraftsStore.getState()
    const id = newDraftId()
    await save({ id, at: 1, items: [], caption: 'Hello', tags: [] })
    const loading = load()
    remove(id)
    await loading
    expect(useDraftsStore.getState().drafts).toEqual([])
  }))

test('drafts that an earlier version of the app has stored are moved to the database', () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '1' })
    const draft = { id: 'd1', at: 1, kind: 'photo', cover: 'data:,', caption: 'Tea', tags: [] }
    entries.set('kv.drafts', JSON.stringify({ state: { drafts: [draft] }, version: 0 }))
    for (const run of ['first', 'second']) {
      useDraftsStore.setState({ drafts: [] })
      await useDraftsStore.getState().load()
      const items = [{ id: 'd1', kind: 'photo', cover: 'data:,' }]
      expect(useDraftsStore.getState().drafts, run).toMatchObject([{ id: 'd1', at: 1, caption: 'Tea', items }])
      expect(entries.has('kv.drafts')).toBe(false)
    }
  }))
