/*
 * Feeds server payloads to the update decision and compares the kind of the result. No shell is
 * read here, so the running app has the versions of this build, and each case changes one or two
 * fields of a valid payload.
 */
import { expect, test } from 'vitest'
import type { Bootstrap } from '#/core/access/bootstrapStore'
import { updateFromBootstrap } from './updateDecision'

/**
 * The minimum equals the running build, so this offer only just qualifies.
 */
const bundle = { id: '2.1.0+3', url: 'https://cdn.example/3.zip', sha256: 'a'.repeat(64), size: 9, min_native: 4_201_000 }
/**
 * The running build 4201000 lies between the minimum and the newest one. A case that drops the
 * bundle therefore falls through to "store", or to "none" if it has no version.
 */
const version = { latest: '2.2.0', build: 4_300_000, min_build: 4_000_000 }

/** For the running app: 2.1.0, build 4201000, bundle 2.1.0+2. */
test.each<[string, Bootstrap, string]>([
  [
    'a build below the minimum is blocked, whatever bundle is offered',
    { version: { ...version, min_build: 4_250_000 }, bundle },
    'blocked',
  ],
  ['a new bundle comes before a new native build', { version, bundle }, 'bundle'],
  ['the running bundle isn’t offered again', { version, bundle: { ...bundle, id: '2.1.0+2' } }, 'store'],
  ['a bundle for another native version is ignored', { version, bundle: { ...bundle, id: '2.2.0+3' } }, 'store'],
  ['a bundle that needs a newer native build is ignored', { version, bundle: { ...bundle, min_native: 4_300_000 } }, 'store'],
  ['a bundle over plain HTTP is ignored', { bundle: { ...bundle, url: 'http://cdn.example/3.zip' } }, 'none'],
  ['a bundle whose checksum has 63 digits is ignored', { bundle: { ...bundle, sha256: 'a'.repeat(63) } }, 'none'],
  ['a minimum build above the newest one is ignored', { version: { ...version, min_build: 4_400_000 } }, 'none'],
  ['a new build without a version name is ignored', { version: { build: 4_300_000 } }, 'none'],
  ['nothing', { bundle: null }, 'none'],
])('%s', (_, payload, kind) => {
  expect(updateFromBootstrap(payload).kind).toBe(kind)
})
