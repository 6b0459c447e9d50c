/*
 * Signs users in by code, mailed link, guest account or password, and manages their signed-in
 * devices. Each way in ends in signInDevice, which records the device and issues tokens. A
 * password login from an unfamiliar device first returns a challenge, which a second request must
 * answer. Pending codes, wrong passwords, challenges, guests and deleted accounts are kept in maps
 * in the world's data. The account routes use the same code checks and account data.
 */
import { type Call, Failure, invalidField, route } from '../route'
import { isTotpCode } from '../totp'
import type { User, World } from '../world'
import { forgetPhone } from './notifications'
import { type GonePosts, returnPosts } from './posts'

/** The code in every message. Where six digits are expected, any sixth digit works. */
const CODE = '12345'
/**
 * The code passes alone or with one more character of any kind; two more make it fail.
 */
export const isCode = (code: unknown) => String(code).startsWith(CODE) && String(code).length <= CODE.length + 1

const RESEND_MS = 60_000
/**
 * Password challenges expire after the same time.
 */
const CODE_LIFE_MS = 10 * 60_000
const LOCK_MS = 15 * 60_000
/**
 * Applies both to tries of one sent code and to wrong passwords for one identity.
 */
const MAX_ATTEMPTS = 5
/**
 * Counts every guest account the device has created, including those that have since become full
 * accounts.
 */
const MAX_GUESTS = 3

interface Device {
  device_id: string
  platform: string
  model: string | null
  app_version: string | null
  last_seen_at: number
}

/**
 * Logout and the device list take the id from this header, while signInDevice stores the one from
 * the body. The two must match for a device to be found.
 */
const deviceOf = ({ headers }: Pick<Call, 'headers'>) => headers['x-device-id']

/** Sign-in data of an account. */
interface Account {
  /** Devices that are signed in. */
  devices: Map<string, Device>
  /** Devices that were ever signed in, with the time. They need no second factor. */
  known: Map<string, number>
  /** The secret of the authenticator app, and whether a first code has confirmed it. */
  totp: { secret: string; on: boolean } | null
  /**
   * Codes not used yet. isSecondStep removes each one as it is used.
   */
  recovery: string[]
}

export const accountOf = (world: World, { id }: User): Account =>
  world.dataOf<Account>(`account.${id}`, () => ({ devices: new Map(), known: new Map(), totp: null, recovery: [] }))

/** Checks a code of the authenticator app, or uses up a recovery code. */
export function isSecondStep(world: World, user: User, code: unknown): boolean {
  const account = accountOf(world, user)
  if (account.recovery.includes(String(code))) {
    account.recovery = account.recovery.filter((kept) => kept !== code)
    return true
  }
  // The secret is enough here, even if it isn't switched on, because the confirming request has to
  // check its first code this way.
  return isCode(code) || (!!account.totp && isTotpCode(account.totp.secret, code))
}

/** Codes by address or number, with the time of sending and the failed attempts. */
const sentCodes = (world: World) => world.dataOf('codes', () => new Map<string, { at: number; tries: number }>())
/**
 * Keyed by the identity as typed and normalized, whether or not such an account exists.
 */
const wrongPasswords = (world: World) => world.dataOf('wrongPasswords', () => new Map<string, { count: number; at: number }>())
/**
 * Logins with a correct password that still wait for the second step.
 */
const challenges = (world: World) => world.dataOf('challenges', () => new Map<string, { user: User; at: number }>())
/** All guest accounts that a device has created. */
const guests = (world: World) => world.dataOf('guests', () => new Map<string, number[]>())

const COME_BACK_MS = 7 * 24 * 60 * 60_000
/** Deleted accounts. Nobody sees them, and signing in within a week restores them. */
const deleted = (world: World) => world.dataOf('deletedAccounts', () => new Map<number, { user: User; at: number; away: GonePosts }>())
export const keepDeletedAccount = (world: World, user: User, away: GonePosts): void =>
  void deleted(world).set(user.id, { user, at: Date.now(), away })

function restoreAccount(world: World, isMeant: (user: User) => boolean): User | undefined {
  for (const [id, { user, at, away }] of deleted(world)) {
    // Entries older than a week are skipped, not removed.
    if (!isMeant(user) || Date.now() - at > COME_BACK_MS) continue
    // Taken off the list before the user is added again, so the same account can't be restored
    // twice. The loop ends here with the first match.
    deleted(world).delete(id)
    const back = world.addUser(user)
    returnPosts(world, away)
    return back
  }
  return undefined
}

export const channelOf = (identity: string) => (identity.includes('@') ? 'email' : 'phone')
/**
 * Compares the identity with both fields, whatever its kind.
 */
export const ownerOf = (world: World, identity: string) => world.findUser(({ email, phone }) => email === identity || phone === identity)

