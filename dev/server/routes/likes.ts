import { Failure, type Here, route } from '../route'
import { like, likesOf } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User } from '../world'
import { spendCard } from './cards'
import { connectUsers, endMatch, haveMatched } from './chats'
import { actorOf, notifyUser } from './notifications'
import { personFor, personOf } from './people'

/**
 * Notifies the liked user. If the like is mutual, both are notified of the match, but only once: a second notification would tell that one of
 * them had taken the like back.
 */
export function giveLike(here: Here, who: User, whom: User): void {
  const { world } = here
  if (likesOf(world, who).has(whom.id)) return
  like(world, who, whom)
  if (!likesOf(world, whom).has(who.id)) {
    // If they had matched, both have taken their likes back, so they can match anew.
    endMatch(world, who, whom)
    notifyUser(here, whom, 'people.like', { actor: actorOf(who) })
    return
  }
  if (haveMatched(world, who, whom)) return
  // The id of a match is that of its conversation.
  const { id: matchId } = connectUsers(world, who, whom)
  const notifyMatch = (one: User, other: User) =>
    notifyUser(here, one, 'match.new', { actor: actorOf(other), matchId, affinity: userCard(world, other, one).match })
  notifyMatch(who, whom)
  notifyMatch(whom, who)
}

export const likes = [
  route('POST /users/:id/like', { source: 'text' }, (call) => {
    const { world, user, params } = call
    const other = personFor(call, params.id)
    if (other === user) throw new Failure(422, 'validation')
    if (likesOf(world, user).has(other.id)) return
    giveLike(call, user, other)
    if (call.body.source === 'around') spendCard(world, user)
    scheduleEvent(world, 'people.liked', 20, { who: user.id, whom: other.id })
  }),
  route('DELETE /users/:id/like', (call) => {
    likesOf(call.world, call.user).delete(personOf(call, call.params.id).id)
  }),
]
