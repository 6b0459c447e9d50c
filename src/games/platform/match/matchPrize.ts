import { perUserMemory } from '#/lib/persistedStore'
import { useProgressStore } from '#/rewards/level/progressStore'

const held = perUserMemory(() => new Map<number, number>())

/** Stores the XP whenever the user sits down at a match. They may have earned more since their last visit. */
export const noteXpBefore = (match: number): void => void held().set(match, useProgressStore.getState().xp)

/** The user leaves a match that goes on. */
export const forgetXpBefore = (match: number): void => void held().delete(match)

/**
 * The XP from which the end screen of a match counts up. The server has already paid the reward, and the account's XP may or may not
 * include it. A game only shows the reward and never changes the balances itself.
 */
export const xpBeforeMatch = (match: number, gained: number): number =>
  held().get(match) ?? Math.max(0, useProgressStore.getState().xp - gained)
