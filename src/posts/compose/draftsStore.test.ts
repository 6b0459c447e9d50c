import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { giveDatabases, startPhone } from '../../../dev/phones'
import { newDraftId, useDraftsStore } from './draftsStore'

giveDatabases()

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
