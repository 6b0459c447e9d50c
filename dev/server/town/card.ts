import { serverDayStart } from '#/core/clock/serverDay'
import { allCities } from '#/core/text/cities'
import { cityCoords } from '#/core/text/cityCoords'
import { fnv1a } from '#/lib/fnv1a'
import { levelOf } from '#/rewards/level/progressStore'
import { lookOf } from '../routes/style'
import type { User, World } from '../world'
import { areApart, followersOf, followingOf, friendsOf, likedBy, visitsTo } from './bonds'
import { privacyOf } from './privacy'

interface Place {
  mode?: string
  city_id?: number | null
  lng?: number
  lat?: number
}

/** A city's id is its line number in the gazetteer. */
export const cityId = (slug: string): number => allCities().findIndex(({ id }) => id === slug) + 1

export function placeOf({ id, me }: User) {
  const place = (me.place ?? {}) as Place
  const city = place.mode === 'off' ? undefined : allCities()[(place.city_id ?? 0) - 1]
  const middle = cityCoords(city?.id)
  if (!city || !middle) return { city: null, place: null }
  // A fixed random point in the city, always the same for a user, and never exact.
  const scatter = (salt: string) => ((fnv1a(`${salt}${id}`) % 1000) / 1000 - 0.5) * 0.09
  const lng = place.lng ?? middle[0] + scatter('lng')
  const lat = place.lat ?? middle[1] + scatter('lat')
  return {
    city: { id: place.city_id!, name: city.name },
    place: { lng: Number(lng.toFixed(4)), lat: Number(lat.toFixed(4)), m: 700, src: place.mode === 'device' ? 'device' : 'manual' },
  }
}

function ageOf(birth: unknown): number | null {
  const [year, month, day] = String(birth ?? '')
    .split('-')
    .map(Number)
  if (!year || !month || !day) return null
  const today = new Date()
  const had = today.getMonth() + 1 > month || (today.getMonth() + 1 === month && today.getDate() >= day)
  return today.getFullYear() - year - (had ? 0 : 1)
}

const HALF_HOUR = 30 * 60_000

/** Real users are online while their app sends requests. Residents have hours: most are online by day, some by night. */
function presenceOf({ id, ways, seenAt }: User): { online: boolean; last_seen_at: number | null } {
  const now = Date.now()
  if (!ways) return { online: now - (seenAt ?? 0) < 2 * 60_000, last_seen_at: seenAt ?? null }
  const isThere = (at: number) => {
    const hour = new Date(at).getHours()
    const isNight = hour < 7
    const chance = isNight ? (ways.owl ? 60 : 3) : hour > 17 ? 45 : 28
    return fnv1a(`${id} ${Math.floor(at / HALF_HOUR)}`) % 100 < chance
  }
  if (isThere(now)) return { online: true, last_seen_at: now }
  let last = Math.floor(now / HALF_HOUR) * HALF_HOUR
  while (!isThere(last - 1) && now - last < 3 * 24 * 60 * 60_000) last -= HALF_HOUR
  return { online: false, last_seen_at: last - (fnv1a(`${id} seen`) % (HALF_HOUR / 2)) }
}

/** How well two users match, in percent: shared interests and some chance. */
function matchOf({ id, me }: User, viewer: User): number {
  const own = (viewer.me.interests ?? []) as string[]
  const shared = ((me.interests ?? []) as string[]).filter((interest) => own.includes(interest)).length
  return Math.min(98, 46 + shared * 11 + (fnv1a(`${Math.min(id, viewer.id)} ${Math.max(id, viewer.id)}`) % 22))
}

type Extra = (world: World, user: User, viewer: User | undefined) => { counts?: Record<string, number> } & Record<string, unknown>
const extras = new Set<Extra>()
/** Adds another feature's data to a user's card: `addToCard((world, user) => ({ counts: { posts: … } }))`, beside its routes. */
export function addToCard(extra: Extra): void {
  extras.add(extra)
}

const extrasOf = (world: World, user: User, viewer?: User) => [...extras].map((extra) => extra(world, user, viewer))

const DAY = 24 * 60 * 60_000

/** A user's view, like and follower counts, with the same names as in /me. */
export function countsOf(world: World, user: User, more = extrasOf(world, user)) {
  const visits = [...visitsTo(world, user).values()]
  const since = (from: number) => visits.filter(({ at }) => at >= from).length
  return {
    views: visits.reduce((sum, { n }) => sum + n, 0),
    views_today: since(serverDayStart(Date.now())),
    views_week: since(Date.now() - 7 * DAY),
    followers: followersOf(world, user).length,
    following: followingOf(world, user).length,
    friends: friendsOf(world, user).length,
    likes: likedBy(world, user).length,
    posts: 0,
    ...Object.assign({}, ...more.map(({ counts }) => counts)),
  }
}

/** Verification badges. */
const SEALS = ['photo_verified', 'official', 'staff', 'good']

/** Fields that a user hides from everyone else. After a block, neither of the two sees when the other is online. */
function hiddenFields(world: World, user: User, viewer?: User) {
  if (viewer === user) return {}
  const { ageHidden, distanceHidden, lastSeen } = privacyOf(user)
  const isUnseen = lastSeen === 'nobody' || (!!viewer && areApart(world, user, viewer))
  return {
    ...(ageHidden && { age: null }),
    ...(distanceHidden && { place: null }),
    ...(isUnseen && { online: false, last_seen_at: null }),
  }
}

/** A user's card as in all responses. With a viewer, it includes the relation between the two. */
export function userCard(world: World, user: User, viewer?: User) {
  const { id, username, name, me } = user
  const photos = ((me.photos ?? []) as { url: string }[]).map(({ url }) => ({ url }))
  const flags = (me.flags ?? {}) as Record<string, boolean>
  const more = extrasOf(world, user, viewer)
  return {
    id,
    name,
    username,
    age: ageOf(me.birth_date),
    gender: (me.gender as string | undefined) ?? null,
    flags: Object.fromEntries(SEALS.map((name) => [name, flags[name] === true])),
    gold: Number(me.gold_until ?? 0) > Date.now(),
    style: lookOf(world, user),
    starred: me.starred === true,
    match: viewer && viewer !== user ? matchOf(user, viewer) : 0,
    visit: (viewer && visitsTo(world, viewer).get(id)) ?? null,
    ...placeOf(user),
    photos,
    avatar: (me.avatar as string | null | undefined) ?? photos[0]?.url ?? null,
    ...presenceOf(user),
    level: (me.level as number | undefined) ?? levelOf(Number(me.xp ?? 0)).level,
    joined_at: (me.joined_at as number | undefined) ?? null,
    interests: (me.interests as string[] | undefined) ?? [],
    bio: (me.bio as string | undefined) ?? '',
    height_cm: (me.height_cm as number | undefined) ?? 0,
    education: (me.education as string | undefined) ?? null,
    smokes: me.smokes === true,
    languages: (me.languages as string[] | undefined) ?? [],
    ...Object.assign({}, ...more),
    counts: countsOf(world, user, more),
    ...hiddenFields(world, user, viewer),
  }
}
