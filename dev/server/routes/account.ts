/*
 * Handlers for the calling user's own account: reading the full record, renaming, linking an
 * address, managing the password and second factor, and deletion. Renaming runs through quoteName,
 * which decides, and takeName, which enforces the decision and takes the payment. Sign-in data
 * comes from accountOf and is shared with the sign-in routes, so a change here affects the next
 * login. Linking an address that someone else owns ends this account and moves the device to the
 * owner's. A tally for badges is also registered on load, and it reads the days that GET /me
 * records.
 */
import { randomBytes } from 'node:crypto'
import { serverDayStart, serverIsoDay } from '#/core/clock/serverDay'
import { XP_AWARDS } from '#/rewards/level/progressStore'
import { Failure, invalidField, pageOf, route } from '../route'
import { countsOf } from '../town/card'
import type { User, World } from '../world'
import { accountOf, BY, channelOf, checkCode, isSecondStep, keepDeletedAccount, ownerOf, publicUser, sendCode, signInDevice } from './auth'
import { addTally } from './badges'
import { forgetPostsOf, type GonePosts } from './posts'
import { quickStartOf, verificationOf } from './profile'
import { holdingsOf } from './session'
import { standingOf } from './standing'

const DAY = 24 * 60 * 60_000
const USERNAME_REST_MS = 30 * 24 * 60 * 60_000
const RECOVERY_CODES = 10
const SPECIAL_NAMES = ['moon', 'nova', 'shab', 'kian', 'luna', 'star', 'atlas', 'mahtab']

/**
 * Time of the last name change by user id. The cooldown needs the time, the badge tally just the
 * presence of an entry.
 */
const usernameChanges = (world: World) => world.dataOf('usernameChanges', () => new Map<number, number>())

/** A name's price and availability. Short names are special. */
function quoteName(world: World, user: User, handle: string) {
  const isSpecial = handle.length <= 4 || SPECIAL_NAMES.includes(handle)
  // The first failing test gives the reason. A name needs 3 to 20 characters, and the user's own
  // current name counts as taken too. Without an earlier change the sum is 30 days after 1970, so
  // there is no cooldown.
  const reason = !/^[a-z][a-z0-9_]{2,19}$/.test(handle)
    ? 'shape'
    : world.findUser(({ username }) => username === handle)
      ? 'taken'
      : Date.now() < (usernameChanges(world).get(user.id) ?? 0) + USERNAME_REST_MS
        ? 'cooldown'
        : null
  // Shorter names cost more: three letters give (7 - 3) * 100 = 400, 'moon' 300, 'atlas' 200 and
  // 'mahtab' 100. The price is filled in even if the name is unavailable.
  const price = isSpecial ? (7 - Math.min(handle.length, 6)) * 100 : 0
  return { handle, available: !reason, reason, price, tier: isSpecial ? { fa: 'ویژه', en: 'Special' } : null }
}

/** Gives the name to the user, or throws the reason why not. */
function takeName(world: World, user: User, handle: string) {
  const { reason, price } = quoteName(world, user, handle)
  if (reason === 'shape') throw new Failure(422, 'validation')
  if (reason === 'taken') throw new Failure(409, 'taken')
  // The remaining reason is the cooldown, which requires an entry in the map, so the lookup can't
  // be undefined.
  if (reason) throw new Failure(429, null, { retry_at: usernameChanges(world).get(user.id)! + USERNAME_REST_MS })
  const holdings = holdingsOf(user)
  // This is the last check before the first write, so a refused name costs nothing and changes
  // nothing.
  if (holdings.diamonds < price) throw new Failure(409, 'insufficient_balance')
  holdings.diamonds -= price
  user.username = handle
  usernameChanges(world).set(user.id, Date.now())
}

/**
 * Revokes the tokens, removes the user and hands back the removed posts. The account can be
 * restored later only if the caller passes that result to keepDeletedAccount.
 */
function endAccount(world: World, user: User): GonePosts {
  world.revoke(({ userId }) => userId === user.id)
  world.users.delete(user.id)
  return forgetPostsOf(world, user)
}

function securityOf(world: World, user: User) {
  const { totp, recovery } = accountOf(world, user)
  const flags = user.me.flags as { is_admin?: boolean } | undefined
  return { password: !!user.password, totp: !!totp?.on, legacy: false, recovery_left: recovery.length, totp_locked: !!flags?.is_admin }
}

