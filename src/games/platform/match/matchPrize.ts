import { perUserMemory } from '#/lib/persistedStore'
import { useProgressStore } from '#/rewards/level/progressStore'

const held = perUserMemory(() => new Map<number, number>())

/** Stores the XP at the start of a match. */
export function noteXpBefore(match: number): void {
  if (!held().has(match)) held().set(match, useProgressStore.getState().xp)
}

/**
 * The XP from which the end screen of a match counts up. The server has already paid the reward, and the account's XP may or may not
 * include it. A game only shows the reward and never changes the balances itself.
 */
export const xpBeforeMatch = (match: number, gained: number): number =>
  held().get(match) ?? Math.max(0, useProgressStore.getState().xp - gained)
