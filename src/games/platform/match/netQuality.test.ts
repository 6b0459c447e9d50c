import { beforeEach, expect, test } from 'vitest'
import { noteRecovery, noteRtt, useNetQuality } from './netQuality'

beforeEach(() => useNetQuality.setState({ rtt: 0, slow: false }))
const now = () => useNetQuality.getState()

test('a connection becomes slow above 1200 ms, and stays slow until it is below 700 ms', () => {
  const steps: [ms: number, failed: boolean, rtt: number, slow: boolean][] = [
    [3000, false, 3000, true],
    [500, false, 2175, true],
    [0, false, 1457, true],
    [0, false, 976, true],
    [0, false, 654, false],
    [1800, false, 1032, false],
    [20, true, 2011, true],
  ]
  for (const [ms, failed, rtt, slow] of steps) {
    noteRtt(ms, failed)
    expect(now()).toEqual({ rtt, slow })
  }
})

test('the slow state ends as soon as the connection recovers, not after many more responses', () => {
  noteRtt(0, true)
  noteRecovery(2000)
  expect(now()).toEqual({ rtt: 2000, slow: true })
  noteRecovery(300)
  expect(now()).toEqual({ rtt: 300, slow: false })
  noteRecovery()
  expect(now()).toEqual({ rtt: 300, slow: false })
})
