import { expect, test } from 'vitest'
import type { Bootstrap } from '#/core/net/bootstrapStore'
import { updateFromBootstrap } from './updateDecision'

const bundle = { id: '2.1.0+3', url: 'https://cdn.example/3.zip', sha256: 'a'.repeat(64), size: 9, min_native: 4_201_000 }
const version = { latest: '2.2.0', build: 4_300_000, min_build: 4_000_000 }

/** For the running app: 2.1.0, build 4201000, bundle 2.1.0+2. */
test.each<[string, Bootstrap, string]>([
  ['a build below the lowest, whatever bundle there is', { version: { ...version, min_build: 4_250_000 }, bundle }, 'blocked'],
  ['a new bundle before a new native build', { version, bundle }, 'bundle'],
  ['the running bundle', { version, bundle: { ...bundle, id: '2.1.0+2' } }, 'store'],
  ['a bundle for another native version', { version, bundle: { ...bundle, id: '2.2.0+3' } }, 'store'],
  ['a bundle that needs a newer native build', { version, bundle: { ...bundle, min_native: 4_300_000 } }, 'store'],
  ['a bundle over plain http', { bundle: { ...bundle, url: 'http://cdn.example/3.zip' } }, 'none'],
  ['a digest of 63 digits', { bundle: { ...bundle, sha256: 'a'.repeat(63) } }, 'none'],
  ['a lowest build above the newest', { version: { ...version, min_build: 4_400_000 } }, 'none'],
  ['a newest build without a name', { version: { build: 4_300_000 } }, 'none'],
  ['nothing', { bundle: null }, 'none'],
])('%s', (_, payload, kind) => {
  expect(updateFromBootstrap(payload).kind).toBe(kind)
})
