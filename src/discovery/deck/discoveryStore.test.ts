import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => {
  entries.clear()
  vi.resetModules()
})
const read = () => import('./discoveryStore')

test.each([
  ['a city', { mode: 'city', cityId: 'shiraz' }, { mode: 'city', cityId: 'shiraz' }],
  ['the user’s position, which isn’t stored', { mode: 'nearby', at: [51.4, 35.7] }, { mode: 'country' }],
] as const)('after a restart: %s', async (_, scope, after) => {
  const { useDiscoveryStore } = await read()
  useDiscoveryStore.getState().setScope(scope)
  vi.resetModules()
  expect((await read()).useDiscoveryStore.getState().scope).toEqual(after)
})

test('nearby means within 50 km, and an unknown city shows the whole country', async () => {
  const { inScope, scopeCenter } = await read()
  const nearby = { mode: 'nearby', at: [0, 0] } as const
  const degrees = (km: number) => km / 111.3195
  expect(inScope({ at: [degrees(49.9), 0] }, nearby)).toBe(true)
  expect(inScope({ at: [degrees(50.1), 0] }, nearby)).toBe(false)
  expect(inScope({ at: null }, nearby)).toBe(false)
  expect(scopeCenter({ mode: 'city', cityId: 'atlantis' })).toEqual(scopeCenter({ mode: 'country' }))
})
