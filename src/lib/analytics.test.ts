/*
 * Checks which event values compile, and that accepted ones reach the sink.
 */
import { expect, test, vi } from 'vitest'
import { codeWord, setAnalyticsSink, trackEvent } from './analytics'

test('the analytics company gets only coded values, because others don’t compile', () => {
  const sink = vi.fn()
  setAnalyticsSink(sink)
  // The annotation is needed: an inferred literal type would compile, and the expected error below
  // would be missing.
  const typed: string = 'what somebody has typed'
  // @ts-expect-error
  trackEvent('account_delete', { reason: 'other', note: typed })
  trackEvent('post_promote', { plan: codeWord('d1'), hours: 24, upgrade: false })
  expect(sink).toHaveBeenLastCalledWith('post_promote', { plan: 'd1', hours: 24, upgrade: false })
  setAnalyticsSink(null)
})
