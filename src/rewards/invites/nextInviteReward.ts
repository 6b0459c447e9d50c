import type { InviteRung, LadderTail } from './inviteStore'

interface NextInviteReward {
  reward: InviteRung
  /** How many more friends are needed. */
  need: number
  from: number
  to: number
  /** All rungs are reached, and this reward repeats. */
  repeating: boolean
}

/** The next reward for inviting friends; null if there is none left. */
export function nextInviteReward(ladder: readonly InviteRung[], tail: LadderTail | null, count: number): NextInviteReward | null {
  const reward = ladder.find(({ at }) => at > count)
  if (reward) {
    const from = ladder.findLast(({ at }) => at <= count)?.at ?? 0
    return { reward, need: reward.at - count, from, to: reward.at, repeating: false }
  }
  if (!tail || tail.every < 1) return null
  const last = ladder.at(-1)?.at ?? 0
  const at = last + (Math.floor((count - last) / tail.every) + 1) * tail.every
  return { reward: { at, kind: tail.kind, amount: tail.amount }, need: at - count, from: at - tail.every, to: at, repeating: true }
}
