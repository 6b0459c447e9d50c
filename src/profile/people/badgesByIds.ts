import { type BadgeDef, badgeById } from '#/rewards/badges/badges'

/** The badges with these ids, in the same order. Unknown ids are skipped. */
export const badgesByIds = (ids: readonly string[] = []): BadgeDef[] => ids.flatMap((id) => badgeById(id) ?? [])
