/*
 * Exercises the drafts store's load, save and remove against databases and a local storage
 * supplied by helpers. What matters is what a load brings back from storage. Since `load` skips
 * ids already in memory, two tests empty the list first, while the other needs it filled.
 */
import { expect, test } from 'vitest'
import { createFileUrl } from '#/core/media/videoFiles'
import { useSessionStore } from '#/core/session/sessionStore'
import { giveLocalStorage } from '../../../dev/localStorage'
import { giveDatabases, startPhone } from '../../../dev/phones'
import { isDraftVideoLost, newDraftId, useDraftsStore } from './draftsStore'

giveDatabases()
const entries = giveLocalStorage()

test('a draft that is deleted while the drafts are loading doesn’t return', () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '1' })
    const { load, save, remove } = useDraftsStore.getState()
    const id = newDraftId()
    await save({ id, at: 1, items: [], caption: 'Hello', tags: [] })
    // `load` notes the drafts in memory before its first await, so it must start before the
    // removal to recognise the deleted id and skip it.
    const loading = load()
    remove(id)
    await loading
    expect(useDraftsStore.getState().drafts).toEqual([])
  }))

test('only the latest drafts keep their videos if all of them would fill the phone', () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '2' })
    const { load, save, remove } = useDraftsStore.getState()
    // Blobs of the same blob take no memory.
    let film = new Blob([new Uint8Array(2 ** 20)])
    // Seven doublings of 1 MiB give 128 MiB: two films (256) fit into the limit of 300 MiB, three
    // (384) don't.
    for (let k = 0; k < 7; k++) film = new Blob([film, film])
    const saveFilm = (id: string, at: number, auto?: true) =>
      save({ id, at, auto, items: [{ id: `item ${id}`, kind: 'video', cover: '', url: createFileUrl(film) }], caption: '', tags: [] })
    const withVideos = async () => {
      useDraftsStore.setState({ drafts: [] })
      await load()
      return useDraftsStore.getState().drafts.flatMap((draft) => (isDraftVideoLost(draft) ? [] : draft.id))
    }
    await saveFilm('d1', 1)
    await saveFilm('unfinished', 2, true)
    await saveFilm('d3', 3)
    // The app's own draft is left out of the total, so only d3 and d1 count, 256 MiB.
    expect(await withVideos()).toEqual(['d3', 'unfinished', 'd1'])
    await saveFilm('d4', 4)
    // With d4 the total reaches 384 MiB at d1, the oldest, which loses its film.
    expect(await withVideos()).toEqual(['d4', 'd3', 'unfinished'])
    remove('d3')
    await saveFilm('d5', 5)
    expect(await withVideos()).toEqual(['d5', 'd4', 'unfinished'])
    // A video that was removed from its draft no longer takes the room of others.
    await save({ id: 'd5', at: 6, items: [], caption: 'Only text', tags: [] })
    await saveFilm('d7', 7)
    // d5 is listed because it has no video item left to lose. If its film still counted, d4 would
    // exceed the limit.
    expect(await withVideos()).toEqual(['d7', 'd5', 'd4', 'unfinished'])
  }))

test('drafts that an earlier version of the app has stored are moved to the database', () =>
  startPhone().runOnPhone(async () => {
    useSessionStore.setState({ userId: '1' })
    const draft = { id: 'd1', at: 1, kind: 'photo', cover: 'data:,', caption: 'Tea', tags: [] }
    entries.set('kv.drafts', JSON.stringify({ state: { drafts: [draft] }, version: 0 }))
    // The first run imports the draft, and the second must find it in the database.
    for (const run of ['first', 'second']) {
      useDraftsStore.setState({ drafts: [] })
      await useDraftsStore.getState().load()
      const items = [{ id: 'd1', kind: 'photo', cover: 'data:,' }]
      expect(useDraftsStore.getState().drafts, run).toMatchObject([{ id: 'd1', at: 1, caption: 'Tea', items }])
      expect(entries.has('kv.drafts')).toBe(false)
    }
  }))
