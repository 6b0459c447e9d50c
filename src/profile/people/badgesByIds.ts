import { type BadgeDef, badgeById } from '#/rewards/badges/badges'

/** The badges that this app knows, in the order of their ids. */
export const badgesByIds = (ids: readonly string[] = []): BadgeDef[] => ids.flatMap((id) => badgeById(id) ?? [])