function newRecoveryCodes(world: World, user: User): string[] {
  // Five random bytes make ten hex digits, and the replacement puts a dash after the fifth:
  // 0A1B2C3D4E becomes 0A1B2-C3D4E.
  const codes = Array.from({ length: RECOVERY_CODES }, () => randomBytes(5).toString('hex').toUpperCase().replace(/^.{5}/, '$&-'))
  // The new list replaces the old one, so earlier codes stop working. The caller gets a copy,
  // apart from the stored array.
  accountOf(world, user).recovery = codes
  return [...codes]
}

function checkSecondStep(world: World, user: User, code: unknown): void {
  // The state is checked first because isSecondStep uses up a matching recovery code.
  if (!accountOf(world, user).totp?.on) throw new Failure(409, 'state')
  if (!isSecondStep(world, user, code)) throw new Failure(422, 'totp_invalid')
}

/**
 * A user without a password passes with any value, which lets a first password be set. Removal
 * therefore tests for a missing password itself.
 */
function checkPassword(user: User, current: unknown): void {
  if (user.password && user.password !== current) throw new Failure(422, 'wrong_password')
}

/** The fields of a user's own record, as far as they are set. */
const OWN = [
  ...(['bio', 'gender', 'interests', 'birth_date', 'place', 'photos', 'telegram', 'flags', 'consents', 'settings'] as const),
  ...(['coins', 'diamonds', 'gold_until', 'boost_until', 'xp', 'welcome_gift'] as const),
]

/** The days on which the user was active, the oldest first. */
const daysOf = (world: World, { id }: User): string[] => world.dataOf(`days.${id}`, () => [])
const dayBefore = (day: string) => serverIsoDay(Date.parse(day) - DAY)
/** Users who join in the first month get the badge for early members. */
const earlyUntil = (world: World) => world.dataOf('earlyUntil', () => ({ at: Date.now() + 30 * DAY })).at

// The streak is the longest run ever, not the current one. Active days 1, 2, 3, 5 and 6 count 1,
// 2, 3, 1, 2, which gives 3.
addTally(({ world }, user) => {
  const days = daysOf(world, user)
  let streak = 0
  let longest = 0
  for (const [k, day] of days.entries()) {
    // For the first day, days[-1] is undefined, so the count starts at 1.
    streak = days[k - 1] === dayBefore(day) ? streak + 1 : 1
    longest = Math.max(longest, streak)
  }
  const [first] = days
  // Without an active day the start is now, which makes the age 0 days.
  const since = first ? serverDayStart(Date.parse(first)) : Date.now()
  return {
    streak: longest,
    days: Math.floor((Date.now() - since) / DAY),
    founder: Number(days.length > 0 && since < earlyUntil(world)),
    username: Number(usernameChanges(world).has(user.id)),
  }
})

