import { issueRewardCard } from '../routes/rewardCards'
import { type Habits, scheduleEvent } from './life'

/** Prize cards: one that is available at once, and one that arrives later. */
export const rewardCards: Habits = {
  name: 'rewardCards',
  greetVisitor({ world }, visitor) {
    issueRewardCard(world, visitor, { kind: 'coin', amount: 100 }, { segment: 'new', seen: true })
    scheduleEvent(world, 'rewardCards.active', 5 * 60, { user: visitor.id })
  },
  on: {
    'rewardCards.active': ({ world }, { user }: { user: number }) => {
      const person = world.users.get(user)
      if (person) issueRewardCard(world, person, { kind: 'coin', amount: 150 }, { segment: 'new' })
    },
  },
}
