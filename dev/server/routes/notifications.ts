import type { ApiMessage } from '#/messages/wire'
import { Failure, type Here, invalidField, pageOf, route } from '../route'
import { areApart } from '../town/bonds'
import type { User, World } from '../world'

interface Notification {
  id: number
  at: number
  seen: boolean
  /** A type for which the app has a text, and the values for it. */
  type?: string
  params?: { actor?: Pick<User, 'id'>; postId?: number; threadId?: number; matchId?: number; preview?: string }
  /** Text written by the team. */
  kind?: string
  data?: { title: string; body: string }
}

const inboxesOf = (world: World) => world.dataOf('notifications', () => new Map<number, Notification[]>())
const inboxOf = (world: World, { id }: Pick<User, 'id'>): Notification[] => {
  const all = inboxesOf(world)
  const own = all.get(id) ?? []
  all.set(id, own)
  return own
}

const unreadOf = (world: World, user: User) => inboxOf(world, user).filter(({ seen }) => !seen).length

/** A user as notifications name them. */
export const actorOf = ({ id, name, username, me }: User) => ({ id, name: name || `@${username}`, username, avatar: me.avatar ?? null })

function addToInbox(world: World, user: Pick<User, 'id'>, notification: Notification): void {
  const inbox = inboxOf(world, user)
  inbox.push(notification)
  inbox.sort((a, b) => b.at - a.at)
}

/** The user who receives push messages, by phone. */
const phonesOf = (world: World) => world.dataOf('pushDevices', () => new Map<string, { user: number; token: string }>())

/** Whether the user already has a notification about the match. */
export const isNotifiedOf = (world: World, user: User, match: number | null): boolean =>
  inboxOf(world, user).some(({ params }) => params?.matchId === match)

/** Stops push messages to a phone on which the user's session has ended. Another user may have signed in there. */
export function forgetPhone(world: World, { id }: User, device: string): void {
  if (phonesOf(world).get(device)?.user === id) phonesOf(world).delete(device)
}

/** A new notification: in the list, over the socket, and to the user's phones. Residents get none. */
export function notifyUser({ world, realtime }: Here, user: User, type: string, params: object, at = Date.now(), seen = false): void {
  const { actor } = params as { actor?: Pick<User, 'id'> }
  // A match goes on after a block, and either player could lose it by missing a turn.
  if (user.ways || (actor && type !== 'turn.yours' && areApart(world, user, actor))) return
  const notification = { id: world.nextId(), type, params, at, seen }
  addToInbox(world, user, notification)
  if (seen) return
  realtime.sendToUser(user, 'notification.new', { notification, unread: unreadOf(world, user) })
  for (const phone of phonesOf(world).values()) if (phone.user === user.id) realtime.publish(`push.${phone.token}`, 'push', notification)
}

/** After a block, the app hides the person's notifications, but can mark only those that it has loaded. The others would still be counted. */
export function seeNotificationsOf(world: World, user: User, actor: number): void {
  for (const notification of inboxOf(world, user))
    if (notification.params?.actor?.id === actor && notification.type !== 'turn.yours') notification.seen = true
}

/** Removes notifications from a user's list, and returns them. */
function takeFrom(inbox: Notification[], isMeant: (notification: Notification) => unknown): Notification[] {
  const taken = new Set(inbox.filter(isMeant))
  inbox.splice(0, inbox.length, ...inbox.filter((notification) => !taken.has(notification)))
  return [...taken]
}

/** Removes the notifications about the messages of a conversation that the user has deleted. */
export const forgetMessages = (world: World, user: User, threadId: number): unknown =>
  takeFrom(inboxOf(world, user), ({ type, params }) => type?.startsWith('message.') && params?.threadId === threadId)

/** Notifications by the id of the user who had them. */
export type Withdrawn = Map<number, Notification[]>

/** Removes notifications from all lists. */
const withdraw = (world: World, isMeant: (notification: Notification) => boolean): Withdrawn =>
  new Map([...inboxesOf(world)].map(([id, inbox]) => [id, takeFrom(inbox, isMeant)]))

/** Removes the notifications that quote a deleted comment. */
export const withdrawQuotes = (world: World, { post, author, body }: { post: number; author: number; body: string }): Withdrawn =>
  withdraw(world, ({ params: { actor, postId, preview } = {} }) => actor?.id === author && postId === post && preview === body)

