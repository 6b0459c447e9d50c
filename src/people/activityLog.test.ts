import { expect, test } from 'vitest'
import { logActivity, useActivityLog } from './activityLog'

test('the activity log keeps the latest 300 entries, each with a unique id', () => {
  for (let at = 0; at <= 300; at++) logActivity({ kind: 'follow', subject: '', at })
  const { entries } = useActivityLog.getState()
  expect([entries.length, entries[0]!.at, entries.at(-1)!.at, new Set(entries.map(({ id }) => id)).size]).toEqual([300, 300, 1, 300])
})