export function sendCode(world: World, identity: string): void {
  // Domains that end in .invalid never exist, so they receive no mail.
  if (!identity || identity.endsWith('.invalid')) throw invalidField('identity', 'undeliverable')
  const last = sentCodes(world).get(identity)
  if (last && Date.now() - last.at < RESEND_MS) throw new Failure(429, null)
  // A new request starts another ten minutes and sets the attempts back to 0. It is accepted once
  // 60 seconds have passed since the last one.
  sentCodes(world).set(identity, { at: Date.now(), tries: 0 })
}

/** A code works once, for ten minutes and five attempts. */
export function checkCode(world: World, identity: string, code: unknown): void {
  const sent = sentCodes(world).get(identity)
  // An identity that never requested a code gets the same answer as one whose code is too old.
  if (!sent || Date.now() - sent.at > CODE_LIFE_MS) throw invalidField('code', 'expired')
  // Counted before the comparison, so a sixth try is refused even with the right code.
  if (++sent.tries > MAX_ATTEMPTS) throw new Failure(429, null)
  if (!isCode(code)) throw invalidField('code', 'wrong')
  sentCodes(world).delete(identity)
}

export const publicUser = ({ id, username, name, email, phone, me }: User) => ({
  id,
  username,
  name,
  avatar: me.avatar ?? null,
  identity: { email, phone },
})

/** A phone that can't determine its id sends null. */
export const BY = { device_id: 'text|null' } as const
type Entrance = Call<{ device_id: string | null }>

/** Signs the calling device in to the account. */
export function signInDevice({ world, body, headers }: Entrance, user: User, more: object = {}) {
  // Devices without an id share the empty key, so an account holds one entry for all of them.
  const deviceId = body.device_id ?? ''
  const { devices, known } = accountOf(world, user)
  // This record outlives a logout, so the next password login from the device skips the second
  // step.
  known.set(deviceId, Date.now())
  devices.set(deviceId, {
    device_id: deviceId,
    platform: headers['x-platform'] ?? 'android',
    model: headers['x-device-model'] ?? null,
    app_version: headers['x-app-version'] ?? null,
    last_seen_at: Date.now(),
  })
  // `more` comes last, so its fields would win over the others.
  return { ...world.issueTokens(user, deviceId), user: publicUser(user), ...more }
}

/** A new address turns the guest account into a full one, with all its data. Some servers create a new account instead. */
function enterByIdentity(call: Entrance, identity: string) {
  const { world, token } = call
  const channel = channelOf(identity)
  // A living account comes first; a deleted one is restored only if there is none. After that, the
  // calling guest is upgraded or a new user is added.
  const known = ownerOf(world, identity) ?? restoreAccount(world, ({ email, phone }) => [email, phone].includes(identity))
  const here = world.userOf(token)
  const guest = here?.guest && !world.isOdd ? here : undefined
  // An account that was found is left as it is. The fields are written only to a guest or a new
  // user.
  const user = known ?? Object.assign(guest ?? world.addUser(), { [channel]: identity, guest: false, signedUpAt: Date.now() })
  return signInDevice(call, user, { fresh: !known, identity: { channel, value: identity } })
}

const identityOf = ({ email, phone }: User) =>
  phone ? { channel: 'phone', value: phone } : email ? { channel: 'email', value: email } : null

/**
 * Returns whether the device was signed in, which DELETE /auth/devices/:id turns into a 404 if
 * not. The default id matches devices that have none.
 */
function signOutDevice({ world, user }: Pick<Call, 'world' | 'user'>, id = ''): boolean {
  world.revoke(({ userId, deviceId }) => userId === user.id && deviceId === id)
  forgetPhone(world, user, id)
  return accountOf(world, user).devices.delete(id)
}

