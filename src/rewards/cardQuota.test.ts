import { expect, test } from 'vitest'
import { quotaOf, rollQuota } from './cardQuota'

test('an unlimited quota needs no end time; any other quota without one is invalid', () => {
  const quota = { limit: 12, used: 3, extra: 0, unlimited: true, remaining: null, resets_at: null }
  const read = quotaOf({ quota })!
  expect(read).toMatchObject({ unlimited: true, remaining: null, used: 3 })
  expect(rollQuota(read, Date.now())).toEqual(read)
  expect(quotaOf({ quota: { ...quota, unlimited: false } })).toBeNull()
})
