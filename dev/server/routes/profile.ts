/*
 * Serves the user's own profile: its fields, pictures, place, consents, selfie verification and
 * messenger link. Most of it lives in `user.me`, while paid steps, verification times and link
 * nonces are kept in maps of the world. Routes that answer with profileReply also recompute the
 * first steps, so coins are paid while the reply is being built. No timer runs here: a
 * verification or link completes when a call looks at it after its delay has passed.
 */
import { randomUUID } from 'node:crypto'
import { isBlockedText } from '#/core/rules/checkWords'
import type { Taken } from '../fields'
import { type Call, Failure, invalidField, route } from '../route'
import type { User, World } from '../world'
import { addTally } from './badges'
import { keepFile } from './files'
import { announceArrival } from './friends'
import { holdingsOf } from './session'

interface Picture {
  id: number
  url: string
  is_avatar: boolean
}

interface Profile {
  birth_date?: string
  gender?: string
  interests?: string[]
  place?: { mode: string; city_id?: number }
  photos?: Picture[]
  avatar?: string | null
  flags?: Record<string, boolean>
  consents?: Record<string, string>
}
/**
 * This is a cast and not a copy, so whatever is written to the result is written to `user.me`.
 */
const profileOf = ({ me }: User) => me as Profile

function flagsOf(user: User): Record<string, boolean> {
  const profile = profileOf(user)
  // The new object is stored on the profile, so a flag that a caller sets on the result is kept.
  profile.flags ??= {}
  return profile.flags
}

const STEP_COINS = 10
/** Three, plus one that is about to replace another. */
const MAX_PICTURES = 4
const REVIEW_MS = 20_000
const LINK_MS = 5000

/** The first steps for which each user was paid. */
export const paidStepsIn = (world: World) => world.dataOf('quickStart', () => new Map<number, string[]>())

/** Completed first steps. Each is paid once. */
function paidSteps(world: World, user: User): string[] {
  const paid = paidStepsIn(world)
  const { birth_date, gender, interests = [], place, photos = [] } = profileOf(user)
  const done = {
    name: user.name !== '',
    basics: !!birth_date && !!gender,
    photo: photos.length > 0,
    interests: interests.length >= 3,
    place: !!place && place.mode !== 'off',
  }
  const steps = paid.get(user.id) ?? []
  // A step counts as new only if it is done and absent from the paid list, so undoing and
  // repeating it pays nothing. With name and photo paid and a third interest just added, the list
  // is ['interests'] and the user gets 10 coins.
  const fresh = Object.entries(done).flatMap(([step, isDone]) => (isDone && !steps.includes(step) ? [step] : []))
  if (fresh.length) holdingsOf(user).coins += fresh.length * STEP_COINS
  paid.set(user.id, [...steps, ...fresh])
  // Needs all five steps to be done at the same time, whatever was paid earlier. It is not cleared
  // here, so the flag outlives the later removal of a picture.
  if (Object.values(done).every(Boolean)) flagsOf(user).profile_completed = true
  return [...steps, ...fresh]
}

export const quickStartOf = (world: World, user: User) => ({ paid: paidSteps(world, user), reward: STEP_COINS })

const reviews = (world: World) => world.dataOf('verifications', () => new Map<number, number>())

/** Every selfie is accepted after a while. */
export function verificationOf(world: World, user: User) {
  const sentAt = reviews(world).get(user.id)
  const flags = flagsOf(user)
  // The result is stored as a flag, so a verified user who sends new selfies stays verified.
  // Without the flag, the state is 'pending' for the first 20 seconds after sending and 'none' if
  // nothing was sent.
  if (sentAt && Date.now() - sentAt > REVIEW_MS) flags.photo_verified = true
  const state = flags.photo_verified ? 'verified' : sentAt ? 'pending' : 'none'
  return { state, reason_text: null, has_photo: !!profileOf(user).photos?.length, shots: 3 }
}

/** The response to every change of the profile. */
function profileReply({ world, user }: Pick<Call, 'world' | 'user'>) {
  // Must come before the balance is read, because it may add coins that the same reply has to
  // show.
  const quick_start = quickStartOf(world, user)
  const { coins, diamonds } = holdingsOf(user)
  const { bio = '', interests = [], gender = null, birth_date = null } = user.me
  return { user: { name: user.name, bio, interests, gender, birth_date, coins, diamonds, quick_start } }
}

const PROFILE = { 'bio?': 'text:160|null', 'interests?': 'text[]', 'name?': 'text:40', 'gender?': 'text', 'birth_date?': 'text' } as const

function checkProfile({ name, bio, birth_date }: Taken<typeof PROFILE>): void {
  if (name !== undefined && name.length < 2) throw invalidField('name', 'length')
  if (isBlockedText(name ?? '', 'name')) throw invalidField('name', 'words')
  if (isBlockedText(bio ?? '', 'bio')) throw invalidField('bio', 'words')
  // Undefined means that the field was not sent. There is then no age to check.
  if (birth_date === undefined) return
  const years = (Date.now() - Date.parse(birth_date)) / (365.2425 * 24 * 60 * 60_000)
  // The condition is negated so that an unreadable date, which gives NaN, is rejected too.
  // Comparing with `years < 18 || years >= 101` would let it pass.
  if (!(years >= 18 && years < 101)) throw invalidField('birth_date', 'age')
}

/** The first picture is the avatar unless the user chose another. */
function chooseAvatar(user: User): void {
  const profile = profileOf(user)
  const photos = profile.photos ?? []
  // Callers run this after changing the list. When the avatar has been deleted, the first
  // remaining picture takes over, and with an empty list the avatar becomes null.
  if (photos[0] && !photos.some(({ is_avatar }) => is_avatar)) photos[0].is_avatar = true
  profile.avatar = photos.find(({ is_avatar }) => is_avatar)?.url ?? null
}