/** Removes what others have done on a post that is deleted or archived. These notifications quote its comments. */
export const withdrawPost = (world: World, id: number): Withdrawn =>
  withdraw(world, ({ params }) => params?.postId === id && params.actor !== undefined)

/** Removes the notification about a deleted message, which has the same time. */
export const withdrawMessage = (world: World, message: ApiMessage): Withdrawn =>
  withdraw(
    world,
    ({ params: { actor, threadId } = {}, at }) =>
      actor?.id === message.sender_id && threadId === message.conversation_id && at === message.at,
  )

/** Removes the notifications about a user whose account is closed. */
export const withdrawActor = (world: World, { id }: User): Withdrawn => withdraw(world, ({ params }) => params?.actor?.id === id)

/** Restores them when the user returns. */
export function returnNotifications(world: World, withdrawn: Withdrawn): void {
  for (const [id, gone] of withdrawn) for (const notification of gone) addToInbox(world, { id }, notification)
}

/** An announcement by the team, only in the list. */
export function addAnnouncement(world: World, user: User, data: { title: string; body: string }, at: number): void {
  addToInbox(world, user, { id: world.nextId(), kind: 'news', data, at, seen: true })
}

/** The filters of the notifications screen, by the first part of a type. */
const FILTERS: Record<string, string[]> = {
  people: ['message', 'match', 'people', 'gift', 'referral'],
  posts: ['post', 'comment', 'sound'],
  games: ['turn', 'game'],
  rewards: ['reward', 'mission', 'level', 'wheel', 'cards', 'cup', 'league', 'rank', 'quiz', 'promo', 'dormant'],
}
const isOf = (filter: string | null, { type = 'system' }: Notification) => {
  const [kind = ''] = type.split('.')
  if (!filter || filter === 'all') return true
  if (type === 'quiz.challenge') return filter === 'games'
  if (type === 'post.promoResult') return filter === 'system'
  return FILTERS[filter]?.includes(kind) ?? !Object.values(FILTERS).flat().includes(kind)
}

const DEVICE = {
  device_id: 'text|null',
  push_token: 'text',
  platform: 'text',
  'os_version?': 'text',
  'model?': 'text',
  app_version: 'text',
  bundle: 'text',
  channel: 'text',
} as const

export const notifications = [
  /** Registers a phone for push messages. */
  route('POST /auth/device', DEVICE, ({ world, user, body }) => {
    if (!body.push_token || !body.device_id) throw invalidField('push_token', 'required')
    phonesOf(world).set(body.device_id, { user: user.id, token: body.push_token })
    return {}
  }),
  route('GET /me/notifications?limit&cursor&filter', (call) => {
    const { world, user, query } = call
    const page = pageOf(
      inboxOf(world, user).filter((notification) => isOf(query.get('filter'), notification)),
      call,
      40,
    )
    return { ...page, meta: { ...page.meta, unread: unreadOf(world, user) } }
  }),
  route('POST /me/notifications/seen', { 'ids?': 'number[]' }, ({ world, user, body: { ids } }) => {
    for (const notification of inboxOf(world, user)) if (!ids || ids.includes(notification.id)) notification.seen = true
    return { unread: unreadOf(world, user) }
  }),
  route('POST /me/notifications/:id/read', ({ world, user, params }) => {
    const found = inboxOf(world, user).find(({ id }) => id === Number(params.id))
    if (!found) throw new Failure(404, 'not_found')
    found.seen = true
    return { unread: unreadOf(world, user) }
  }),
  // Must come before the route with an id, which would match too.
  route('DELETE /me/notifications/clear?filter', ({ world, user, query }) => {
    takeFrom(inboxOf(world, user), (notification) => isOf(query.get('filter'), notification))
    return { unread: unreadOf(world, user) }
  }),
  route('DELETE /me/notifications/:id', ({ world, user, params }) => {
    const inbox = inboxOf(world, user)
    const at = inbox.findIndex(({ id }) => id === Number(params.id))
    if (at >= 0) inbox.splice(at, 1)
    return { unread: unreadOf(world, user) }
  }),
]
