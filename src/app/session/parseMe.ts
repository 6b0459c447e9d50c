/*
 * Turns the raw response about the account into one typed object, from which the steps after
 * loading take their values. Missing texts and numbers mostly become `null`, while the name and
 * bio become empty strings and counts become 0. Only a missing user id makes it throw. `access`,
 * `verification` and `welcome_gift` pass through unchecked, so whoever uses them has to parse
 * them.
 */
import type { Counts } from '#/account/countsStore'
import type { ServerBalances } from '#/account/quickStartStore'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'

/** The response of GET /me, as far as the app uses it. This is the only place that sets defaults for missing or invalid fields. */
export interface Me {
  /** Changes and purchases since then are newer: see `requestTimeOf`. */
  requestedAt: number
  user: {
    id: number
    username: string | null
    name: string
    bio: string
    gender: string | null
    interests: string[] | null
    birth: { y: number; m: number; d: number } | null
    place: { mode: 'off' | 'manual' | 'device'; city_id: number | null } | null
    /** Absent: unknown. Null: not linked. */
    telegram?: { username: string; linked_at: number } | null
    email: string | null
    phone: string | null
    flags: Record<string, unknown> | null
    terms: string | null
    counts: Counts
    settings: Record<string, unknown> | null
    coins: number | null
    diamonds: number | null
    gold_until: number | null
    boost_until: number | null
    xp: number | null
    quick_start: ServerBalances['quick_start']
    /** Null if the server has sent something else than a list. That removes no photos. */
    photos: unknown[] | null
    /** Parsed by the features that store them. */
    verification: unknown
    welcome_gift: unknown
  }
  /**
   * Undefined, not `null`, if the response has no usable list.
   */
  sanctions?: unknown[]
  notices?: unknown[]
  access: unknown
  blocks: { block: number[]; mute: number[] }
}

/**
 * Reads "1990-04-12" as y 1990, m 4, d 12. A missing value becomes an empty string, whose only
 * part is the number 0, so the result is `null`. A part that is zero or no number, as in
 * "1990-00-12", also discards the whole date.
 */
function parseBirth(value: unknown): Me['user']['birth'] {
  const [y, m, d] = String(value ?? '')
    .split('-')
    .map(Number)
  return y && m && d ? { y, m, d } : null
}

function parsePlace(value: unknown): Me['user']['place'] {
  const { mode, city_id } = fieldsOf(value)
  // An unknown mode discards the city as well, whereas a known mode with an invalid city keeps the
  // mode and has `null` as its city.
  return mode === 'off' || mode === 'manual' || mode === 'device' ? { mode, city_id: numberOf(city_id) } : null
}

export function parseMe(reply: unknown): Me {
  const me = fieldsOf(reply)
  const user = fieldsOf(me.user)
  const id = numberOf(user.id)
  // There is no sensible default for whose account this is, so the whole response is rejected. An
  // id of 0 counts as missing, too.
  if (!id) throw new Error('/me without a user')
  const identity = fieldsOf(user.identity)
  const counts = fieldsOf(user.counts)
  const countOf = (name: string) => numberOf(counts[name]) ?? 0
  // Three cases have to stay apart. Without the key, the result lacks it as well, which means
  // unknown. With `null`, it is `null`, which means not linked. With `{ username: 'sara' }`, it is
  // `{ username: 'sara', linked_at: 0 }`. That's why the key is added below only if the server has
  // sent it.
  const telegram = user.telegram ? fieldsOf(user.telegram) : null
  const blocks = fieldsOf(me.blocks)
  return {
    requestedAt: requestTimeOf(reply),
    user: {
      id,
      username: textOf(user.username),
      name: textOf(user.name) ?? '',
      bio: textOf(user.bio) ?? '',
      gender: textOf(user.gender),
      interests: listOf(user.interests, 'string'),
      birth: parseBirth(user.birth_date),
      place: parsePlace(user.place),
      ...('telegram' in user && {
        telegram: telegram ? { username: textOf(telegram.username) ?? '', linked_at: numberOf(telegram.linked_at) ?? 0 } : null,
      }),
      email: textOf(identity.email),
      phone: textOf(identity.phone),
      flags: user.flags ? fieldsOf(user.flags) : null,
      terms: textOf(fieldsOf(user.consents).terms),
      counts: {
        views: countOf('views'),
        viewsToday: countOf('views_today'),
        viewsWeek: countOf('views_week'),
        likes: countOf('likes'),
        friends: countOf('friends'),
        posts: countOf('posts'),
        followers: countOf('followers'),
        following: countOf('following'),
      },
      settings: user.settings ? fieldsOf(user.settings) : null,
      coins: numberOf(user.coins),
      diamonds: numberOf(user.diamonds),
      gold_until: numberOf(user.gold_until),
      boost_until: numberOf(user.boost_until),
      xp: numberOf(user.xp),
      quick_start: user.quick_start ? fieldsOf(user.quick_start) : null,
      photos: user.photos === undefined ? [] : listOf(user.photos, 'object'),
      verification: user.verification,
      welcome_gift: user.welcome_gift,
    },
    sanctions: listOf(me.sanctions, 'object') ?? undefined,
    notices: listOf(me.notices, 'object') ?? undefined,
    access: me.access,
    blocks: { block: optionalList(blocks.block, 'number'), mute: optionalList(blocks.mute, 'number') },
  }
}
