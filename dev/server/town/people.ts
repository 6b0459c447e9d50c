/*
 * Creates the residents and the ties between them, and gives each new user a circle of
 * acquaintances. The start goes in stages: accounts first, then friendships, follows and likes
 * drawn for each pair, and finally profile visits derived from those ties. Later, residents look
 * at the profiles of present users, follow or like them, and respond when they are followed or
 * liked. Whether a user has `ways` separates residents from real users throughout. Other habits
 * build on these ties, so this one has to run before them.
 */
import { PORTRAITS, type Portrait, SCENES } from '#/core/rules/pictures'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import { allCities } from '#/core/text/cities'
import { xpForLevel } from '#/rewards/level/progressStore'
import { giveLike } from '../routes/likes'
import { actorOf, notifyUser } from '../routes/notifications'
import { recordVisit } from '../routes/people'
import type { User, World } from '../world'
import { befriend, follow, followersOf, isFollowing, like, likedBy, likesOf, visit } from './bonds'
import { cityId } from './card'
import type { Habits, Moment } from './life'
import { RESIDENTS } from './residents'
import { suitsTopic } from './topics'
import { addUnusualPeople, greetUnusualPerson } from './unusual'

/**
 * How a resident behaves. The presence of this object is what makes a user a resident: `Life`
 * sorts users into `people` and `visitors` by it.
 */
export interface Ways {
  lang: 'fa' | 'en'
  /** Answers within seconds; others take longer. */
  quick: boolean
  /** Likes posts and profiles but never writes. */
  onlyLikes: boolean
  /** Invites others to games. */
  plays: boolean
  /** Is online at night. */
  owl: boolean
}

const LOOKS: StyleLook[] = [
  { aura: 'aura.glow' },
  { aura: 'aura.frost', name: 'name.frost' },
  { name: 'name.rose' },
  { name: 'name.mint' },
  { aura: 'aura.ember', name: 'name.ember' },
  { aura: 'aura.royal', name: 'name.gold', bubble: 'bubble.gilt' },
]

const DAY = 24 * 60 * 60_000

/** The least used portrait, and among those the one closest in age. */
function portraitFor(gender: string, age: number, used: Map<Portrait, number>): Portrait {
  // One earlier use costs 1000 and a year of age difference costs 1, so the number of uses decides
  // first. An unused face 30 years off (30) beats a used one of the exact age (1000).
  const cost = (portrait: Portrait) => (used.get(portrait) ?? 0) * 1000 + Math.abs(portrait.age - age)
  // On equal cost the earlier portrait stays. There must be at least one portrait for the gender,
  // because `reduce` without a start value throws on an empty list.
  const face = PORTRAITS.filter((portrait) => portrait.gender === gender).reduce((best, other) => (cost(other) < cost(best) ? other : best))
  used.set(face, (used.get(face) ?? 0) + 1)
  return face
}

/** Turns a resident into a real user, who has signed in as them. The town no longer acts for them. */
export function becomeRealUser(person: User): void {
  const { me } = person
  person.waysUntil = Date.now()
  // Each moment sorts the users anew, so from the next one on this person is missing from `people`
  // and can count as a visitor.
  delete person.ways
  // Residents joined long ago, and the app computes the level from experience points.
  me.consents ??= { terms: '1.0', privacy: '1.0' }
  // Must come before `level` is deleted, as it reads it. The larger value wins, so experience
  // above the level's minimum isn't lost.
  me.xp = Math.max(Number(me.xp ?? 0), xpForLevel(Number(me.level ?? 1)))
  delete me.level
}

