import { expect, onTestFinished, test, vi } from 'vitest'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { followInvite, resumeInvite } from './followInvite'
import { useInviteStore } from './inviteStore'

test('a link that starts the app asks about its code only once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  useInviteStore.setState({ hydratedAt: 1, canRedeem: true, code: 'MINE7' })
  void followInvite('XY99', true)
  await vi.advanceTimersByTimeAsync(1000)
  resumeInvite()
  await vi.advanceTimersByTimeAsync(1500)
  expect(useLinkQuestion.getState().invite).toBe('XY99')

  useLinkQuestion.setState({ invite: null })
  await vi.advanceTimersByTimeAsync(200_000)
  expect(useLinkQuestion.getState().invite).toBeNull()
})
