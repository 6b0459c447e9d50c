import { isSampleId } from '#/core/net/request/sampleIds'
import type { Person } from '#/people/person'

/** Built-in players have no level of their own, so it follows from how well they play. */
export const opponentLevel = ({ id, level, match }: Pick<Person, 'id' | 'level' | 'match'>): number =>
  level ?? (isSampleId(id) ? Math.max(1, Math.round(match / 3)) : 1)