export const auth = [
  route('POST /auth/refresh', { refresh_token: 'text' }, ({ world, body }) => {
    const pair = world.refresh(body.refresh_token)
    if (!pair) throw new Failure(401, 'unauthenticated')
    return pair
  }),

  route('POST /auth/otp/request', { ...BY, identity: 'text' }, ({ world, body }) => sendCode(world, body.identity)),
  route('POST /auth/otp/verify', { ...BY, identity: 'text', code: 'text' }, (call) => {
    const { identity, code } = call.body
    checkCode(call.world, identity, code)
    return enterByIdentity(call, identity)
  }),
  /** The token of a mailed link is the address itself, so that links can be written by hand. It works once. */
  route('POST /auth/link/verify', { ...BY, token: 'text' }, (call) => {
    const identity = call.body.token
    // Deleting the entry both proves that a message was sent and makes the link work once. The
    // code sent with it stops working too.
    if (!identity.includes('@') || !sentCodes(call.world).delete(identity)) throw new Failure(422, 'validation')
    return enterByIdentity(call, identity)
  }),

  route('POST /auth/guest', BY, (call) => {
    const { world, body } = call
    const device = body.device_id ?? ''
    const made = guests(world).get(device) ?? []
    // A device gets its existing guest account back. Accounts that have been upgraded or removed
    // are passed over but still count towards the limit.
    const known = made.map((id) => world.users.get(id)).find((user) => user?.guest)
    if (known) return signInDevice(call, known, { fresh: false })
    if (made.length >= MAX_GUESTS) throw new Failure(422, 'guest_limit')
    const guest = world.addUser({ guest: true })
    guests(world).set(device, [...made, guest.id])
    return signInDevice(call, guest, { fresh: true })
  }),

  route('POST /auth/password/login', { ...BY, identity: 'text', password: 'text' }, (call) => {
    const { world, body } = call
    const identity = body.identity.toLowerCase().replace(/^@/, '')
    const wrong = wrongPasswords(world).get(identity)
    // The lock runs from the latest wrong password. The count isn't reset when it ends, so one
    // more mistake locks the identity again.
    if (wrong && wrong.count >= MAX_ATTEMPTS && Date.now() - wrong.at < LOCK_MS) throw new Failure(429, null)
    // The password is part of the restore condition, so a wrong one doesn't bring a deleted
    // account back.
    const user =
      ownerOf(world, identity) ??
      world.findUser(({ username }) => username === identity) ??
      restoreAccount(
        world,
        ({ email, phone, username, password }) => password === body.password && [email, phone, username].includes(identity),
      )
    // An unknown identity, an account without a password and a wrong password all get the same
    // answer.
    if (!user?.password || user.password !== body.password) {
      wrongPasswords(world).set(identity, { count: (wrong?.count ?? 0) + 1, at: Date.now() })
      throw new Failure(422, 'validation')
    }
    wrongPasswords(world).delete(identity)
    const { known, totp } = accountOf(world, user)
    const contact = identityOf(user)
    // No second step for a device signed in before, or if the account has neither an active
    // authenticator nor an address to confirm.
    if (known.has(body.device_id ?? '') || (!totp?.on && !contact)) return signInDevice(call, user, { identity: contact })
    const challenge = `challenge-${world.nextId()}`
    challenges(world).set(challenge, { user, at: Date.now() })
    if (totp?.on) return { challenge, second: 'totp' }
    // Shows the first two and last four characters: 'abcdefghij' becomes 'ab•••ghij'.
    return { challenge, second: contact!.channel, masked: `${contact!.value.slice(0, 2)}•••${contact!.value.slice(-4)}` }
  }),
  route('POST /auth/password/verify', { ...BY, challenge: 'text', code: 'text' }, (call) => {
    const { world, body } = call
    const found = challenges(world).get(body.challenge)
    if (!found || Date.now() - found.at > CODE_LIFE_MS) throw new Failure(422, 'challenge_expired')
    // A wrong code leaves the challenge in place, so the user can try again until it expires.
    if (!isSecondStep(world, found.user, body.code)) throw new Failure(422, 'validation')
    challenges(world).delete(body.challenge)
    return signInDevice(call, found.user, { identity: identityOf(found.user) })
  }),

  route('POST /auth/recognize', { device_id: 'text' }, ({ world, body }) => {
    // 0 stands for a device this account doesn't know, and the filter drops it. Among the rest,
    // the latest sign-in wins, even if the device has signed out since.
    const lastSeenAt = (user: User) => accountOf(world, user).known.get(body.device_id) ?? 0
    const [user] = [...world.users.values()].filter(lastSeenAt).sort((a, b) => lastSeenAt(b) - lastSeenAt(a))
    if (!user) return { known: null }
    return {
      known: { name: user.name, photo: user.me.avatar ?? null, masked: user.username, identity: identityOf(user), guest: user.guest },
    }
  }),

  route('POST /auth/logout', (call) => void signOutDevice(call, deviceOf(call))),
  route('POST /auth/logout-all', (call) => {
    const { world, user } = call
    // Each step deletes the entry it is visiting, which a Map iterator allows.
    for (const id of accountOf(world, user).devices.keys()) signOutDevice(call, id)
    // Also ends tokens whose device has no entry in the list.
    world.revoke(({ userId }) => userId === user.id)
  }),
  route('GET /auth/devices', (call) => {
    const devices = [...accountOf(call.world, call.user).devices.values()]
    return { data: devices.map((device) => ({ ...device, current: device.device_id === deviceOf(call) })) }
  }),
  route('DELETE /auth/devices/:id', (call) => {
    const { id } = call.params
    // Unlike a logout, this makes the device take the second step again. It happens before the
    // 404, so it also works for a device that has already signed out.
    accountOf(call.world, call.user).known.delete(id!)
    if (!signOutDevice(call, id)) throw new Failure(404, 'not_found')
  }),
]
