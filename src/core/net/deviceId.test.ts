import { beforeEach, expect, test, vi } from 'vitest'

const entries = new Map<string, string>()
const getId = vi.fn()
vi.mock('#/core/device/nativeShell', () => ({ nativePlugin: (name: string) => (name === 'Device' ? { getId } : null) }))
vi.stubGlobal('localStorage', {
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => entries.set(key, value),
})

/** Simulates a new start of the app. */
async function getDeviceId() {
  vi.resetModules()
  return (await import('./deviceId')).getDeviceId()
}
beforeEach(() => entries.clear())

test('the phone’s own id is lower-cased and not stored', async () => {
  getId.mockResolvedValue({ identifier: 'AB12' })
  expect(await getDeviceId()).toEqual({ id: 'ab12', stable: true })
  expect(entries.has('kv.device')).toBe(false)
})

test('without a phone id, the app generates and stores one', async () => {
  getId.mockRejectedValue(new Error('refused'))
  const made = await getDeviceId()
  expect(made).toEqual({ id: expect.stringMatching(/./), stable: false })
  expect(await getDeviceId()).toEqual(made)
})
