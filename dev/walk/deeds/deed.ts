import { listedPosts, type Phone } from '../phone'
import type { Town } from '../town'
import type { Wishes } from '../wishes'

/**
 * What a user does on their phone. Returns what must be true in the end. `n` is a random number that chooses among what is there at that
 * moment.
 */
export type Deed = (phone: Phone, n: number, town: Town) => Wishes | undefined | Promise<Wishes | undefined>
export type Deeds = Record<string, Deed>

export const pick = <T>(list: readonly T[], n: number): T | undefined => list[n % list.length]

/** The people whom the user hasn't blocked. */
export const people = ({ others, app }: Phone): number[] => others.filter((id) => !app.useBlocksStore.getState().ids.includes(id))

export const anyPost = (phone: Phone, n: number) => pick(listedPosts(phone.app), n)
