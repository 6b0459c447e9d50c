import { invite, invitesOf } from '../routes/invites'
import { actorOf, notify } from '../routes/notifications'
import type { User } from '../world'
import { friendsOf } from './bonds'
import type { Moment, Share } from './life'

/** What two can play. */
const GAMES = ['monch2', 'quiz']

/** A friend who plays, and hasn't asked already. */
function inviteVisitor(moment: Moment, visitor: User): void {
  const { world, pick } = moment
  const open = [...invitesOf(world).values()].filter(({ to }) => to === visitor.id)
  if (open.length > 2) return
  const friend = pick(friendsOf(world, visitor).filter(({ id, ways }) => ways?.plays && !open.some(({ from }) => from === id)))
  if (friend) invite(moment, friend, visitor, pick(GAMES)!)
}

export const games: Share = {
  name: 'games',
  every: {
    invite: [
      11 * 60,
      (moment) => {
        for (const visitor of moment.visitors) inviteVisitor(moment, visitor)
      },
    ],
  },
  arrive: inviteVisitor,
  on: {
    /** Who plays comes; the others are just busy. */
    'invites.sent'(moment, { invite: id }: { invite: number }) {
      const { world } = moment
      const sent = invitesOf(world).get(id)
      const [from, to] = [world.users.get(sent?.from ?? 0), world.users.get(sent?.to ?? 0)]
      if (from && to?.ways?.plays) notify(moment, from, 'game.accepted', { actor: actorOf(to), roomId: id, game: sent!.game })
    },
  },
}
