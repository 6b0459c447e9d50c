import { getFlavor } from '#/core/net/flavour'
import { fieldsOf } from '#/lib/readFields'
import type { Tone } from '#/ui/kit/tones'
import type { ChannelId } from './channels'

/** What an item tells besides its type, as the server sends it. */
export type Params = Record<string, unknown>

type Action = 'reply' | 'markRead' | 'accept' | 'decline' | 'roll' | 'claim'

/** How the server and the phone's own notifications treat a type. */
interface Delivery {
  style?: 'messaging' | 'bigPicture' | 'chronometer' | 'progress'
  actions?: readonly Action[]
  /** It may sound during the quiet hours. */
  quiet?: boolean
  /** At most so many a day; 0 without a limit. */
  cap?: number
  /** After so many milliseconds it is stale. */
  timeout?: (params: Params) => number
  /** A change of one that shows makes no sound. */
  alertOnce?: boolean
}

export interface NotificationSpec extends Delivery {
  channel: ChannelId
  /** In the open app: a notice, a dot on a tab, or only a line in the list. */
  tier: 'toast' | 'pulse' | 'silent'
  category: 'msg' | 'social' | 'event' | 'status' | 'reminder' | 'err' | 'promo'
  /** The app link that a tap opens; null when the item doesn't say where. */
  link: (params: Params) => string | null
  /** Items of a type with the same key are one thing. */
  collapse: (params: Params) => string
  /** Screens besides the link's own that already show it. */
  alsoOwns?: readonly string[]
}

/** What `actor.username` names in the params, if it is a word or a number. */
function valueAt(params: Params, place: string): string {
  const value = place.split('.').reduce<unknown>((found, name) => fieldsOf(found)[name], params)
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}
const fill = (form: string, to: (place: string) => string) => form.replace(/\{([\w.]+)\}/g, (_, place) => to(place))

function linkOf(form: string, params: Params): string | null {
  let whole = true
  const path = fill(form, (place) => {
    const value = valueAt(params, place)
    // "." and ".." would climb, and no id is one.
    whole &&= value !== '' && !/^\.+$/.test(value)
    return encodeURIComponent(value)
  })
  return whole ? `kivora://${path}` : null
}

