import { route } from '../route'
import { friendsOf } from '../town/bonds'
import { userCard } from '../town/card'

/** What friends bring: those whom one has invited, and their birthdays. */
export const friends = [
  route('GET /me/referral', ({ world, user }) => {
    const redeemed = world.bag('referrals', () => new Set<number>())
    return {
      code: user.username
        .replace(/[^a-z0-9]/gi, '')
        .toUpperCase()
        .slice(0, 12)
        .padEnd(4, 'K'),
      qualified: 0,
      conditions: { min_level: 6, list: [{ key: 'profile' }, { key: 'photo' }, { key: 'level', level: 6 }] },
      caps: { per_day: 20, per_month: 200 },
      rewards: { referrer_diamonds: 30, invitee_diamonds: 300 },
      redeem_window_days: 7,
      can_redeem: !redeemed.has(user.id),
      redeem_until: null,
      ladder: [],
      ladder_tail: { every: 10, kind: 'diamond', amount: 1000 },
      invited: [],
      redeemed: null,
    }
  }),
  route('GET /me/birthdays', ({ world, user }) => ({
    data: friendsOf(world, user).flatMap((friend) => {
      const [, month, day] = String(friend.me.birth_date ?? '')
        .split('-')
        .map(Number)
      return month && day ? [{ user: userCard(world, friend, user), month, day }] : []
    }),
  })),
]
