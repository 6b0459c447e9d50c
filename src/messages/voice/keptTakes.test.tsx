import { expect, test, vi } from 'vitest'
import type { MicTake } from '#/core/media/micRecorder'
import { useSessionStore } from '#/core/session/sessionStore'
import { openDatabase } from '#/core/storage/openDatabase'
import { saveRecording, useDrafts } from '#/messages/draftsStore'
import { persistRecordings } from './keptTakes'

const take: MicTake = { src: 'blob:old', blob: new Blob(['voice']), duration: 3, peaks: [0.5] }
const shown = () => useDrafts.getState().takes[7]

test('a recording is stored until it is sent, and the next start brings it back to its user', async () => {
  const database = openDatabase('kv-takes', 'takes')
  const stored = async (count: number) => {
    await vi.waitFor(async () => expect(await database.read()).toHaveLength(count))
    return database.read()
  }
  useSessionStore.setState({ userId: '1' })
  // Recorded while the app was still starting.
  saveRecording(7, take)
  await persistRecordings()
  const entries = await stored(1)
  saveRecording(7, null)
  await stored(0)

  await database.write(entries)
  await persistRecordings()
  expect(shown()).toMatchObject({ duration: 3, peaks: [0.5] })
  expect(shown()!.src).not.toBe('blob:old')
  expect(await shown()!.blob.text()).toBe('voice')

  useDrafts.setState({ takes: {} })
  await stored(0)
  await database.write(entries)
  useSessionStore.setState({ userId: '2' })
  await persistRecordings()
  expect(shown()).toBeUndefined()
  await stored(0)
})
