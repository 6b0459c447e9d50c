import { countsHere } from '#/core/net/withoutAccount'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { grantRewards } from '#/rewards/grantRewards'
import { claimChallengeStep, loadChallenges } from '../competitionApi'
import { type ChallengePath, type ChallengeStep, PATH_BADGE_METRICS } from './challengePaths'
import { useChallengesStore } from './challengesStore'

/**
 * Takes a step's reward: from the server, or on this phone where nobody is signed in. `onGiven` is told while the step still stands
 * among the open ones. False: it wasn't given; null: nobody knows yet, and the next tap asks for the same.
 */
export async function claimStep(path: ChallengePath, step: ChallengeStep, onGiven: () => void): Promise<boolean | null> {
  const isTaken = () => step.id in useChallengesStore.getState().claimed
  if (isTaken()) return true
  if (!countsHere()) {
    const outcome = await claimChallengeStep(step.id)
    if (!outcome.ok && outcome.why !== 'unsure') return outcome.why === 'claimed'
    if (!outcome.ok) {
      // Its answer was lost: the list says whether it was given.
      if (!(await loadChallenges())) return null
      if (!isTaken()) return false
      // Of two quick taps both hear yes.
    } else if (isTaken()) return true
  } else grantRewards(step.reward)
  onGiven()
  useChallengesStore.getState().claim(step.id)
  if (step === path.steps.at(-1)) useBadgeStore.getState().bump(PATH_BADGE_METRICS[path.id])
  return true
}
