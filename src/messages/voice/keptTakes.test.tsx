import { expect, test, vi } from 'vitest'
import type { MicTake } from '#/core/media/micRecorder'
import { useSessionStore } from '#/core/net/sessionStore'
import { openDatabase } from '#/lib/openDatabase'
import { keepTake, useDrafts } from '#/messages/draftsStore'
import { keepTakes } from './keptTakes'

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
  keepTake(7, take)
  await keepTakes()
  const entries = await stored(1)
  keepTake(7, null)
  await stored(0)

  await database.write(entries)
  await keepTakes()
  expect(shown()).toMatchObject({ duration: 3, peaks: [0.5] })
  expect(shown()!.src).not.toBe('blob:old')
  expect(await shown()!.blob.text()).toBe('voice')

  useDrafts.setState({ takes: {} })
  await stored(0)
  await database.write(entries)
  useSessionStore.setState({ userId: '2' })
  await keepTakes()
  expect(shown()).toBeUndefined()
  await stored(0)
})
