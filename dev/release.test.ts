/*
 * Calls the plugin's `config` hook directly, with settings stubbed into the environment, and
 * checks for which settings and modes it throws.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { release } from './release'

const SETTINGS = {
  VITE_API_HOST: 'api.example.com',
  VITE_REALTIME_HOST: 'live.example.com',
  VITE_REALTIME_KEY: '0123456789abcdef0123',
  VITE_ASSET_CDN: 'assets.example.com',
  VITE_TILES_URL: 'https://tiles.example.com/world.json',
}
const begin = (mode = 'production') => (release().config as (config: object, env: { mode: string }) => void)({}, { mode })

beforeEach(() => {
  for (const [name, value] of Object.entries(SETTINGS)) vi.stubEnv(name, value)
  // Vitest runs the returned function after each test, so no stub reaches the next one.
  return () => vi.unstubAllEnvs()
})

test('a release without the address of a required service isn’t built', () => {
  expect(begin).not.toThrow()
  for (const name of Object.keys(SETTINGS)) {
    // An empty value counts as missing, and the stub takes precedence over env files that
    // `loadEnv` reads.
    vi.stubEnv(name, '')
    expect(() => begin()).toThrow(name)
    vi.stubEnv(name, SETTINGS[name as keyof typeof SETTINGS])
  }
  // The check for missing settings applies to `production` alone, so `trial` passes with the stubs
  // gone.
  vi.unstubAllEnvs()
  expect(() => begin('trial')).not.toThrow()
})

test.each([
  ['VITE_API_HOST', 'https://api.example.com'],
  ['VITE_REALTIME_HOST', 'live.example.com/'],
  ['VITE_REALTIME_KEY', 'abc'],
  ['VITE_TILES_URL', 'tiles.example.com/world.json'],
  ['VITE_CHANNEL', 'bazar'],
])('the build refuses %s with the value "%s" and says why', (name, value) => {
  vi.stubEnv(name, value)
  for (const mode of ['production', 'trial']) expect(() => begin(mode)).toThrow(`${name} is`)
})
