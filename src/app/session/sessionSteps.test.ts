/*
 * Runs two steps side by side to check that a retry concerns only the failed one.
 */
import { expect, test, vi } from 'vitest'
import { giveBrowser } from '../../../dev/browser'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { Me } from './parseMe'
import { runSteps } from './sessionSteps'

const page = giveBrowser()
standInForTests()
const me = {} as Me

test('a failed step is repeated, and one that is still waiting for its response isn’t started twice', async () => {
  const slow = vi.fn(() => new Promise(() => {}))
  const failing = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
  // Not awaited, because `slow` never settles.
  void runSteps(me, [slow])
  await runSteps(me, [failing])
  // Coming online triggers the retry, so the test doesn't depend on its delay.
  page.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(failing).toHaveBeenCalledTimes(2))
  expect(slow).toHaveBeenCalledOnce()
})
