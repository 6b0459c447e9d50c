import { Failure, route } from '../route'
import { friendsOf, usersOf } from '../town/bonds'
import { userCard } from '../town/card'
import type { User, World } from '../world'

/** Who came with whose code. */
const arrivals = (world: World) => world.bag('arrivals', () => new Map<number, { code: string; by: number }>())

const codeOf = ({ username }: User): string =>
  username
    .replace(/[^a-z0-9]/gi, '')
    .toUpperCase()
    .slice(0, 12)
    .padEnd(4, 'K')

const hidesBirthday = ({ me }: User) =>
  (me.settings as { privacy?: { birthdayHidden?: boolean } } | undefined)?.privacy?.birthdayHidden === true

/** The level that a newcomer needs before both are paid. */
const NEED = 6
const progressOf = ({ name, me }: User, level: number) => {
  const profile = !!name && !!me.birth_date
  return { level, need: NEED, profile, met: { profile, photo: !!me.photos, level: level >= NEED } }
}

/** What friends bring: those whom one has invited, and their birthdays. */
export const friends = [
  route('GET /me/referral', ({ world, user }) => {
    const mine = arrivals(world).get(user.id)
    const came = usersOf(
      world,
      [...arrivals(world)].filter(([, { by }]) => by === user.id).map(([id]) => id),
    )
    const invited = [...came, ...friendsOf(world, user).slice(0, 3)].map((one, k) => {
      const progress = progressOf(one, 2 * k + 2)
      return {
        id: one.id,
        user: { name: one.name, username: one.username },
        state: Object.values(progress.met).every(Boolean) ? 'qualified' : 'pending',
        progress,
        at: Date.now() - (k + 1) * 86_400_000,
      }
    })
    return {
      code: codeOf(user),
      qualified: invited.filter(({ state }) => state === 'qualified').length,
      conditions: { min_level: NEED, list: [{ key: 'profile' }, { key: 'photo' }, { key: 'level', level: NEED }] },
      caps: { per_day: 20, per_month: 200 },
      rewards: { referrer_diamonds: 30, invitee_diamonds: 300 },
      redeem_window_days: 7,
      can_redeem: !mine,
      redeem_until: mine ? null : Date.now() + 5 * 86_400_000,
      ladder: [],
      ladder_tail: { every: 10, kind: 'diamond', amount: 1000 },
      invited,
      redeemed: mine ? { state: 'pending', code: mine.code, progress: progressOf(user, 1) } : null,
    }
  }),
  route('POST /me/referral/redeem', { code: 'text', source: 'text' }, ({ world, user, body }) => {
    if (arrivals(world).has(user.id)) throw new Failure(409, 'referral_already_redeemed')
    const { code } = body
    const referrer = world.findUser((one) => codeOf(one) === code)
    if (!referrer) throw new Failure(422, 'validation')
    if (referrer.id === user.id) throw new Failure(409, 'referral_self')
    arrivals(world).set(user.id, { code, by: referrer.id })
    return { referrer: { name: referrer.name } }
  }),
  route('GET /me/birthdays', ({ world, user }) => ({
    data: friendsOf(world, user).flatMap((friend) => {
      if (hidesBirthday(friend)) return []
      const [, month, day] = String(friend.me.birth_date ?? '')
        .split('-')
        .map(Number)
      return month && day ? [{ user: userCard(world, friend, user), month, day }] : []
    }),
  })),
]
