import type { Habits } from './life'

/** One in this many residents has a boost today. */
const ONE_IN = 14

export const stars: Habits = {
  name: 'stars',
  startTown({ people }) {
    for (const { id, me } of people) if (id % ONE_IN === 3) me.starred = true
  },
}
