import { amongSamples } from '#/core/net/withoutAccount'
import type { Person } from '#/people/person'

/** House players have no level of their own: theirs is as high as they play well. */
export const opponentLevel = ({ level, match }: Pick<Person, 'level' | 'match'>): number =>
  level ?? (amongSamples() ? Math.max(1, Math.round(match / 3)) : 1)
