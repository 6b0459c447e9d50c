import { hasSession } from '#/core/session/tokens'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { grantRewards } from '#/rewards/grantRewards'
import { refreshAchievements } from '#/rewards/refreshAchievements'
import { claimChallengeStep, loadChallenges } from '../competitionApi'
import { type ChallengePath, type ChallengeStep, PATH_BADGE_METRICS } from './challengePaths'
import { useChallengesStore } from './challengesStore'

/**
 * Claims a step's reward from the server, or on the phone when signed out. `onGiven` runs before the step leaves the open ones. False: not
 * given; null: unknown, and the next tap repeats the request.
 */
export async function claimStep(path: ChallengePath, step: ChallengeStep, onGiven: () => void): Promise<boolean | null> {
  const isTaken = () => step.id in useChallengesStore.getState().claimed
  if (isTaken()) return true
  if (hasSession()) {
    const outcome = await claimChallengeStep(step.id)
    if (!outcome.ok && outcome.why !== 'unsure') return outcome.why === 'claimed'
    if (!outcome.ok) {
      // The response was lost, so the list tells whether the reward was given.
      if (!(await loadChallenges())) return null
      if (!isTaken()) return false
      // Both taps of a double tap succeed.
    } else if (isTaken()) return true
  } else grantRewards(step.reward)
  onGiven()
  useChallengesStore.getState().claim(step.id)
  if (step === path.steps.at(-1)) {
    const metric = PATH_BADGE_METRICS[path.id]
    useBadgeStore.getState().bump(metric)
    refreshAchievements([metric])
  }
  return true
}
