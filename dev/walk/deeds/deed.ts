import { listedPosts, type Phone } from '../phone'
import type { Town } from '../town'
import type { Wishes } from '../wishes'

/**
 * An action of a user on their phone. Returns the values that it must lead to. `n` is a random number that selects one of the available
 * targets.
 */
export type Deed = (phone: Phone, n: number, town: Town) => Wishes | undefined | Promise<Wishes | undefined>
export type Deeds = Record<string, Deed>

export const pickNth = <T>(list: readonly T[], n: number): T | undefined => list[n % list.length]

/** The people whom the user hasn't blocked. */
export const unblockedPeople = ({ others, app }: Phone): number[] => others.filter((id) => !app.useBlocksStore.getState().ids.includes(id))

/** A post that the user can like, vote on or comment on. The app allows that only once the post has been uploaded. */
export const anyPost = (phone: Phone, n: number) =>
  pickNth(
    listedPosts(phone.app).filter(({ id }) => id > 0),
    n,
  )
