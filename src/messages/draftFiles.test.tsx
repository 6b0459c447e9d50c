import { expect, test, vi } from 'vitest'
import type { MicTake } from '#/core/media/micRecorder'
import { useSessionStore } from '#/core/session/sessionStore'
import { openDatabase } from '#/core/storage/openDatabase'
import { persistDraftFiles } from './draftFiles'
import { changeUncheckedPhotos, saveRecording, useDrafts } from './draftsStore'

const take: MicTake = { src: 'blob:old', blob: new Blob(['voice']), duration: 3, peaks: [0.5] }
const photo = { src: 'data:,photo', w: 3, h: 4 }
const shown = () => {
  const { takes, unchecked } = useDrafts.getState()
  return { take: takes[7], photos: unchecked[7] }
}

test('a recording and a photo are stored until they are sent, and the next start brings them back to their user', async () => {
  const database = openDatabase('kv-takes', 'takes')
  const stored = async (count: number) => {
    await vi.waitFor(async () => expect(await database.read()).toHaveLength(count))
    return database.read()
  }
  useSessionStore.setState({ userId: '1' })
  // Recorded while the app was still starting.
  saveRecording(7, take)
  await persistDraftFiles()
  await stored(1)
  changeUncheckedPhotos(8, () => [{ ...photo, isChecking: true }])
  await stored(2)
  changeUncheckedPhotos(7, () => [{ ...photo, isChecking: true }])
  changeUncheckedPhotos(8, () => [])
  const entries = await stored(1)
  saveRecording(7, null)
  changeUncheckedPhotos(7, () => [])
  await stored(0)

  await database.write(entries)
  // Chosen before the stored ones were read.
  const newPhoto = { src: 'data:,new', w: 1, h: 1 }
  changeUncheckedPhotos(7, () => [newPhoto])
  await database.write(entries)
  await persistDraftFiles()
  expect(shown()).toEqual({
    take: { src: expect.not.stringContaining('old'), blob: expect.any(Blob), duration: 3, peaks: [0.5] },
    photos: [photo, newPhoto],
  })
  expect(await shown().take!.blob.text()).toBe('voice')

  useDrafts.setState({ takes: {}, unchecked: {} })
  await stored(0)
  await database.write(entries)
  useSessionStore.setState({ userId: '2' })
  await persistDraftFiles()
  expect(shown()).toEqual({ take: undefined, photos: undefined })
  await stored(0)
})

test('what is sent while the stored files are read again doesn’t come back', async () => {
  useSessionStore.setState({ userId: '1' })
  await persistDraftFiles()
  saveRecording(7, take)
  changeUncheckedPhotos(7, () => [{ ...photo, isChecking: true }])
  const restored = persistDraftFiles()
  saveRecording(7, null)
  changeUncheckedPhotos(7, () => [])
  await restored
  expect(shown()).toEqual({ take: undefined, photos: [] })
})
