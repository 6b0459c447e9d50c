import { DEFAULT_INVITE_LADDER } from '#/rewards/invites/inviteStore'
import { levelOf } from '#/rewards/level/progressStore'
import { Failure, route } from '../route'
import { friendsOf } from '../town/bonds'
import { userCard } from '../town/card'
import { privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { tally } from './badges'
import { actorOf, notify } from './notifications'
import { holdingsOf } from './session'

/** Who came with whose code and when, and whether that has been paid to them. */
const arrivals = (world: World) => world.bag('arrivals', () => new Map<number, { code: string; by: number; at?: number; paid?: boolean }>())

const codeOf = ({ username }: User): string =>
  username
    .replace(/[^a-z0-9]/gi, '')
    .toUpperCase()
    .slice(0, 12)
    .padEnd(4, 'K')

/** The level that a newcomer needs before both are paid. */
const NEED = 6
const progressOf = ({ name, me }: User) => {
  const { level } = levelOf(Number(me.xp ?? 0))
  const profile = !!name && !!me.birth_date
  return { level, need: NEED, profile, met: { profile, photo: !!me.photos, level: level >= NEED } }
}

/** Whom somebody has invited, and how far they are. */
const invitedBy = (world: World, user: User) =>
  [...arrivals(world)].flatMap(([id, { by, at = Date.now() }]) => {
    const one = by === user.id && world.users.get(id)
    if (!one) return []
    const progress = progressOf(one)
    const state = Object.values(progress.met).every(Boolean) ? 'qualified' : 'pending'
    return { id, user: { name: one.name, username: one.username }, state, progress, at }
  })
/** Those who have settled in: for them both are paid. */
export const qualifiedOf = (world: World, user: User) => invitedBy(world, user).filter(({ state }) => state === 'qualified').length
tally(({ world }, user) => ({ invite: qualifiedOf(world, user) }))

const REFERRER_GEMS = 30
const INVITEE_GEMS = 300

/** The code with which somebody came. What it promises is theirs as soon as they have settled in. */
function ownArrival(world: World, user: User) {
  const mine = arrivals(world).get(user.id)
  if (!mine) return null
  const progress = progressOf(user)
  if (!mine.paid && Object.values(progress.met).every(Boolean)) {
    mine.paid = true
    holdingsOf(user).diamonds += INVITEE_GEMS
  }
  return { state: mine.paid ? 'qualified' : 'pending', code: mine.code, progress }
}

/** Pays for those who have settled in since the last time: for each of them, and for the rungs that were reached. */
function payForFriends(world: World, user: User): void {
  const paid = world.bag('friendsPaid', () => new Map<number, number>())
  const now = qualifiedOf(world, user)
  // Whoever came before anybody asked was paid for then.
  const before = paid.get(user.id) ?? now
  paid.set(user.id, Math.max(before, now))
  const holdings = holdingsOf(user)
  for (let count = before + 1; count <= now; count++) {
    const { kind, amount = 0 } = DEFAULT_INVITE_LADDER.find(({ at }) => at === count) ?? {}
    holdings.diamonds += REFERRER_GEMS + (kind === 'diamond' ? amount : 0)
    if (kind === 'coin') holdings.coins += amount
  }
}

/** What friends bring: those whom one has invited, and their birthdays. */
export const friends = [
  route('GET /me/referral', ({ world, user }) => {
    const mine = ownArrival(world, user)
    payForFriends(world, user)
    return {
      code: codeOf(user),
      qualified: qualifiedOf(world, user),
      conditions: { min_level: NEED, list: [{ key: 'profile' }, { key: 'photo' }, { key: 'level', level: NEED }] },
      caps: { per_day: 20, per_month: 200 },
      rewards: { referrer_diamonds: REFERRER_GEMS, invitee_diamonds: INVITEE_GEMS },
      redeem_window_days: 7,
      can_redeem: !mine,
      redeem_until: mine ? null : Date.now() + 5 * 86_400_000,
      ladder: DEFAULT_INVITE_LADDER,
      ladder_tail: { every: 10, kind: 'diamond', amount: 1000 },
      invited: invitedBy(world, user),
      redeemed: mine,
    }
  }),
  route('POST /me/referral/redeem', { code: 'text', source: 'text' }, (call) => {
    const { world, user, body } = call
    if (arrivals(world).has(user.id)) throw new Failure(409, 'referral_already_redeemed')
    const { code } = body
    const referrer = world.findUser((one) => codeOf(one) === code)
    if (!referrer) throw new Failure(422, 'validation')
    if (referrer.id === user.id) throw new Failure(409, 'referral_self')
    arrivals(world).set(user.id, { code, by: referrer.id, at: Date.now() })
    notify(call, referrer, 'referral.joined', { actor: actorOf(user), total: invitedBy(world, referrer).length })
    return { referrer: { name: referrer.name } }
  }),
  route('GET /me/birthdays', ({ world, user }) => ({
    data: friendsOf(world, user).flatMap((friend) => {
      if (privacyOf(friend).birthdayHidden) return []
      const [, month, day] = String(friend.me.birth_date ?? '')
        .split('-')
        .map(Number)
      return month && day ? [{ user: userCard(world, friend, user), month, day }] : []
    }),
  })),
]
