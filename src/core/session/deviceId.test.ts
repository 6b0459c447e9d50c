/*
 * Checks which id `getDeviceId` chooses, with a simulated plugin and a `localStorage` backed by a
 * map. The map outlives the simulated starts, as real storage would, and is emptied before each
 * test.
 */
import { beforeEach, expect, test, vi } from 'vitest'

const entries = new Map<string, string>()
const getId = vi.fn()
// Vitest moves this call to the top of the file. The factory can still use `getId`, because it
// runs only at the later dynamic import.
vi.mock('#/core/device/nativeShell', () => ({ nativePlugin: (name: string) => (name === 'Device' ? { getId } : null) }))
vi.stubGlobal('localStorage', {
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => entries.set(key, value),
})

/** Simulates a new start of the app. */
async function getDeviceId() {
  // `loadOnce` keeps its result in the module, so without a reset the second start would return
  // the remembered id and never read the storage.
  vi.resetModules()
  return (await import('./deviceId')).getDeviceId()
}
beforeEach(() => entries.clear())

test('the phone’s own id is lower-cased and not stored', async () => {
  getId.mockResolvedValue({ identifier: 'AB12' })
  expect(await getDeviceId()).toEqual({ id: 'ab12', stable: true })
  expect(entries.has('kv.device')).toBe(false)
})

test.each([
  ['refuses', () => Promise.reject(new Error('refused'))],
  ['never answers', () => new Promise(() => {})],
])('if the phone %s, the app generates and stores an id', async (_, answer) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  getId.mockImplementation(answer)
  const made = getDeviceId()
  await vi.waitFor(async () => {
    // A phone that never answers is given up after pauses of 8 and 2 seconds, so the clock is
    // moved on repeatedly until the id is stored.
    await vi.advanceTimersByTimeAsync(1000)
    expect(entries.has('kv.device')).toBe(true)
  })
  vi.useRealTimers()
  expect(await made).toEqual({ id: entries.get('kv.device'), stable: false })
  getId.mockRejectedValue(new Error('refused'))
  expect(await getDeviceId()).toEqual(await made)
})