export const people: Habits = {
  name: 'people',
  startTown({ world, random, pick }) {
    openCities(world)
    const used = new Map<Portrait, number>()
    const chance = (percent: number) => random() * 100 < percent
    const everyone = RESIDENTS.map(({ gender, age, city, name, username, interests, ways, bio, lang }) => {
      const face = portraitFor(gender, age, used)
      // `filter` returns a new array, so the shuffle leaves the order of `SCENES` alone.
      const life = SCENES.filter(({ topic }) => suitsTopic(topic, interests)).sort(() => random() - 0.5)
      const photos = [face, ...(chance(60) ? life.slice(0, 2) : [])].map(({ src, hash }) => ({ id: world.nextId(), url: src, blur: hash }))
      // The extra fraction spreads the birthdays over the year. It stays below 1 so that nobody
      // turns out a year older: an age of 30 becomes 30 to 30.95 years.
      const born = new Date(Date.now() - (age + random() * 0.95) * 365.25 * DAY)
      return world.addUser({
        username,
        name,
        email: `${username}@town.example`,
        ways: {
          lang,
          quick: ways.includes('quick'),
          onlyLikes: ways.includes('likes'),
          plays: ways.includes('plays'),
          owl: ways.includes('owl'),
        },
        me: {
          gender,
          birth_date: born.toISOString().slice(0, 10),
          bio,
          interests,
          place: { mode: 'manual', city_id: cityId(city) },
          avatar: face.src,
          photos,
          flags: { photo_verified: chance(45), good: chance(6), profile_completed: true },
          gold_until: chance(12) ? Date.now() + 90 * DAY : null,
          style: chance(20) ? pick(LOOKS) : {},
          starred: chance(4),
          level: 1 + Math.floor(random() ** 2 * 24),
          joined_at: Date.now() - Math.floor((3 + random() * 500) * DAY),
          height_cm: Math.round((gender === 'w' ? 156 : 168) + random() * 18),
          education: pick(['diploma', 'bachelor', 'bachelor', 'master']),
          smokes: chance(15),
          languages: lang === 'fa' ? (chance(40) ? ['fa', 'en'] : ['fa']) : ['en', ...(chance(50) ? ['fa'] : [])],
        },
      })
    })
    // Residents who live close or share interests know each other more often, and some are known by everyone.
    const fame = new Map(everyone.map(({ id }) => [id, 0.4 + random() ** 4 * 5]))
    // Each pair comes up twice, once in each direction, and it is the other person's fame that
    // counts. So a famous resident gains many followers without following many.
    for (const one of everyone)
      for (const other of everyone) {
        if (one === other) continue
        const sameCity = (one.me.place as { city_id: number }).city_id === (other.me.place as { city_id: number }).city_id
        const shared = (one.me.interests as string[]).filter((interest) => (other.me.interests as string[]).includes(interest)).length
        // A percentage. The same city and two shared interests give 3 + 7 + 10 = 20; a fame of 0.4
        // makes that 8, while a fame of 5 makes it 100, which is certain.
        const pull = (3 + (sameCity ? 7 : 0) + shared * 5) * fame.get(other.id)!
        if (chance(pull)) (random() < 0.45 ? befriend : follow)(world, one, other)
        if (chance(pull * 0.7)) likesOf(world, one).add(other.id)
      }
    for (const resident of everyone) {
      // Everyone who follows or likes a resident has visited their profile, and so have some others.
      const lookers = new Set([...likedBy(world, resident), ...followersOf(world, resident), ...everyone.filter(() => chance(12))])
      const looks = [...lookers].map((person) => ({ person, at: Math.round(Date.now() - random() * 20 * DAY) }))
      // Visits are recorded from oldest to newest. The random 12% may include the resident, whose
      // own visit is skipped.
      for (const { person, at } of looks.sort((a, b) => a.at - b.at)) if (person !== resident) visit(world, person, resident, at)
    }
    // These people aren't in `everyone`, so the random ties and visits above don't involve them.
    addUnusualPeople(world)
  },
  greetVisitor(moment, visitor) {
    const { world, random } = moment
    // The slices below share this one ranking and overlap on purpose: 0–15 become friends, 16–33
    // follow, 28–39 like, and everybody from 10 on has visited. The best ranked, mostly speakers
    // of the user's language, thus become friends.
    const known = acquaintances(moment, visitor, 60)
    const ago = (hours: number) => Math.round(Date.now() - 2 * 60_000 - random() * hours * HOUR)
    for (const friend of known.slice(0, 16)) befriend(world, friend, visitor)
    for (const [k, fan] of known.slice(16, 34).entries()) {
      follow(world, fan, visitor)
      if (k < 5) notifyUser(moment, visitor, 'people.follow', { actor: actorOf(fan) }, ago(50), k > 1)
    }
    for (const [k, admirer] of known.slice(28, 40).entries()) {
      like(world, admirer, visitor)
      if (k < 4) notifyUser(moment, visitor, 'people.like', { actor: actorOf(admirer) }, ago(70), k > 1)
    }
    // The first 40 visits spread over four days and the rest over six hours, so that the digest in
    // `news` finds some from the last day.
    const looks = known.slice(10).map((person, k) => ({ person, at: ago(k < 40 ? 96 : 6) }))
    for (const { person, at } of looks.sort((a, b) => a.at - b.at)) visit(world, person, visitor, at)
    greetUnusualPerson(moment, visitor)
  },
  every: {
    look: [
      170,
      (moment) => {
        const { visitors, people, pick, random } = moment
        for (const visitor of visitors) {
          const person = pick(people)
          if (!person) return
          recordVisit(moment, person, visitor, random() < 0.6)
        }
      },
    ],
    meet: [
      7 * 60,
      (moment) => {
        const { world, visitors, pick, random } = moment
        for (const visitor of visitors) {
          // The ranking is drawn again each time, so the candidates vary from one run to the next.
          const person = pick(acquaintances(moment, visitor, 40))
          if (!person) return
          // Someone who already follows the visitor ends up in the other branch and gives a like.
          if (random() < 0.5 && !isFollowing(world, person, visitor)) {
            follow(world, person, visitor)
            notifyUser(moment, visitor, 'people.follow', { actor: actorOf(person) })
          } else giveLike(moment, person, visitor)
        }
      },
    ],
  },
  on: {
    /** Most residents follow back. */
    'people.followed'(moment, { who, whom }: { who: number; whom: number }) {
      const { world, random } = moment
      const [visitor, person] = [world.users.get(who), world.users.get(whom)]
      // The last check keeps a resident who already follows from causing a second notification.
      if (!visitor || !person?.ways || random() < 0.3 || isFollowing(world, person, visitor)) return
      follow(world, person, visitor)
      notifyUser(moment, visitor, 'people.follow', { actor: actorOf(person) })
    },
    /** Some residents like back. */
    'people.liked'(moment, { who, whom }: { who: number; whom: number }) {
      const { world, random } = moment
      const [visitor, person] = [world.users.get(who), world.users.get(whom)]
      if (visitor && person?.ways && random() < 0.5) giveLike(moment, person, visitor)
    },
  },
}

const HOUR = 60 * 60_000

/** Residents who speak the new user's language, and a few others. */
function acquaintances({ people, random }: Moment, visitor: User, count: number): User[] {
  // The bonus outweighs most draws but not all: a speaker of another language with 0.9 still ranks
  // above a fellow speaker with 0.1 + 0.75 = 0.85.
  const ranked = people.map((person) => ({ person, rank: random() + (person.ways!.lang === visitor.lang ? 0.75 : 0) }))
  return ranked
    .sort((a, b) => b.rank - a.rank)
    .slice(0, count)
    .map(({ person }) => person)
}

/** Users can choose any city. */
function openCities(world: World): void {
  // Adds the cities to the existing bootstrap data and leaves its other fields. The ids are
  // positions counted from 1, so they depend on the order of `allCities`.
  Object.assign(
    world.dataOf<object>('bootstrap', () => ({})),
    { cities: allCities().map(({ id }, i) => ({ id: i + 1, slug: id })) },
  )
}
