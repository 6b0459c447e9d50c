/*
 * Deals the cards of people around a user and handles passes, extra cards and boosts. GET /around
 * orders the candidates, cuts them to the map box, drops those already decided on, applies the
 * user's wishes and then takes one page. Passes are kept per user and shared with hasDecided, so a
 * passed person stays away until the pass is undone. Passing spends a card and undoing it reverses
 * that.
 */
import { haversineKm } from '#/lib/geo'
import { filterNameOf, interestById } from '#/people/interests'
import { type Call, Failure, route } from '../route'
import { likedBy, likesOf, visitsTo } from '../town/bonds'
import { placeOf, userCard } from '../town/card'
import { privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { addTally } from './badges'
import { cardsOf, isGold, quotaOf, spendCard } from './cards'
import { haveMatched } from './chats'
import { peopleFor, personOf } from './people'
import { holdingsOf } from './session'
import { isHiddenFrom } from './standing'

const BY_EXTRA = 10
const PACK_PRICE = 90

const passesOf = (world: World, { id }: User) => world.dataOf(`passes.${id}`, () => new Set<number>())
/** Whether the user has liked or passed a person, or matched with them. */
export const hasDecided = (world: World, user: User, person: User): boolean =>
  likesOf(world, user).has(person.id) || passesOf(world, user).has(person.id) || haveMatched(world, user, person)

/** Distance from a user to another one in km. Others without a location, or with a hidden distance, count as farthest away. */
function distanceKm(user: User, other: User): number {
  const [from, to] = [placeOf(user).place, placeOf(other).place]
  // If the user has no location either, everyone gets the same value, and the rank alone sets the
  // order.
  return from && to && !privacyOf(other).distanceHidden ? haversineKm([from.lng, from.lat], [to.lng, to.lat]) : Number.MAX_VALUE
}

/** The nearest users first. Without locations, the order is random but stays the same for each user, and begins with residents. */
function dealPeople({ world, user, query }: Call, all = false): User[] {
  // People with `ways` count as present at any time. Others must have been seen within 24 hours,
  // and a missing time counts as long ago.
  const isThere = ({ ways, seenAt = 0 }: User) => ways || Date.now() - seenAt < 24 * 60 * 60_000
  // With `all`, absence and privacy are ignored, so a cursor still has a position after its user
  // has gone offline or hidden.
  const people = all
    ? [...world.users.values()]
    : peopleFor(world, user).filter((person) => isThere(person) && !privacyOf(person).hidden && !isHiddenFrom(world, person, 'around'))
  const cityOf = ({ me }: User) => (me.place as { city_id?: number } | undefined)?.city_id
  // A missing or unreadable city_id becomes 0 or NaN, and the user's own city is used instead.
  const city = Number(query.get('city_id')) || cityOf(user)
  // City scope returns before the sort, so these people keep the order of the list.
  if (query.get('scope') === 'city') return people.filter((person) => cityOf(person) === city)
  // The rank depends on the two ids and `ways`, not on the time, so pages fit together. Person 3
  // seen by user 5 gets 7963509798 % 1009 = 505, or 605 without `ways`.
  return people
    .map((person) => ({
      person,
      km: distanceKm(user, person),
      rank: ((person.id * 2654435761 + user.id * 40503) % 1009) + (person.ways ? 0 : 100),
    }))
    .sort((a, b) => a.km - b.km || a.rank - b.rank)
    .map(({ person }) => person)
}

/** Users inside the requested part of the map: west, south, east and north. */
function filterByBox({ world, query }: Call, people: User[]): User[] {
  // Without bbox the split gives one empty string, so south is undefined and nobody is filtered
  // out. A part that isn't a number becomes NaN, which matches nobody.
  const [west, south, east, north] = (query.get('bbox') ?? '').split(',').map(Number)
  if (west === undefined || south === undefined || east === undefined || north === undefined) return people
  return people.filter((person) => {
    const { place } = userCard(world, person)
    return place && place.lng >= west && place.lng <= east && place.lat >= south && place.lat <= north
  })
}

/**
 * Every field is optional, and filterByWishes fills in what is missing.
 */
interface Wanted {
  gender?: string
  ageMin?: number
  ageMax?: number
  verifiedOnly?: boolean
  presence?: string
  interests?: string[]
}

const PRESENT_WITHIN_MS: Record<string, number> = { now: 2 * 60_000, recent: 60 * 60_000, today: 24 * 60 * 60_000 }

/** Users who match the filters. Gender and online status are filters for Gold members. */
function filterByWishes({ world, user }: Call, people: User[]): User[] {
  const wanted = (holdingsOf(user).settings.discovery ?? {}) as Wanted
  const { gender = 'all', presence = 'all', interests = [] } = wanted
  // For other users, saved gender and presence wishes are ignored rather than refused.
  const gold = isGold(user)
  return people.filter((person) => {
    // An unknown age passes the age limits, while an unknown last visit fails a presence wish. For
    // `now`, someone seen 90 seconds ago passes and someone seen three minutes ago doesn't. One
    // shared interest is enough.
    const card = userCard(world, person, user)
    return (
      (card.age === null || (card.age >= (wanted.ageMin ?? 18) && card.age <= (wanted.ageMax ?? 99))) &&
      (!wanted.verifiedOnly || card.flags.photo_verified) &&
      (!gold || gender === 'all' || card.gender === gender) &&
      (!gold || presence === 'all' || Date.now() - (card.last_seen_at ?? 0) <= PRESENT_WITHIN_MS[presence]!) &&
      (!interests.length || card.interests.some((id: string) => interests.includes(filterNameOf(interestById(id)?.label.fa ?? id))))
    )
  })
}

// An end time in the past counts as well, so a finished boost still scores.
addTally((_, user) => ({ boost: user.me.boost_until ? 1 : 0 }))

const STAR_MINUTES = 10

function boostOf(world: World, user: User) {
  const until = Number(user.me.boost_until ?? 0)
  // Without a stored start, the boost is taken to have begun an hour before its end.
  const from = Number(user.me.boost_from ?? until - 60 * 60_000)
  // Without a boost there are no visits. Visits after its end still count, because only the start
  // is a limit.
  const visits = [...visitsTo(world, user)].filter(([, { at }]) => until && at >= from).sort(([, a], [, b]) => b.at - a.at)
  return {
    lit: until > Date.now(),
    from: until ? from : null,
    until: until || null,
    views: visits.length,
    likes: likedBy(world, user).length,
    requests: 0,
    faces: visits.flatMap(([id, { at }]) => {
      // Visitors whose account is gone have no face here but remain in the number of views.
      const visitor = world.users.get(id)
      return visitor ? [{ user: userCard(world, visitor, user), at }] : []
    }),
  }
}

export const around = [
  /** With `peek`, as on the radar, the response includes users whom the caller has already liked or passed. */
  route('GET /around?limit&cursor&scope&city_id&bbox&peek&place&with_place', (call) => {
    const { world, user, query } = call
    const there = filterByBox(call, dealPeople(call))
    // Kept apart from the later filters so that an empty page can tell whether the wishes or
    // something else left nobody.
    const open = query.get('peek') ? there : there.filter((person) => !hasDecided(world, user, person))
    const wanted = filterByWishes(call, open)
    // The cursor is a user instead of a position, because cards before it may have been decided since.
    const place = new Map(dealPeople(call, true).map(({ id }, k) => [id, k]))
    // An unknown cursor gives -1, which starts from the first person.
    const from = place.get(Number(query.get('cursor'))) ?? -1
    const left = wanted.filter(({ id }) => place.get(id)! > from)
    // A limit that is missing or 0 means 20, and 100 is the most.
    const page = left.slice(0, Math.min(Number(query.get('limit')) || 20, 100))
    // With 45 people and a limit of 20, the pages hold 20, 20 and 5, and the third has no cursor.
    const last = left.length > page.length ? page.at(-1)!.id : null
    const data = page.map((person) => userCard(world, person, user))
    const empty = data.length ? undefined : { reason: open.length ? 'filters' : 'other', wider: open.length }
    const cursor = last && world.chooseForm(String(last), last)
    return { data, meta: { cursor, scope: query.get('scope'), quota: quotaOf(world, user), empty } }
  }),

  route('POST /around/extra', { source: 'text' }, ({ world, user, body }) => {
    const holdings = holdingsOf(user)
    // Any other source adds the cards without a charge.
    if (body.source === 'pack') {
      if (holdings.diamonds < PACK_PRICE) throw new Failure(422, 'insufficient', { quota: quotaOf(world, user) })
      holdings.diamonds -= PACK_PRICE
    }
    cardsOf(world, user).extra += BY_EXTRA
    return { quota: quotaOf(world, user), diamonds: holdings.diamonds }
  }),

  route('POST /users/:id/pass', (call) => {
    const { world, user } = call
    const { id } = personOf(call, call.params.id)
    // A repeated pass must not spend a second card.
    if (passesOf(world, user).has(id)) return
    passesOf(world, user).add(id)
    spendCard(world, user)
  }),
  route('DELETE /users/:id/pass', ({ world, user, params }) => {
    // Deleting reports whether there was a pass, so a repeated undo doesn't give back another
    // card.
    if (passesOf(world, user).delete(Number(params.id))) spendCard(world, user, -1)
  }),

  /** The user's own card starts a free boost. */
  route('POST /me/boost/mirror', ({ user }) => {
    const from = Date.now()
    const ends_at = from + STAR_MINUTES * 60_000
    // A running boost is neither extended nor restarted.
    if (Number(user.me.boost_until ?? 0) > from) return { gift: null }
    // The start is stored because boostOf would otherwise assume an hour, and this boost lasts ten
    // minutes.
    Object.assign(user.me, { boost_from: from, boost_until: ends_at })
    return { gift: { minutes: STAR_MINUTES, ends_at } }
  }),
  route('GET /me/boost', ({ world, user }) => boostOf(world, user)),
]
