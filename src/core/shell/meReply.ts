import type { Counts } from '#/account/countsStore'

/** What GET /me says, as far as the app reads it. A missing or odd field gives its default here and nowhere else. */
export interface Me {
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
    flags: Record<string, unknown>
    terms: string | null
    counts: Counts
    settings: Record<string, unknown> | null
    coins: number | null
    diamonds: number | null
    gold_until: number | null
    boost_until: number | null
    xp: number | null
  }
  sanctions?: unknown[]
  notices?: unknown[]
  access: unknown
  blocks: { block: number[]; mute: number[] }
}

type Fields = Record<string, unknown>
const fields = (value: unknown): Fields => (value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {})
const text = (value: unknown) => (typeof value === 'string' && value ? value : null)
const number = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null)
const list = <T>(value: unknown, kind: string) => (Array.isArray(value) ? (value.filter((item) => typeof item === kind) as T[]) : null)

function birthOf(value: unknown): Me['user']['birth'] {
  const [y, m, d] = String(value ?? '')
    .split('-')
    .map(Number)
  return y && m && d ? { y, m, d } : null
}

function placeOf(value: unknown): Me['user']['place'] {
  const { mode, city_id } = fields(value)
  return mode === 'off' || mode === 'manual' || mode === 'device' ? { mode, city_id: number(city_id) } : null
}

export function readMe(reply: unknown): Me {
  const me = fields(reply)
  const user = fields(me.user)
  const id = number(user.id)
  if (!id) throw new Error('/me without a user')
  const identity = fields(user.identity)
  const counts = fields(user.counts)
  const count = (name: string) => number(counts[name]) ?? 0
  const telegram = user.telegram ? fields(user.telegram) : null
  const blocks = fields(me.blocks)
  return {
    user: {
      id,
      username: text(user.username),
      name: text(user.name) ?? '',
      bio: text(user.bio) ?? '',
      gender: text(user.gender),
      interests: list(user.interests, 'string'),
      birth: birthOf(user.birth_date),
      place: placeOf(user.place),
      ...('telegram' in user && {
        telegram: telegram ? { username: text(telegram.username) ?? '', linked_at: number(telegram.linked_at) ?? 0 } : null,
      }),
      email: text(identity.email),
      phone: text(identity.phone),
      flags: fields(user.flags),
      terms: text(fields(user.consents).terms),
      counts: {
        views: count('views'),
        viewsToday: count('views_today'),
        viewsWeek: count('views_week'),
        likes: count('likes'),
        friends: count('friends'),
        posts: count('posts'),
        followers: count('followers'),
        following: count('following'),
      },
      settings: user.settings ? fields(user.settings) : null,
      coins: number(user.coins),
      diamonds: number(user.diamonds),
      gold_until: number(user.gold_until),
      boost_until: number(user.boost_until),
      xp: number(user.xp),
    },
    sanctions: list(me.sanctions, 'object') ?? undefined,
    notices: list(me.notices, 'object') ?? undefined,
    access: me.access,
    blocks: { block: list(blocks.block, 'number') ?? [], mute: list(blocks.mute, 'number') ?? [] },
  }
}
