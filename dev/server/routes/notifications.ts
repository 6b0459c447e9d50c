import type { Realtime } from '../realtime'
import { Failure, invalid, pageOf, route } from '../route'
import type { User, World } from '../world'

interface Notification {
  id: number
  type: string
  params: object
  at: number
  seen: boolean
}

const inboxOf = (world: World, { id }: Pick<User, 'id'>): Notification[] => {
  const all = world.bag('notifications', () => new Map<number, Notification[]>())
  const own = all.get(id) ?? []
  all.set(id, own)
  return own
}

const unreadOf = (world: World, user: User) => inboxOf(world, user).filter(({ seen }) => !seen).length

/** Somebody as notifications name them. */
export const actorOf = ({ id, name, username, me }: User) => ({ id, name: name || `@${username}`, username, avatar: me.avatar ?? null })

interface Here {
  world: World
  realtime: Realtime
}

/** A new notification, in the feed and over the socket. Who lives in the town needs none. */
export function notify({ world, realtime }: Here, user: User, type: string, params: object, at = Date.now(), seen = false): void {
  if (user.ways) return
  const notification = { id: world.nextId(), type, params, at, seen }
  const inbox = inboxOf(world, user)
  inbox.push(notification)
  inbox.sort((a, b) => b.at - a.at)
  if (!seen) realtime.tell(user, 'notification.new', { notification, unread: unreadOf(world, user) })
}

/** The chips of the notifications screen, by the first part of a type. */
const FILTERS: Record<string, string[]> = {
  people: ['message', 'match', 'people', 'gift', 'referral'],
  posts: ['post', 'comment', 'sound'],
  games: ['turn', 'game'],
  rewards: ['reward', 'mission', 'level', 'wheel', 'cards', 'cup', 'league', 'rank', 'quiz', 'promo', 'dormant'],
}
const isOf = (filter: string | null, { type }: Notification) => {
  const [kind = ''] = type.split('.')
  if (!filter || filter === 'all') return true
  if (type === 'quiz.challenge') return filter === 'games'
  if (type === 'post.promoResult') return filter === 'system'
  return FILTERS[filter]?.includes(kind) ?? !Object.values(FILTERS).flat().includes(kind)
}

export const notifications = [
  /** Where pushes would go. */
  route('POST /auth/device', ({ world, user, body }) => {
    if (typeof body.push_token !== 'string' || !body.device_id) throw invalid('push_token', 'required')
    world
      .bag('pushDevices', () => new Map<string, { user: number; token: string }>())
      .set(String(body.device_id), {
        user: user.id,
        token: body.push_token,
      })
    return {}
  }),
  route('GET /me/notifications', ({ world, user, query }) => {
    const page = pageOf(
      inboxOf(world, user).filter((one) => isOf(query.get('filter'), one)),
      query,
      40,
    )
    return { ...page, meta: { ...page.meta, unread: unreadOf(world, user) } }
  }),
  route('POST /me/notifications/seen', ({ world, user, body }) => {
    const ids = body.ids as number[] | undefined
    for (const one of inboxOf(world, user)) if (!ids || ids.includes(one.id)) one.seen = true
    return { unread: unreadOf(world, user) }
  }),
  route('POST /me/notifications/:id/read', ({ world, user, params }) => {
    const found = inboxOf(world, user).find(({ id }) => id === Number(params.id))
    if (!found) throw new Failure(404, 'not_found')
    found.seen = true
    return { unread: unreadOf(world, user) }
  }),
  // Before the one by id, which it would be taken for.
  route('DELETE /me/notifications/clear', ({ world, user, query }) => {
    const inbox = inboxOf(world, user)
    inbox.splice(0, inbox.length, ...inbox.filter((one) => !isOf(query.get('filter'), one)))
    return { unread: unreadOf(world, user) }
  }),
  route('DELETE /me/notifications/:id', ({ world, user, params }) => {
    const inbox = inboxOf(world, user)
    const at = inbox.findIndex(({ id }) => id === Number(params.id))
    if (at >= 0) inbox.splice(at, 1)
    return { unread: unreadOf(world, user) }
  }),
]
