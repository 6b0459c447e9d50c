/*
 * Each row gives the flags, the badge in lists and the badge on profiles. The two differ only
 * where a verified photo is the sole flag.
 */
import { expect, test } from 'vitest'
import { profileSealOf, sealOf } from './seal'

test.each([
  [{ official: true, staff: true }, 'account', 'account'],
  [{ staff: true, photo_verified: true }, 'admin', 'admin'],
  [{ good: true, photo_verified: true }, 'good', 'good'],
  [{ photo_verified: true }, 'photo', null],
  [{ official: false }, null, null],
  [undefined, null, null],
])('%o has the badge %s, and %s if verified photos don’t count', (flags, seal, bare) => {
  expect(sealOf(flags)).toBe(seal)
  expect(profileSealOf(flags)).toBe(bare)
})
