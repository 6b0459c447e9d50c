import { hasSession } from '#/core/session/tokens'
import type { Person } from '#/people/person'

/** Built-in players have no level of their own, so it follows from how well they play. */
export const opponentLevel = ({ level, match }: Pick<Person, 'level' | 'match'>): number =>
  level ?? (hasSession() ? 1 : Math.max(1, Math.round(match / 3)))
