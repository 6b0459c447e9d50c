import { DAY } from '#/lib/time'
import { DEFAULT_INVITE_LADDER, type InviteReward } from '#/rewards/invites/inviteStore'
import { levelOf } from '#/rewards/level/progressStore'
import type { Reward } from '#/rewards/reward'
import { pickGiftOfTier } from '#/rewards/wheel/pickGiftOfTier'
import { type Call, Failure, type Here, route } from '../route'
import { friendsOf } from '../town/bonds'
import { userCard } from '../town/card'
import { privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { addTally } from './badges'
import { giveGift } from './gifts'
import { actorOf, notifyUser } from './notifications'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

/** For each invited user: the code, the inviter, the time, the phone, and whether the reward was paid. */
const arrivals = (world: World) =>
  world.dataOf('arrivals', () => new Map<number, { code: string; by: number; at?: number; device?: string; paid?: boolean }>())

const REDEEM_DAYS = 7
/** Until when a user can enter a code. */
const redeemUntil = ({ me, signedUpAt = Date.now() }: User): number => Number(me.joined_at ?? signedUpAt) + REDEEM_DAYS * DAY
const isPhoneUsed = (world: World, { 'x-device-id': phone }: Call['headers']): boolean =>
  !!phone && [...arrivals(world).values()].some(({ device }) => device === phone)

const codeOf = ({ username }: User): string =>
  username
    .replace(/[^a-z0-9]/gi, '')
    .toUpperCase()
    .slice(0, 12)
    .padEnd(4, 'K')

/** The level that a new user needs before both are paid. */
const NEED = 6
const progressOf = ({ name, me }: User) => {
  const { level } = levelOf(Number(me.xp ?? 0))
  const profile = !!name && !!me.birth_date
  return { level, need: NEED, profile, met: { profile, photo: !!me.photos, level: level >= NEED } }
}

/** Users whom this user has invited, with their progress. */
const invitedBy = (world: World, user: User) =>
  [...arrivals(world)].flatMap(([id, { by, at = Date.now() }]) => {
    const invited = by === user.id && world.users.get(id)
    if (!invited) return []
    const progress = progressOf(invited)
    const state = Object.values(progress.met).every(Boolean) ? 'qualified' : 'pending'
    return { id, user: { name: invited.name, username: invited.username }, state, progress, at }
  })
/** Invited users who reached the level. Both sides are paid for them. */
export const qualifiedOf = (world: World, user: User) => invitedBy(world, user).filter(({ state }) => state === 'qualified').length
addTally(({ world }, user) => ({ invite: qualifiedOf(world, user) }))

const REFERRER_GEMS = 30
const INVITEE_GEMS = 300

/** The code with which a user joined. The reward is paid once they reach the level. */
function arrivalOf(world: World, user: User) {
  const mine = arrivals(world).get(user.id)
  if (!mine) return null
  const progress = progressOf(user)
  if (!mine.paid && Object.values(progress.met).every(Boolean)) {
    mine.paid = true
    holdingsOf(user).diamonds += INVITEE_GEMS
  }
  return { state: mine.paid ? 'qualified' : 'pending', code: mine.code, progress }
}

/**
 * How the rewards of the invitation ladder are paid: the kind, and the factor for the amount, because boosts are listed in hours and paid
 * in minutes. The badge is earned by the number of friends.
 */
const RUNGS: Partial<Record<InviteReward, [kind: Reward['kind'], each: number]>> = {
  diamond: ['gem', 1],
  coin: ['coin', 1],
  gold: ['goldDays', 1],
  boost: ['boost', 60],
}

/** Pays for invited users who reached the level since the last call, and for each new step of the ladder. */
function payForFriends(here: Here, user: User): void {
  const { world } = here
  const paid = world.dataOf('friendsPaid', () => new Map<number, number>())
  const now = qualifiedOf(world, user)
  // Users who qualified before the first call were paid at that time.
  const before = paid.get(user.id) ?? now
  paid.set(user.id, Math.max(before, now))
  for (let count = before + 1; count <= now; count++) {
    const rung = DEFAULT_INVITE_LADDER.find(({ at }) => at === count)
    const [kind, each] = (rung && RUNGS[rung.kind]) ?? []
    const reward = kind && each ? [{ kind, amount: (rung?.amount ?? 0) * each }] : []
    payRewards(world, user, 'referral', [{ kind: 'gem', amount: REFERRER_GEMS }, ...reward])
    if (rung?.kind === 'box') giveGift(here, null, user, pickGiftOfTier(4)!)
  }
}

/** Tells the inviter that somebody has joined. A new user without a name is announced once they have one, or the inviter wouldn't know them. */
export function announceArrival(here: Here, user: User): void {
  const { world } = here
  const inviter = world.users.get(arrivals(world).get(user.id)?.by ?? 0)
  if (inviter) notifyUser(here, inviter, 'referral.joined', { actor: actorOf(user), total: invitedBy(world, inviter).length })
}

/** Invited friends and friends' birthdays. */
export const friends = [
  route('GET /me/referral', (call) => {
    const { world, user, headers } = call
    const mine = arrivalOf(world, user)
    payForFriends(call, user)
    return {
      code: codeOf(user),
      qualified: qualifiedOf(world, user),
      conditions: { min_level: NEED, list: [{ key: 'profile' }, { key: 'photo' }, { key: 'level', level: NEED }] },
      caps: { per_day: 20, per_month: 200 },
      rewards: { referrer_diamonds: REFERRER_GEMS, invitee_diamonds: INVITEE_GEMS },
      redeem_window_days: REDEEM_DAYS,
      can_redeem: !mine && Date.now() < redeemUntil(user) && !isPhoneUsed(world, headers),
      redeem_until: mine ? null : redeemUntil(user),
      ladder: DEFAULT_INVITE_LADDER,
      ladder_tail: { every: 10, kind: 'diamond', amount: 1000 },
      invited: invitedBy(world, user),
      redeemed: mine,
    }
  }),
  route('POST /me/referral/redeem', { code: 'text', source: 'text' }, (call) => {
    const { world, user, body, headers } = call
    if (arrivals(world).has(user.id)) throw new Failure(409, 'referral_already_redeemed')
    const { code } = body
    const referrer = world.findUser((person) => codeOf(person) === code)
    if (!referrer) throw new Failure(422, 'validation')
    if (referrer.id === user.id) throw new Failure(409, 'referral_self')
    // Otherwise, two users could be paid for inviting each other.
    if (arrivals(world).get(referrer.id)?.by === user.id) throw new Failure(409, 'referral_mutual')
    if (Date.now() >= redeemUntil(user)) throw new Failure(409, 'referral_window_closed')
    if (isPhoneUsed(world, headers)) throw new Failure(409, 'referral_device_used')
    arrivals(world).set(user.id, { code, by: referrer.id, at: Date.now(), device: headers['x-device-id'] })
    if (user.name) announceArrival(call, user)
    return { referrer: userCard(world, referrer, user) }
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
