import { expect, test, vi } from 'vitest'
import { sendBeforeLeaving } from '#/core/session/leaving'
import { UNSENT_DATA } from './unsentData'

test('if the code that counts unsent data fails to load, the user is told that there may be more', async () => {
  const loads = UNSENT_DATA.map((entry) => vi.spyOn(entry, 'load').mockResolvedValue({ called: 'leave.drafts', count: () => 0 }))
  expect(await sendBeforeLeaving()).toEqual([])
  loads[0]!.mockRejectedValue(new TypeError('Failed to fetch dynamically imported module'))
  loads[1]!.mockResolvedValue({ called: 'leave.blocks', count: () => 2 })
  expect(await sendBeforeLeaving()).toEqual([
    { called: 'leave.blocks', n: 2 },
    { called: 'leave.unseen', n: 1 },
  ])
})
