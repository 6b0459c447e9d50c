import { readFileSync } from 'node:fs'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { syncSession } from '#/app/session/sessionSync'
import { apiRequest, type WriteOptions } from '#/core/net/request/apiClient'
import { setSocketId } from '#/core/net/request/socketId'
import { storeTokens } from '#/core/session/tokens'
import { release } from './release'

const SETTINGS = {
  VITE_API_HOST: 'api.example.com',
  VITE_REALTIME_HOST: 'live.example.com',
  VITE_REALTIME_KEY: '0123456789abcdef0123',
  VITE_ASSET_CDN: 'assets.example.com',
  VITE_TILES_URL: 'https://tiles.example.com/world.json',
  VITE_ADIVERY_REWARDED: '5e1c7a52-0f4e-4d0b-9a43-7c2f6a1b9d01',
  VITE_ADIVERY_INTERSTITIAL: '5e1c7a52-0f4e-4d0b-9a43-7c2f6a1b9d02',
  VITE_PARTNER_SITE: 'https://partner.example.com',
}
const configureRelease = (mode = 'production') => (release().config as (config: object, env: { mode: string }) => void)({}, { mode })

beforeEach(() => {
  for (const [name, value] of Object.entries(SETTINGS)) vi.stubEnv(name, value)
  return () => vi.unstubAllEnvs()
})

test('a release without a required setting isn’t built', () => {
  expect(configureRelease).not.toThrow()
  for (const name of Object.keys(SETTINGS)) {
    vi.stubEnv(name, '')
    expect(() => configureRelease()).toThrow(name)
    vi.stubEnv(name, SETTINGS[name as keyof typeof SETTINGS])
  }
  vi.unstubAllEnvs()
  expect(() => configureRelease('trial')).not.toThrow()
})

test.each([
  ['VITE_API_HOST', 'https://api.example.com'],
  ['VITE_REALTIME_HOST', 'live.example.com/'],
  ['VITE_REALTIME_KEY', 'abc'],
  ['VITE_TILES_URL', 'tiles.example.com/world.json'],
  ['VITE_CHANNEL', 'bazar'],
])('the build refuses %s with the value "%s" and says why', (name, value) => {
  vi.stubEnv(name, value)
  for (const mode of ['production', 'trial']) expect(() => configureRelease(mode)).toThrow(`${name} is`)
})

test('the build refuses a misspelt setting', () => {
  vi.stubEnv('VITE_CHANEL', 'bazaar')
  expect(() => configureRelease()).toThrow('VITE_CHANEL')
})

/** Browsers allow these in any request. */
const ALWAYS_ALLOWED = ['accept', 'accept-language']

test('the README names the headers and methods that the API must allow', async () => {
  const sent = new Set<string>()
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('location', new URL('https://localhost'))
  vi.stubGlobal('fetch', async (_: string, { headers }: RequestInit) => {
    for (const [name] of new Headers(headers)) sent.add(name)
    return new Response('{}')
  })
  await syncSession()
  await storeTokens({ token: 'a', refresh_token: 'b' })
  setSocketId('1.1')
  await apiRequest('/', { method: 'POST', json: {}, fireAndForget: true })
  const methods: Record<WriteOptions['method'] | 'GET', true> = { GET: true, POST: true, PUT: true, PATCH: true, DELETE: true }

  const readme = readFileSync('README.md', 'utf8')
  const allowed = (what: string) => new RegExp(`Access-Control-Allow-${what}. \\| \`(.+)\``).exec(readme)?.[1]?.split(', ')
  expect(allowed('Headers')?.map((name) => name.toLowerCase())).toEqual([...sent].filter((name) => !ALWAYS_ALLOWED.includes(name)).sort())
  expect(allowed('Methods')).toEqual(Object.keys(methods))
})
