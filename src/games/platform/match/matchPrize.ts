import { ownMemory } from '#/lib/keptStore'
import { useProgressStore } from '#/rewards/level/progressStore'

const held = ownMemory(() => new Map<number, number>())

/** A match that runs is on the screen. */
export function noteXpBefore(match: number): void {
  if (!held().has(match)) held().set(match, useProgressStore.getState().xp)
}

/**
 * From where the prize of a match is counted up on its end screen. The server has paid it, and the account's figure may know of it already or
 * not yet: a game shows what it has brought, and adds nothing to the balances by itself.
 */
export const xpBeforeMatch = (match: number, gained: number): number =>
  held().get(match) ?? Math.max(0, useProgressStore.getState().xp - gained)
