import { expect, test } from 'vitest'
import { evaluateAdsConfig } from './adsConfig'

const slot = { enabled: true, chain: ['house'], hours: {}, share: 100, reward: null, params: {} }

test.each([
  { place: 'always on', doc: slot, on: true },
  { place: 'switched off', doc: { ...slot, enabled: false }, on: false },
  { place: 'without an ad network', doc: { ...slot, chain: [] }, on: false },
  { place: 'off at this hour', doc: { ...slot, hours: { 3: false } }, on: false },
  { place: 'off at another hour', doc: { ...slot, hours: { 4: false } }, on: true },
  { place: 'for a share of users that includes this one', doc: { ...slot, share: 51 }, on: true },
  { place: 'for a share of users that excludes this one', doc: { ...slot, share: 50 }, on: false },
  { place: 'with incomplete data', doc: { enabled: true }, on: false },
  { place: 'with invalid data', doc: 7, on: false },
])('an ad slot $place: enabled is $on', ({ doc, on }) => {
  expect(evaluateAdsConfig({ slots: { it: doc } }, 3, () => 0.5).enabled.it).toBe(on)
})

test('rewards and parameters are included, and without a document all is empty', () => {
  const doc = { slots: { it: { ...slot, reward: { dailyCap: 3, amount: 50 }, params: { cooldownSec: 9 } } } }
  expect(evaluateAdsConfig(doc, 3)).toMatchObject({ rewards: { it: { dailyCap: 3, reward: 50 } }, params: { it: { cooldownSec: 9 } } })
  expect(evaluateAdsConfig(null, 3)).toEqual({ enabled: {}, rewards: {}, params: {} })
})