type More = Delivery & Pick<NotificationSpec, 'alsoOwns'>
function spec(
  channel: ChannelId,
  tier: NotificationSpec['tier'],
  category: NotificationSpec['category'],
  link: string,
  key: string,
  more: More = {},
): NotificationSpec {
  const collapse = (params: Params) => fill(key, (place) => valueAt(params, place))
  return { channel, tier, category, link: (params) => linkOf(link, params), collapse, quiet: false, cap: 0, ...more }
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const until = (field: string) => (params: Params) => Math.max(0, Number(params[field]) - Date.now()) || 0

/** Everything that the app can be told of. */
export const NOTIFICATION_REGISTRY = {
  'message.new': spec('messages', 'toast', 'msg', 'chat/{threadId}', 'msg:{threadId}', {
    style: 'messaging',
    actions: ['reply', 'markRead'],
    quiet: true,
  }),
  'message.request': spec('messages', 'toast', 'msg', 'requests', 'msg:requests', {
    style: 'messaging',
    actions: ['accept', 'decline'],
    cap: 3,
  }),
  'message.reaction': spec('messages', 'pulse', 'msg', 'chat/{threadId}', 'react:{threadId}', { cap: 5 }),
  'match.new': spec('matches', 'toast', 'social', 'match/{matchId}', 'match:{matchId}', {
    style: 'bigPicture',
    actions: ['reply'],
    quiet: true,
  }),
  'people.like': spec('people', 'pulse', 'social', 'user/{actor.username}', 'like:day', { cap: 3 }),
  'people.follow': spec('people', 'pulse', 'social', 'user/{actor.username}', 'follow:day', { cap: 5 }),
  'people.viewDigest': spec('people', 'silent', 'social', 'views', 'views:day', { style: 'bigPicture', cap: 1 }),
  'people.nearby': spec('people', 'silent', 'social', 'around', 'nearby:day', { cap: 1 }),
  'dormant.return': spec('promos', 'silent', 'promo', 'around', 'dormant', { cap: 1 }),
  'turn.yours': spec('turns', 'toast', 'event', 'game/turn/{matchId}', 'turn:{matchId}', {
    style: 'chronometer',
    actions: ['roll'],
    quiet: true,
    timeout: until('deadline'),
    alsoOwns: ['/ludo'],
  }),
  'turn.expiring': spec('turns', 'toast', 'event', 'game/turn/{matchId}', 'turn:{matchId}', {
    style: 'chronometer',
    actions: ['roll'],
    quiet: true,
    timeout: until('deadline'),
    alertOnce: true,
    alsoOwns: ['/ludo'],
  }),
  'game.invite': spec('turns', 'toast', 'social', 'game/invite/{inviteId}/{game}', 'invite:{actor.id}', {
    actions: ['accept', 'decline'],
    timeout: () => 12 * HOUR,
  }),
  'game.accepted': spec('turns', 'toast', 'event', 'game', 'room:{roomId}', { timeout: () => 2 * HOUR, alsoOwns: ['/game'] }),
  'game.ready': spec('turns', 'toast', 'event', 'game/match/{matchId}', 'ready:{matchId}', {
    timeout: () => 6 * MINUTE,
    alsoOwns: ['/game'],
  }),
  'game.queue': spec('turns', 'toast', 'event', 'game/quick', 'queue:quiz', { cap: 1, timeout: () => 1.5 * MINUTE, alsoOwns: ['/game'] }),
  'game.result': spec('turns', 'pulse', 'social', 'game/match/{matchId}', 'result:{matchId}', { alsoOwns: ['/ludo'] }),
  'quiz.challenge': spec('turns', 'toast', 'social', 'quiz/challenge/{challengeId}', 'quiz:{actor.id}'),
  'cup.result': spec('rewards', 'pulse', 'status', 'cup/{cupId}', 'cup:{cupId}', { alsoOwns: ['/cup', '/tournaments'] }),
  'league.result': spec('rewards', 'pulse', 'status', 'ranking', 'league:{seasonId}', { alsoOwns: ['/ranking'] }),
  'rank.result': spec('rewards', 'pulse', 'status', 'ranking', 'rank:{period}:{game}', { alsoOwns: ['/ranking'] }),
  'quiz.approved': spec('rewards', 'silent', 'status', 'game', 'question:{questionId}'),
  'post.like': spec('content', 'pulse', 'social', 'post/{postId}', 'postlike:{postId}', { style: 'bigPicture', cap: 5 }),
  'post.comment': spec('content', 'pulse', 'social', 'post/{postId}/comments', 'comment:{postId}', {
    style: 'messaging',
    actions: ['reply'],
    cap: 5,
  }),
  'post.mention': spec('content', 'toast', 'social', 'post/{postId}', 'mention:{postId}', { cap: 5 }),
  'comment.reply': spec('content', 'pulse', 'social', 'post/{postId}/comments', 'reply:{commentId}', {
    style: 'messaging',
    actions: ['reply'],
    cap: 5,
  }),
  'comment.like': spec('content', 'silent', 'social', 'post/{postId}/comments', 'clike:{commentId}', { cap: 3 }),
  'gift.received': spec('people', 'toast', 'social', 'gifts', 'gift:{actor.id}', { style: 'bigPicture' }),
  // `destinationOf` opens the conversation with them where it can: conversations have numbers of their own.
  'people.birthday': spec('people', 'toast', 'social', 'user/{actor.username}', 'birthday:{actor.id}:{when}', { quiet: true }),
  'post.promoResult': spec('billing', 'silent', 'status', 'post/{postId}', 'promo:{postId}'),
  'sound.used': spec('content', 'pulse', 'social', 'sound/{soundId}', 'sound:{soundId}', { cap: 4 }),
  'boost.live': spec('billing', 'silent', 'status', 'boost/{boostId}', 'boost:{boostId}', {
    style: 'progress',
    timeout: until('endsAt'),
    alertOnce: true,
  }),
  'boost.result': spec('billing', 'toast', 'status', 'boost/{boostId}', 'boost:{boostId}'),
  'billing.active': spec('billing', 'toast', 'status', 'gold', 'billing:{plan}'),
  'billing.expiring': spec('billing', 'silent', 'reminder', 'gold', 'expiring:{plan}', { cap: 1 }),
  'ads.campaign': spec('billing', 'toast', 'status', 'ads/campaign/{campaignId}', 'campaign:{campaignId}'),
  'referral.joined': spec('people', 'toast', 'social', 'invite', 'referral:{actor.id}', { style: 'bigPicture' }),
  'reward.granted': spec('rewards', 'toast', 'status', 'wallet', 'reward:{kind}', { actions: ['claim'] }),
  'mission.approved': spec('rewards', 'toast', 'status', 'mission/{missionId}', 'mission:{missionId}', { actions: ['claim'] }),
  'mission.rejected': spec('rewards', 'silent', 'status', 'mission/{missionId}', 'mission:{missionId}'),
  'level.up': spec('rewards', 'toast', 'status', 'me', 'level:{level}', { alsoOwns: ['/me'] }),
  'wheel.ready': spec('rewards', 'pulse', 'reminder', 'wheel', 'wheel', { cap: 1 }),
  'cards.refilled': spec('rewards', 'pulse', 'reminder', 'around', 'cards', { cap: 1 }),
  'system.newDevice': spec('system', 'toast', 'err', 'settings/security', 'device:{device}', { quiet: true }),
  'system.report': spec('system', 'toast', 'status', 'notifications', 'report:{reportId}'),
  'system.moderation': spec('system', 'toast', 'err', 'notifications', 'mod:{subject}'),
  'system.verify': spec('system', 'toast', 'status', 'verify', 'verify'),
  'promo.offer': spec('promos', 'silent', 'promo', 'gold', 'offer:{offerId}', { cap: 1 }),
  'support.reply': spec('system', 'toast', 'status', 'ticket/{ticketId}', 'ticket:{ticketId}', { alsoOwns: ['/settings/support'] }),
  'system.notice': spec('system', 'silent', 'status', 'notifications', 'notice:{title}'),
} satisfies Record<string, NotificationSpec>

export type NotificationType = keyof typeof NOTIFICATION_REGISTRY

export const isKnownType = (type: unknown): type is NotificationType =>
  typeof type === 'string' && Object.hasOwn(NOTIFICATION_REGISTRY, type)

/** For a type from outside, ask `isKnownType` first. */
export const notificationSpec = (type: NotificationType): NotificationSpec => NOTIFICATION_REGISTRY[type]

const TONED: Partial<Record<Tone, NotificationType[]>> = {
  love: ['match.new', 'people.like', 'post.like', 'people.birthday', 'referral.joined'],
  gold: [
    ...(['people.viewDigest', 'cup.result', 'quiz.approved', 'gift.received', 'post.promoResult', 'boost.live'] as const),
    ...(['boost.result', 'billing.active', 'wheel.ready', 'promo.offer'] as const),
  ],
  success: ['turn.yours', 'game.invite', 'game.accepted', 'game.ready', 'game.result', 'quiz.challenge', 'mission.approved'],
  warning: ['billing.expiring', 'mission.rejected'],
  danger: ['turn.expiring', 'system.newDevice', 'system.moderation'],
  info: ['ads.campaign', 'system.report', 'system.verify', 'support.reply', 'system.notice'],
  diamond: ['league.result', 'rank.result', 'reward.granted'],
}
/** The colour of each type. What isn't here is `brand`. */
export const NOTIFICATION_TONES: Partial<Record<NotificationType, Tone>> = Object.fromEntries(
  Object.entries(TONED).flatMap(([tone, types]) => types.map((type) => [type, tone])),
)

const AROUND_ONLY_TYPES: readonly string[] = [
  ...['match.new', 'people.like', 'people.viewDigest', 'people.nearby'],
  ...['boost.result', 'boost.live', 'cards.refilled'],
]
const SOCIAL_ONLY_TYPES: readonly string[] = [
  ...['post.like', 'post.comment', 'comment.reply', 'comment.like', 'post.mention'],
  ...['post.promoResult', 'sound.used'],
]
const OPEN_CHAT_ONLY_TYPES: readonly string[] = ['message.request']

/** Whether this person's app has no place for a type. */
export function hiddenByFlavour(type: string): boolean {
  const { around, social, chat } = getFlavor()
  return (
    (!around && AROUND_ONLY_TYPES.includes(type)) ||
    (!social && SOCIAL_ONLY_TYPES.includes(type)) ||
    (chat !== 'open' && OPEN_CHAT_ONLY_TYPES.includes(type))
  )
}

/** The list's only filter. */
export const isShownNotification = (item: { type?: unknown } | null | undefined): boolean =>
  isKnownType(item?.type) && !hiddenByFlavour(item.type)
