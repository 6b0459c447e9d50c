import { RARITY_NAMES } from '#/core/rules/badges'
import { badgeById } from '#/rewards/badges/badges'
import { addCount, talliedMedals } from '../routes/badges'
import type { User } from '../world'
import type { Habits, Moment } from './life'

const MAX_SHOWN = 3
const RARITIES = Object.keys(RARITY_NAMES)
const rarityOf = (id: string) => RARITIES.indexOf(badgeById(id)!.rarity)

/** A resident wears the rarest badges that they have earned. */
function wearMedals(moment: Moment, person: User): void {
  const medals = talliedMedals(moment, person)
  medals.featured = Object.keys(medals.earned)
    .sort((a, b) => rarityOf(b) - rarityOf(a))
    .slice(0, MAX_SHOWN)
  medals.unseen = []
}

export const medals: Habits = {
  name: 'medals',
  startTown(moment) {
    for (const person of moment.people) {
      // Counts that a real user's phone would have reported.
      for (const done of ['profile.done', 'photo', 'username']) addCount(moment.world, person, done)
      wearMedals(moment, person)
    }
  },
  every: {
    /** Residents earn badges from users' likes and messages. */
    earn: [
      12 * 60 * 60,
      (moment) => {
        for (const person of moment.people) wearMedals(moment, person)
      },
    ],
  },
}