function pictureOf({ user, params }: Pick<Call, 'user' | 'params'>): Picture {
  const picture = profileOf(user).photos?.find(({ id }) => id === Number(params.id))
  // Only the user's own pictures are searched, so the id of someone else's picture ends here as
  // well.
  if (!picture) throw new Failure(404, 'not_found')
  return picture
}

addTally(({ world }, user) => {
  const { birth_date, photos, place, flags } = profileOf(user)
  // 'profile.full' reads the stored flag and pays nothing, whereas `verified` goes through
  // verificationOf and may itself complete a pending verification.
  return {
    'profile.done': Number(!!user.name && !!birth_date),
    'profile.full': Number(!!flags?.profile_completed),
    photo: photos?.length ? 1 : 0,
    location: Number(place?.mode === 'device'),
    verified: Number(verificationOf(world, user).state === 'verified'),
  }
})

const links = (world: World) => world.dataOf('telegramLinks', () => new Map<string, { user: number; at: number }>())

export const profile = [
  route('PATCH /me/profile', PROFILE, (call) => {
    const { user, body } = call
    // Runs before the first write, so one invalid field leaves the whole profile unchanged.
    checkProfile(body)
    const { name, ...fields } = body
    // Has to be worked out before the name is assigned. It limits the announcement to the change
    // from no name to a name, so later renames are not announced.
    const isNamedNow = !user.name && !!name
    if (name !== undefined) user.name = name
    if (isNamedNow) announceArrival(call, user)
    Object.assign(user.me, fields)
    return profileReply(call)
  }),

  route('POST /me/photos', { file: 'file', 'nsfw?': 'text' }, async (call) => {
    const { user } = call
    const profile = profileOf(user)
    profile.photos ??= []
    // Checked before the upload is kept, so a refused picture leaves no file behind.
    if (profile.photos.length >= MAX_PICTURES) throw new Failure(409, 'too_many')
    const photo = { id: call.world.nextId(), url: await keepFile(call, call.body.file), is_avatar: false }
    profile.photos.push(photo)
    chooseAvatar(user)
    return { photo, ...profileReply(call) }
  }),
  route('DELETE /me/photos/:id', (call) => {
    const gone = pictureOf(call)
    const profile = profileOf(call.user)
    // The list surely exists, since pictureOf would have thrown otherwise.
    profile.photos = profile.photos!.filter((photo) => photo !== gone)
    chooseAvatar(call.user)
  }),
  route('PUT /me/photos/order', { ids: 'number[]' }, ({ user, body: { ids } }) => {
    // Pictures missing from `ids` share the last place and keep their relative order, as the sort
    // is stable. Pictures 5, 6, 7 with ids [7, 5] get places 1, 2, 0 and end up as 7, 5, 6. The
    // avatar mark moves with its picture.
    const place = ({ id }: Picture) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
    profileOf(user).photos?.sort((a, b) => place(a) - place(b))
  }),
  route('POST /me/photos/:id/avatar', (call) => {
    const face = pictureOf(call)
    // Every picture is rewritten, so exactly one carries the mark afterwards.
    for (const photo of profileOf(call.user).photos!) photo.is_avatar = photo === face
    chooseAvatar(call.user)
  }),

  route('PUT /me/place', { mode: 'text', 'city_id?': 'number' }, (call) => {
    const { mode, city_id } = call.body
    // The place is replaced as a whole, so a city chosen earlier does not survive a switch to
    // another mode.
    profileOf(call.user).place = mode === 'manual' ? { mode, city_id } : { mode }
    return profileReply(call)
  }),
  route('POST /me/consents', { doc: 'text', version: 'text' }, ({ user, body }) => {
    const profile = profileOf(user)
    profile.consents = { ...profile.consents, [body.doc]: body.version }
  }),

  route('GET /me/verification', ({ world, user }) => ({ data: verificationOf(world, user) })),
  route('POST /me/verification', { shots: 'file[]' }, ({ world, user, body: { shots } }) => {
    if (shots.length !== 3 || !shots.every(({ size }) => size > 0)) throw invalidField('shots', 'missing')
    if (!profileOf(user).photos?.length) throw new Failure(409, 'no_photo')
    // Sending again overwrites the time and restarts the wait.
    reviews(world).set(user.id, Date.now())
    return { data: verificationOf(world, user) }
  }),

  route('POST /me/telegram/start', { locale: 'text' }, ({ world, user }) => {
    if (user.me.telegram) throw new Failure(409, 'telegram_already_linked')
    const nonce = randomUUID()
    links(world).set(nonce, { user: user.id, at: Date.now() })
    return { nonce, url: `https://telegram.example/kivora?start=${nonce}`, expires_in: 600 }
  }),
  /** The user confirms in the messenger after some seconds. */
  route('POST /auth/telegram/poll', { nonce: 'text', device_id: 'text|null' }, ({ world, body }) => {
    const link = links(world).get(body.nonce)
    const user = link && world.users.get(link.user)
    // Covers an unknown nonce, one already used and a user who no longer exists.
    if (!user) throw new Failure(410, 'telegram_nonce_expired')
    if (Date.now() - link.at < LINK_MS) return { status: 'pending' }
    // A nonce links once. Polling again after 'linked' gives the 410 above.
    links(world).delete(body.nonce)
    user.me.telegram = { username: user.username, linked_at: Date.now() }
    return { status: 'linked' }
  }),
]
