/*
 * Checks the time calculations of a boost with fixed times, so the results don't depend on the
 * clock.
 */
import { expect, test } from 'vitest'
import type { Translate } from '#/core/i18n/hooks'
import { translate } from '#/core/i18n/translate'
import { boostProgress, msToNextTick } from './boostLive'
import { boostMinutesLeft, formatBoostSpan } from './boostTime'

const MINUTE = 60_000
const t = ((key, values) => translate('en', key, values)) as Translate

test('started minutes count as full ones, and durations are shown in hours and minutes', () => {
  // With 1000 as now, an end at 1001 leaves 1 ms, which counts as a full minute. An end in the
  // past gives 0.
  expect([null, 5, 1000, 1001, 1000 + MINUTE + 1].map((end) => boostMinutesLeft(end, 1000))).toEqual([0, 0, 0, 1, 2])
  expect([59, 60, 90].map((minutes) => formatBoostSpan(minutes, String, t))).toEqual(['59 min', '1 hr', '1 hr 30 min'])
})

test('the progress of a boost is known even without its start or end', () => {
  const now = 100 * MINUTE
  expect(boostProgress(null, now + 30 * MINUTE, now)).toEqual({ elapsed: 30 * MINUTE, span: 60 * MINUTE })
  // A span of 30 seconds is raised to one minute.
  expect(boostProgress(now, now + 30_000, now).span).toBe(MINUTE)
  expect(boostProgress(null, null, now)).toEqual({ elapsed: 22 * MINUTE, span: 60 * MINUTE })
})

// At 31,999 ms the next tick is due at 32,000, and the wait of 1 ms is raised to 400.
test.each([
  [0, 2500],
  [2500, 5500],
  [14_000, 18_000],
  [31_999, 400],
])('%i ms after the start of a boost, its sheet updates again in %i ms', (elapsed, wait) => {
  expect(msToNextTick(elapsed)).toBe(wait)
})
