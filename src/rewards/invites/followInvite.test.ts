import { expect, onTestFinished, test, vi } from 'vitest'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { followInvite, resumeInvite } from './followInvite'
import { useInviteStore } from './inviteStore'
import { useReferralStore } from './referralStore'

test('a link that starts the app asks about its code only once', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  useInviteStore.setState({ hydratedAt: 1, canRedeem: true, code: 'MINE7' })
  void followInvite('XY99', { opensPage: true })
  await vi.advanceTimersByTimeAsync(1000)
  const isStillHere = guardNavigation()
  resumeInvite()
  await vi.advanceTimersByTimeAsync(9500)
  expect(useLinkQuestion.getState().invite).toBe('XY99')
  // A friend's table that loads slowly still opens, because the question has come by itself.
  await vi.advanceTimersByTimeAsync(5000)
  expect([useSheetQueue.getState().current, isStillHere()]).toEqual(['invite', true])

  useLinkQuestion.setState({ invite: null })
  await vi.advanceTimersByTimeAsync(200_000)
  expect(useLinkQuestion.getState().invite).toBeNull()
})

test('nobody is asked about the code with which they sign in', () => {
  useInviteStore.setState({ hydratedAt: 1, canRedeem: true, code: 'MINE7' })
  useReferralStore.setState({ code: 'SARA42', unasked: 'SARA42' })
  resumeInvite()
  expect(useReferralStore.getState().unasked).toBeNull()
})