export const account = [
  route('GET /me', ({ world, user }) => {
    const days = daysOf(world, user)
    // The first call on a server day records the day and awards the XP; later calls find it at the
    // end of the list. This keeps the list free of repeats, as the streak count needs.
    if (days.at(-1) !== serverIsoDay(Date.now())) {
      days.push(serverIsoDay(Date.now()))
      user.me.xp = Number(user.me.xp ?? 0) + XP_AWARDS.daily
    }
    const { id, username, name, identity } = publicUser(user)
    const verification = verificationOf(world, user)
    const quick_start = quickStartOf(world, user)
    // Defaults come first so that the holdings override them. Fields of OWN that are in neither,
    // such as an unset gender, are left out of the response.
    const me: Record<string, unknown> = {
      bio: '',
      interests: [],
      photos: [],
      flags: {},
      boost_until: null,
      xp: 0,
      telegram: null,
      consents: {},
      ...holdingsOf(user),
    }
    return {
      user: {
        id,
        username,
        name,
        identity,
        verification,
        quick_start,
        ...Object.fromEntries(OWN.flatMap((field) => (field in me ? [[field, me[field]]] : []))),
        counts: countsOf(world, user),
        security: securityOf(world, user),
      },
      ...standingOf(world, user),
      access: world.dataOf('access', () => ({ around: 'on', social: 'on', chat: 'open' })),
    }
  }),
  route('POST /me/delete', { reason: 'text', note: 'text|null' }, ({ world, user }) => {
    // The argument is evaluated first, so the account has ended and its posts are collected before
    // the record is kept for a return.
    keepDeletedAccount(world, user, endAccount(world, user))
  }),

  route('PATCH /me/username', { username: 'text' }, ({ world, user, body }) => {
    // Names with a price are refused here as taken; POST /me/handle sells them. A two-letter name
    // has a price as well, so it gets this answer instead of a validation error.
    if (quoteName(world, user, body.username).price) throw new Failure(409, 'taken')
    takeName(world, user, body.username)
  }),
  route('GET /handles/quote?name', ({ world, user, query }) => quoteName(world, user, query.get('name') ?? '')),
  route('GET /handles?cursor', (call) => {
    const { world, user } = call
    const free = SPECIAL_NAMES.filter((name) => !world.findUser(({ username }) => username === name))
    return pageOf(
      free.map((name) => ({ handle: name, price: quoteName(world, user, name).price })),
      call,
    )
  }),
  route('POST /me/handle', { handle: 'text' }, ({ world, user, body }) => {
    takeName(world, user, body.handle)
    return { diamonds: holdingsOf(user).diamonds }
  }),

  route('POST /me/channel/request', { ...BY, identity: 'text' }, ({ world, user: _, body }) => sendCode(world, body.identity)),
  /** If the address belongs to another account, the user is signed in to that account, and this one ends. */
  route('POST /me/channel/verify', { ...BY, identity: 'text', code: 'text' }, (call) => {
    const { world, user, body } = call
    const { identity, code } = body
    // Must come before any change, since it proves control of the address and uses up the code.
    checkCode(world, identity, code)
    const owner = ownerOf(world, identity)
    if (!owner || owner === user) {
      user[channelOf(identity)] = identity
      if (user.guest) Object.assign(user, { guest: false, signedUpAt: Date.now() })
      return { merged: false }
    }
    // The result is dropped, so this account isn't kept for a return, unlike after POST
    // /me/delete.
    endAccount(world, user)
    return signInDevice(call, owner, { merged: true })
  }),

  route('POST /me/password', { password: 'text', 'current_password?': 'text' }, ({ world, user, body }) => {
    checkPassword(user, body.current_password)
    const { password } = body
    if (password.length < 8) throw invalidField('password', 'weak')
    user.password = password
    return { security: securityOf(world, user) }
  }),
  route('DELETE /me/password', { current_password: 'text' }, ({ world, user, body }) => {
    if (!user.password) throw new Failure(409, 'state')
    checkPassword(user, body.current_password)
    user.password = null
    return { security: securityOf(world, user) }
  }),
  route('POST /me/totp/setup', ({ world, user }) => {
    const own = accountOf(world, user)
    // A confirmed secret can't be replaced. Before confirmation, another setup overwrites the
    // earlier secret.
    if (own.totp?.on) throw new Failure(409, 'state')
    // The lowest five bits choose one of 32 Base32 characters: byte 200 gives 200 & 31 = 8, the
    // letter I. As 256 is a multiple of 32, each character is equally likely.
    const secret = Array.from(randomBytes(16), (byte) => 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'[byte & 31]).join('')
    own.totp = { secret, on: false }
    return { secret, uri: `otpauth://totp/Kivora:${user.username}?secret=${secret}&issuer=Kivora` }
  }),
  route('POST /me/totp/confirm', { code: 'text' }, ({ world, user, body }) => {
    const { totp } = accountOf(world, user)
    if (!totp || totp.on) throw new Failure(409, 'state')
    if (!isSecondStep(world, user, body.code)) throw new Failure(422, 'totp_invalid')
    totp.on = true
    // Created before securityOf runs, so recovery_left already counts the new codes.
    const recovery_codes = newRecoveryCodes(world, user)
    return { security: securityOf(world, user), recovery_codes }
  }),
  route('POST /me/totp/disable', { code: 'text' }, ({ world, user, body }) => {
    // Comes before the code check, so a refused admin doesn't lose a recovery code.
    if (securityOf(world, user).totp_locked) throw new Failure(403, 'totp_admin_required')
    checkSecondStep(world, user, body.code)
    // The recovery codes must go too, because isSecondStep accepts them even without an
    // authenticator secret.
    Object.assign(accountOf(world, user), { totp: null, recovery: [] })
    return { security: securityOf(world, user) }
  }),
  route('POST /me/totp/recovery', { code: 'text' }, ({ world, user, body }) => {
    checkSecondStep(world, user, body.code)
    const recovery_codes = newRecoveryCodes(world, user)
    return { security: securityOf(world, user), recovery_codes }
  }),
]
