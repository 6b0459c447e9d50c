import {
  AtSign,
  BadgeCheck,
  Bell,
  Cake,
  Eye,
  Flag,
  Gamepad2,
  Gift,
  Heart,
  ImageIcon,
  Layers,
  LoaderPinwheel,
  type LucideIcon,
  Megaphone,
  MessageCircle,
  Music2,
  Percent,
  Rocket,
  ShieldCheck,
  Sparkles,
  Swords,
  Target,
  TimerReset,
  TrendingUp,
  TriangleAlert,
  UserPlus,
  UsersRound,
} from 'lucide-react'
import type { TextKey } from '#/ui/i18n/translate'
import type { Tone } from '#/ui/kit/tones'
import type { ChannelId } from './channels'
import type { NotificationType } from './registry'

export type FilterId = 'all' | 'people' | 'posts' | 'games' | 'rewards' | 'system'

/** The chips over the list. */
export const NOTIF_FILTERS: readonly { id: FilterId; label: TextKey; icon: LucideIcon }[] = [
  { id: 'all', label: 'notifications.filter.all', icon: Bell },
  { id: 'people', label: 'notifications.filter.people', icon: UsersRound },
  { id: 'posts', label: 'notifications.filter.posts', icon: ImageIcon },
  { id: 'games', label: 'notifications.filter.games', icon: Gamepad2 },
  { id: 'rewards', label: 'notifications.filter.rewards', icon: Gift },
  { id: 'system', label: 'notifications.filter.system', icon: ShieldCheck },
]

export const NOTIF_CHANNEL_FILTER: Record<ChannelId, FilterId> = {
  messages: 'people',
  matches: 'people',
  people: 'people',
  turns: 'games',
  content: 'posts',
  rewards: 'rewards',
  promos: 'rewards',
  billing: 'system',
  system: 'system',
}

/** What folds into one row, and what it says when several people are in it. */
export const NOTIF_GROUP_KEYS: Partial<Record<NotificationType, TextKey>> = {
  'post.like': 'notif.post.likeMany',
  'people.like': 'notif.people.likeMany',
  'people.follow': 'notif.people.followMany',
  'comment.like': 'notif.comment.likeMany',
}

/** A row in the colour of gems would look like one of the brand's. */
export const rowTone = (tone: Tone): Tone => (tone === 'diamond' ? 'brand' : tone)

/** For a row without a face; the bell, unless told. */
export const NOTIF_TYPE_ICONS: Partial<Record<NotificationType, LucideIcon>> = {
  'people.viewDigest': Eye,
  'people.nearby': UsersRound,
  'dormant.return': UsersRound,
  'turn.expiring': TimerReset,
  'game.result': Swords,
  'post.promoResult': TrendingUp,
  'boost.result': Rocket,
  'boost.live': Rocket,
  'billing.active': Sparkles,
  'billing.expiring': Sparkles,
  'ads.campaign': Megaphone,
  'reward.granted': Gift,
  'mission.approved': Target,
  'wheel.ready': LoaderPinwheel,
  'cards.refilled': Layers,
  'system.newDevice': TriangleAlert,
  'system.report': Flag,
  'system.moderation': ShieldCheck,
  'system.verify': BadgeCheck,
  'promo.offer': Percent,
}

/** The small sign on somebody's face: what they did. */
export const FACE_MARKS: Partial<Record<NotificationType, LucideIcon>> = {
  'match.new': Heart,
  'people.like': Heart,
  'post.like': Heart,
  'comment.like': Heart,
  'people.follow': UserPlus,
  'referral.joined': UserPlus,
  'people.birthday': Cake,
  'gift.received': Gift,
  'post.mention': AtSign,
  'sound.used': Music2,
  'turn.yours': Gamepad2,
  'game.invite': Gamepad2,
  'game.accepted': Gamepad2,
  'game.ready': Gamepad2,
  'quiz.challenge': Gamepad2,
  'message.new': MessageCircle,
  'message.request': MessageCircle,
  'message.reaction': MessageCircle,
  'post.comment': MessageCircle,
  'comment.reply': MessageCircle,
}

/** 30 is 00:30, in the digits that `digits` writes. */
export const clockOfMinutes = (minutes: number, digits: (value: number) => string): string =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => digits(part).padStart(2, digits(0))).join(':')
