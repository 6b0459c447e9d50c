import { isMe } from '#/account/ownIdentity'
import { perUserMemory } from '#/core/storage/persistedStore'
import { numberOf } from '#/lib/readFields'
import { useProgressStore } from '#/rewards/level/progressStore'
import type { MatchResult } from './gameMatch'

export interface MatchPrize {
  coins: number
  xp: number
}

/** The user's reward for a match that counts. */
export function prizeOf({ players }: MatchResult): MatchPrize {
  const ownPlayer = players.find(({ user_id }) => isMe(user_id))
  return { coins: numberOf(ownPlayer?.coins) ?? 0, xp: numberOf(ownPlayer?.xp) ?? 0 }
}

const xpByMatch = perUserMemory(() => new Map<number, number>())

/** Stores the XP whenever the user sits down at a match. They may have earned more since their last visit. */
export const noteXpBefore = (match: number): void => void xpByMatch().set(match, useProgressStore.getState().xp)

/** The user leaves a match that goes on. */
export const forgetXpBefore = (match: number): void => void xpByMatch().delete(match)

/**
 * The XP from which the end screen of a match counts up. The server has already paid the reward, and the account's XP may or may not
 * include it. A game only shows the reward and never changes the balances itself.
 */
export const xpBeforeMatch = (match: number, gained: number): number =>
  xpByMatch().get(match) ?? Math.max(0, useProgressStore.getState().xp - gained)
