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
import { getFlavor } from '#/core/access/flavor'
import { serverNow } from '#/core/clock/serverClock'
import { formatNum, formatPercent, localizeDigits } from '#/core/i18n/format'
import type { Locale } from '#/core/i18n/locale'
import { builtKey, pick, type TextKey, translate } from '#/core/i18n/translate'
import type { Topic } from '#/core/net/request/topics'
import { LEAGUE_TIERS } from '#/core/rules/leagues'
import { daysBetween } from '#/core/text/daysBetween'
import { languageOf } from '#/core/text/langAndDir'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { HOUR, MINUTE } from '#/lib/time'
import { reactionById } from '#/messages/thread/reactionCatalogue'
import { LEAGUE_ART, PLACE_CUPS, TROPHY_ART } from '#/rewards/competitionArt'
import { giftById } from '#/rewards/gifts/gifts'
import { TOY_ART } from '#/rewards/toys'
import type { Tone } from '#/ui/kit/tones'
import type { ChannelId } from './channels'

/** The data of a notification besides its type, as the server sends it. */
export type Params = Record<string, unknown>

const ACTIONS = ['reply', 'markRead', 'accept', 'decline', 'roll', 'claim'] as const
type Action = (typeof ACTIONS)[number]

/** How the server and the phone's own notifications handle a type. */
interface Delivery {
  style?: 'messaging' | 'bigPicture' | 'chronometer' | 'progress'
  actions?: readonly Action[]
  /** It may make a sound during the quiet hours. */
  quiet?: boolean
  /** Maximum per day; 0: no limit. */
  cap?: number
  /** How long it stays valid, in ms from `at` (default: now). */
  timeout?: (params: Params, at?: number) => number
  /** Updating a notification that is already shown makes no sound. */
  alertOnce?: boolean
}

/** The texts of a notification: a heading and sometimes a second line. `{name}` in them is the person who caused it. */
export interface Lines {
  title: TextKey
  body?: TextKey
  vars?: Record<string, string>
}

/**
 * Values for the texts. `num` writes numbers in the digits of the user's language. `words` returns a text from the params, or an empty
 * string if it is invalid.
 */
interface TextContext {
  params: Params
  locale: Locale
  /** How often it has happened. */
  count: number
  /** How many days ago it was sent, by the phone's calendar. */
  daysAgo: number
  num: (value: unknown) => string
  words: (name: string) => string
}

/** One type of notification. Everything that the app knows about it is in one entry, and an incomplete entry doesn't compile. */
interface Kind extends Delivery {
  channel: ChannelId
  /** How it appears in the open app: as a notice, as a dot on a tab, or only in the list. */
  tier: 'toast' | 'pulse' | 'silent'
  category: 'msg' | 'social' | 'event' | 'status' | 'reminder' | 'err' | 'promo'
  /** The app link that a tap opens, with params in braces. Of several links, the first one whose params all exist is used. */
  link: string | readonly string[]
  /** The list of people that a row with several of them opens. It is on the user's own page. */
  manyIn?: 'likes' | 'followers'
  /** Notifications of one type with the same key count as one. */
  collapse: string
  /** `person`: it needs a person with a name, whose picture it shows. */
  of: 'person' | 'app'
  /** The small icon on the person's picture, or the large one in its place. */
  icon: LucideIcon
  /** A picture of what the user has earned, shown in place of the icon. */
  thing?: (params: Params) => string | undefined
  tone: Tone
  text: TextKey | ((context: TextContext) => Lines)
  /** Text of a row that combines several people. */
  many?: TextKey
  /** Only for users who have this part of the app. */
  only?: 'around' | 'social' | 'openChat'
  /** The open app shows a sheet of its own for it, so it needs no notice. */
  ownSheet?: true
  /** The server has credited something, so the balances and the level are loaded again. */
  pays?: true
  /** The lists that it changes. They are reloaded when it arrives. */
  stale?: readonly Topic[]
  /** Users usually respond with a message, so a tap opens the conversation with the person. */
  opensChat?: true
  /** Other screens that already show its subject, besides that of `link`. */
  alsoOwns?: readonly string[]
}

const amountOf = (value: unknown) => numberOf(Number(value)) ?? 0
/** Without a deadline, such as a turn without a time limit, it never expires. */
const untilTime =
  (field: string) =>
  (params: Params, at = serverNow()) =>
    Math.max(0, (amountOf(params[field]) || Number.POSITIVE_INFINITY) - at)

const currencyArt = (kind: unknown) => (kind === 'diamond' ? TOY_ART.gems : TOY_ART.coins)

/**
 * A heading, with the comment that the person wrote below it. Two invisible marks let a Persian reply run from right to left although it begins
 * with a username, and keep the "@" on the left of the username.
 */
const quoteText =
  (title: TextKey) =>
  ({ words }: TextContext): Lines => {
    const text = words('preview')
    return { title, body: 'notif.raw', vars: { text: languageOf(text) === 'fa' ? text.replace(/^@/, '\u200f\u200e@') : text } }
  }

function rankPrize({ gems, goldDays, coins }: Params): TextKey | undefined {
  if (amountOf(gems) > 0 && amountOf(goldDays) > 0) return 'notif.rank.prize.both'
  if (amountOf(goldDays) > 0) return 'notif.rank.prize.gold'
  if (amountOf(gems) > 0) return 'notif.rank.prize.d'
  return amountOf(coins) > 0 ? 'notif.rank.prize.c' : undefined
}

/** By id, because somebody else may have taken the username since. */
const PROFILE = ['user/{actor.id}', 'user/{actor.username}']

const KINDS = {
  'message.new': {
    channel: 'messages',
    tier: 'toast',
    category: 'msg',
    link: 'chat/{threadId}',
    collapse: 'msg:{threadId}',
    of: 'person',
    icon: MessageCircle,
    tone: 'brand',
    text: ({ count, num, words }) => ({
      title: count > 1 ? 'notif.message.newMany' : 'notif.message.new',
      body: words('preview') ? 'notif.raw' : undefined,
      vars: { text: words('preview'), n: num(count) },
    }),
    style: 'messaging',
    actions: ['reply', 'markRead'],
    quiet: true,
  },
  'message.request': {
    channel: 'messages',
    tier: 'toast',
    category: 'msg',
    link: ['chat/{threadId}', 'requests'],
    collapse: 'msg:requests',
    of: 'person',
    icon: MessageCircle,
    tone: 'brand',
    text: 'notif.message.request',
    style: 'messaging',
    actions: ['accept', 'decline'],
    cap: 3,
    only: 'openChat',
    opensChat: true,
  },
  'message.reaction': {
    channel: 'messages',
    tier: 'pulse',
    category: 'msg',
    link: 'chat/{threadId}',
    collapse: 'react:{threadId}',
    of: 'person',
    icon: MessageCircle,
    tone: 'brand',
    text: ({ words }) => ({ title: 'notif.message.reaction', vars: { emoji: reactionById(words('emoji'))?.glyph ?? words('emoji') } }),
    cap: 5,
  },
  'match.new': {
    channel: 'matches',
    tier: 'toast',
    category: 'social',
    link: 'match/{matchId}',
    collapse: 'match:{matchId}',
    of: 'person',
    icon: Heart,
    tone: 'love',
    text: ({ params: { affinity }, locale }) =>
      numberOf(affinity) === null
        ? { title: 'notif.match.new' }
        : { title: 'notif.match.new', body: 'notif.match.body', vars: { n: formatPercent(amountOf(affinity), locale) } },
    style: 'bigPicture',
    actions: ['reply'],
    quiet: true,
    only: 'around',
    opensChat: true,
    stale: ['likes'],
  },
  'people.like': {
    channel: 'people',
    tier: 'pulse',
    category: 'social',
    link: PROFILE,
    manyIn: 'likes',
    collapse: 'like:day',
    of: 'person',
    icon: Heart,
    tone: 'love',
    text: 'notif.people.like',
    many: 'notif.people.likeMany',
    cap: 3,
    only: 'around',
    stale: ['likes'],
  },
  'people.follow': {
    channel: 'people',
    tier: 'pulse',
    category: 'social',
    link: PROFILE,
    manyIn: 'followers',
    collapse: 'follow:day',
    of: 'person',
    icon: UserPlus,
    tone: 'brand',
    text: 'notif.people.follow',
    many: 'notif.people.followMany',
    cap: 5,
    stale: ['followers', 'friends'],
  },
  'people.viewDigest': {
    channel: 'people',
    tier: 'silent',
    category: 'social',
    link: 'views',
    collapse: 'views:day',
    of: 'app',
    icon: Eye,
    tone: 'gold',
    text: ({ count, num }) => ({ title: 'notif.people.views', body: 'notif.people.viewsBody', vars: { n: num(count) } }),
    style: 'bigPicture',
    cap: 1,
    only: 'around',
  },
  'people.nearby': {
    channel: 'people',
    tier: 'silent',
    category: 'social',
    link: 'around',
    collapse: 'nearby:day',
    of: 'app',
    icon: UsersRound,
    tone: 'brand',
    text: ({ count, num }) => ({ title: 'notif.people.nearby', vars: { n: num(count) } }),
    cap: 1,
    only: 'around',
  },
  'dormant.return': {
    channel: 'promos',
    tier: 'silent',
    category: 'promo',
    link: 'around',
    collapse: 'dormant',
    of: 'app',
    icon: UsersRound,
    tone: 'brand',
    text: ({ count, num }) => ({ title: 'notif.dormant', vars: { n: num(count) } }),
    cap: 1,
  },
  'turn.yours': {
    channel: 'turns',
    tier: 'toast',
    category: 'event',
    link: 'game/turn/{matchId}',
    collapse: 'turn:{matchId}',
    of: 'person',
    icon: Gamepad2,
    tone: 'success',
    text: () => ({ title: 'notif.turn.yours', body: 'notif.turn.yoursBody' }),
    style: 'chronometer',
    actions: ['roll'],
    quiet: true,
    timeout: untilTime('deadline'),
    alsoOwns: ['/ludo'],
    stale: ['games'],
  },
  'turn.expiring': {
    channel: 'turns',
    tier: 'toast',
    category: 'event',
    link: 'game/turn/{matchId}',
    collapse: 'turn:{matchId}',
    of: 'app',
    icon: TimerReset,
    tone: 'danger',
    text: () => ({ title: 'notif.turn.expiring', body: 'notif.turn.expiringBody' }),
    style: 'chronometer',
    actions: ['roll'],
    quiet: true,
    timeout: untilTime('deadline'),
    alertOnce: true,
    alsoOwns: ['/ludo'],
  },
  'game.invite': {
    channel: 'turns',
    tier: 'toast',
    category: 'social',
    link: 'game/invite/{inviteId}/{game}',
    collapse: 'invite:{actor.id}',
    of: 'person',
    icon: Gamepad2,
    tone: 'success',
    text: 'notif.game.invite',
    actions: ['accept', 'decline'],
    timeout: () => 12 * HOUR,
    stale: ['games'],
  },
  'game.accepted': {
    channel: 'turns',
    tier: 'toast',
    category: 'event',
    link: ['game/match/{matchId}', 'game'],
    collapse: 'room:{roomId}',
    of: 'person',
    icon: Gamepad2,
    tone: 'success',
    text: ({ params }) => ({ title: 'notif.game.accepted', body: params.matchId ? 'notif.game.begun' : 'notif.game.acceptedBody' }),
    timeout: () => 2 * HOUR,
    alsoOwns: ['/game'],
    stale: ['games'],
  },
  'game.ready': {
    channel: 'turns',
    tier: 'toast',
    category: 'event',
    link: 'game/match/{matchId}',
    collapse: 'ready:{matchId}',
    of: 'person',
    icon: Gamepad2,
    tone: 'success',
    text: () => ({ title: 'notif.game.ready', body: 'notif.game.readyBody' }),
    timeout: () => 6 * MINUTE,
    alsoOwns: ['/game'],
    stale: ['games'],
  },
  'game.queue': {
    channel: 'turns',
    tier: 'toast',
    category: 'event',
    link: 'game/quick',
    collapse: 'queue:quiz',
    of: 'app',
    icon: Bell,
    tone: 'brand',
    text: () => ({ title: 'notif.game.queue', body: 'notif.game.queueBody' }),
    cap: 1,
    timeout: () => 1.5 * MINUTE,
    alsoOwns: ['/game'],
  },
  'game.result': {
    channel: 'turns',
    tier: 'pulse',
    category: 'social',
    link: 'game/match/{matchId}',
    collapse: 'result:{matchId}',
    of: 'app',
    icon: Swords,
    tone: 'success',
    // Nobody has won a draw.
    text: ({ params: { won } }) => ({ title: won ? 'notif.game.won' : won === false ? 'notif.game.lost' : 'notif.game.over' }),
    alsoOwns: ['/ludo'],
    pays: true,
    stale: ['games'],
  },
  'quiz.challenge': {
    channel: 'turns',
    tier: 'toast',
    category: 'social',
    link: 'quiz/challenge/{challengeId}',
    collapse: 'quiz:{actor.id}',
    of: 'person',
    icon: Gamepad2,
    tone: 'success',
    text: 'notif.quiz.challenge',
  },
  'cup.result': {
    channel: 'rewards',
    tier: 'pulse',
    category: 'status',
    link: 'cup/{cupId}',
    collapse: 'cup:{cupId}',
    of: 'app',
    icon: Bell,
    thing: ({ rank }) => PLACE_CUPS[amountOf(rank) - 1] ?? TROPHY_ART,
    tone: 'gold',
    text: ({ params, num }) => ({
      title: 'notif.cup.result',
      body: params.paid && amountOf(params.prize) > 0 ? 'notif.cup.prize' : undefined,
      vars: { rank: num(params.rank), n: num(params.prize) },
    }),
    alsoOwns: ['/cup', '/tournaments'],
    pays: true,
    stale: ['cups'],
  },
  'league.result': {
    channel: 'rewards',
    tier: 'pulse',
    category: 'status',
    link: ['league/{seasonId}', 'ranking'],
    collapse: 'league:{seasonId}',
    of: 'app',
    icon: Bell,
    thing: ({ tier }) => LEAGUE_ART[LEAGUE_TIERS.find((known) => known === tier) ?? 'bronze'],
    tone: 'diamond',
    text: ({ params, locale, num, words }) => ({
      title: params.moved ? 'notif.league.moved' : 'notif.league.result',
      body: amountOf(params.gems) > 0 ? 'notif.league.prize' : undefined,
      vars: {
        rank: num(params.rank),
        tier: translate(locale, builtKey(`league.tier.${params.tier}`)) ?? words('tier'),
        n: num(params.gems),
      },
    }),
    alsoOwns: ['/ranking'],
    pays: true,
    stale: ['leagues'],
  },
  'rank.result': {
    channel: 'rewards',
    tier: 'pulse',
    category: 'status',
    link: ['ranking/{game}/{period}', 'ranking'],
    collapse: 'rank:{period}:{game}',
    of: 'app',
    icon: Bell,
    thing: ({ rank }) => PLACE_CUPS[amountOf(rank) - 1] ?? TROPHY_ART,
    tone: 'diamond',
    text: ({ params, locale, num }) => {
      const game = translate(locale, builtKey(`game.${params.game}.short`))
      const won = game ? 'notif.rank.inGame' : 'notif.rank.result'
      return {
        title: amountOf(params.rank) > 0 ? won : 'notif.rank.played',
        body: rankPrize(params),
        vars: {
          rank: num(params.rank),
          n: num(amountOf(params.gems) > 0 ? params.gems : params.coins),
          g: num(params.goldDays),
          ...(game && { game }),
        },
      }
    },
    alsoOwns: ['/ranking'],
    pays: true,
    stale: ['awards'],
  },
  'quiz.approved': {
    channel: 'rewards',
    tier: 'silent',
    category: 'status',
    link: 'game',
    collapse: 'question:{questionId}',
    of: 'app',
    icon: Bell,
    thing: () => TOY_ART.coins,
    tone: 'gold',
    text: ({ params, num }) => ({ title: 'notif.quiz.approved', vars: { n: num(params.coins) } }),
    pays: true,
  },
  'post.like': {
    channel: 'content',
    tier: 'pulse',
    category: 'social',
    link: 'post/{postId}',
    collapse: 'postlike:{postId}',
    of: 'person',
    icon: Heart,
    tone: 'love',
    text: ({ count, num }) => ({ title: count > 1 ? 'notif.post.likeMany' : 'notif.post.like', vars: { n: num(count - 1) } }),
    many: 'notif.post.likeMany',
    style: 'bigPicture',
    cap: 5,
    only: 'social',
    stale: ['posts'],
  },
  'post.comment': {
    channel: 'content',
    tier: 'pulse',
    category: 'social',
    link: ['post/{postId}/comments/{commentId}/{actor.id}', 'post/{postId}/comments'],
    collapse: 'comment:{postId}',
    of: 'person',
    icon: MessageCircle,
    tone: 'brand',
    text: quoteText('notif.post.comment'),
    style: 'messaging',
    actions: ['reply'],
    cap: 5,
    only: 'social',
    stale: ['comments', 'posts'],
  },
  // In a post, or in a comment if there is a `commentId`.
  'post.mention': {
    channel: 'content',
    tier: 'toast',
    category: 'social',
    link: ['post/{postId}/comments/{commentId}/{actor.id}', 'post/{postId}'],
    collapse: 'mention:{postId}',
    of: 'person',
    icon: AtSign,
    tone: 'brand',
    text: (context) => (context.params.commentId ? quoteText('notif.comment.mention')(context) : { title: 'notif.post.mention' }),
    cap: 5,
    only: 'social',
    stale: ['comments'],
  },
  'comment.reply': {
    channel: 'content',
    tier: 'pulse',
    category: 'social',
    link: ['post/{postId}/comments/{commentId}/{actor.id}', 'post/{postId}/comments'],
    collapse: 'reply:{commentId}',
    of: 'person',
    icon: MessageCircle,
    tone: 'brand',
    text: quoteText('notif.comment.reply'),
    style: 'messaging',
    actions: ['reply'],
    cap: 5,
    only: 'social',
    stale: ['comments', 'posts'],
  },
  'comment.like': {
    channel: 'content',
    tier: 'silent',
    category: 'social',
    link: ['post/{postId}/comments/{commentId}', 'post/{postId}/comments'],
    collapse: 'clike:{commentId}',
    of: 'person',
    icon: Heart,
    tone: 'brand',
    text: ({ count, num }) => ({ title: count > 1 ? 'notif.comment.likeMany' : 'notif.comment.like', vars: { n: num(count - 1) } }),
    many: 'notif.comment.likeMany',
    cap: 3,
    only: 'social',
    stale: ['comments'],
  },
  'gift.received': {
    channel: 'people',
    tier: 'toast',
    category: 'social',
    link: 'gifts',
    collapse: 'gift:{actor.id}',
    of: 'person',
    icon: Gift,
    tone: 'gold',
    text: ({ params, locale, words }) => {
      const gift = giftById(textOf(params.giftId))
      return {
        title: gift ? 'notif.gift.received' : 'notif.gift.some',
        body: words('note') ? 'notif.raw' : undefined,
        vars: { gift: gift ? pick(gift.name, locale) : '', text: words('note') },
      }
    },
    ownSheet: true,
    style: 'bigPicture',
    pays: true,
    stale: ['gifts'],
  },
  'people.birthday': {
    channel: 'people',
    tier: 'toast',
    category: 'social',
    link: PROFILE,
    collapse: 'birthday:{actor.id}:{when}',
    of: 'person',
    icon: Cake,
    tone: 'love',
    text: ({ params, daysAgo }) => {
      const isToday = params.when === 'today'
      if (daysAgo > (isToday ? 0 : 1)) return { title: 'notif.people.birthday.past' }
      return { title: isToday ? 'notif.people.birthday.today' : 'notif.people.birthday', body: 'notif.people.birthday.sub' }
    },
    quiet: true,
    opensChat: true,
  },
  'post.promoResult': {
    channel: 'billing',
    tier: 'silent',
    category: 'status',
    link: 'post/{postId}',
    collapse: 'promo:{postId}',
    of: 'app',
    icon: TrendingUp,
    thing: () => TOY_ART.promote,
    tone: 'gold',
    text: ({ params, num }) =>
      amountOf(params.reach) ? { title: 'notif.post.promoResult', vars: { n: num(params.reach) } } : { title: 'notif.post.promoOver' },
    only: 'social',
  },
  'sound.used': {
    channel: 'content',
    tier: 'pulse',
    category: 'social',
    link: 'sound/{soundId}',
    collapse: 'sound:{soundId}',
    of: 'person',
    icon: Music2,
    tone: 'brand',
    text: ({ params, num, words }) => ({
      title: 'notif.sound.used',
      body: amountOf(params.total) > 1 ? 'notif.sound.usedBody' : undefined,
      vars: { title: words('title'), n: num(params.total) },
    }),
    cap: 4,
    only: 'social',
  },
  'boost.live': {
    channel: 'billing',
    tier: 'silent',
    category: 'status',
    link: 'boost/{boostId}',
    collapse: 'boost:{boostId}',
    of: 'app',
    icon: Rocket,
    tone: 'gold',
    text: ({ params: { views, likes, requests }, num }) => ({
      title: 'notif.boost.live',
      body: 'notif.boost.liveBody',
      vars: { views: num(views), likes: num(likes), requests: num(requests) },
    }),
    style: 'progress',
    timeout: untilTime('endsAt'),
    alertOnce: true,
    only: 'around',
    pays: true,
  },
  'boost.result': {
    channel: 'billing',
    tier: 'toast',
    category: 'status',
    link: 'boost/{boostId}',
    collapse: 'boost:{boostId}',
    of: 'app',
    icon: Rocket,
    tone: 'gold',
    text: ({ params, num }) =>
      amountOf(params.viewers) ? { title: 'notif.boost.result', vars: { n: num(params.viewers) } } : { title: 'notif.boost.over' },
    only: 'around',
  },
  'billing.active': {
    channel: 'billing',
    tier: 'toast',
    category: 'status',
    link: 'gold',
    collapse: 'billing:{plan}',
    of: 'app',
    icon: Sparkles,
    thing: () => TOY_ART.crown,
    tone: 'gold',
    text: 'notif.billing.active',
    pays: true,
  },
  'billing.expiring': {
    channel: 'billing',
    tier: 'silent',
    category: 'reminder',
    link: 'gold',
    collapse: 'expiring:{plan}',
    of: 'app',
    icon: Sparkles,
    thing: () => TOY_ART.crown,
    tone: 'warning',
    text: ({ params, num }) => ({ title: 'notif.billing.expiring', vars: { n: num(params.daysLeft) } }),
    cap: 1,
  },
  'ads.campaign': {
    channel: 'billing',
    tier: 'toast',
    category: 'status',
    link: 'ads/campaign/{campaignId}',
    collapse: 'campaign:{campaignId}',
    of: 'app',
    icon: Megaphone,
    tone: 'info',
    text: ({ params: { status } }) => ({
      title: status === 'approved' ? 'notif.ads.approved' : status === 'rejected' ? 'notif.ads.rejected' : 'notif.ads.done',
    }),
  },
  'referral.joined': {
    channel: 'people',
    tier: 'toast',
    category: 'social',
    link: PROFILE,
    collapse: 'referral:{actor.id}',
    of: 'person',
    icon: UserPlus,
    tone: 'love',
    text: ({ params, num }) => {
      const { amount } = fieldsOf(params.reward)
      const isRewarded = numberOf(amount) !== null
      return {
        title: 'notif.referral.joined',
        body: isRewarded ? 'notif.referral.reward' : 'notif.referral.pending',
        vars: { n: isRewarded ? num(amount) : '', total: num(params.total) },
      }
    },
    style: 'bigPicture',
    pays: true,
    stale: ['invites'],
  },
  'reward.granted': {
    channel: 'rewards',
    tier: 'toast',
    category: 'status',
    link: 'wallet',
    collapse: 'reward:{kind}',
    of: 'app',
    icon: Gift,
    thing: ({ kind }) => currencyArt(kind),
    tone: 'diamond',
    text: ({ params: { kind, claimed, amount }, num }) => ({
      title: kind === 'diamond' ? 'notif.reward.diamond' : kind === 'coin' ? 'notif.reward.coin' : 'notif.reward.other',
      body: claimed ? undefined : 'notif.reward.waiting',
      vars: { n: num(amount) },
    }),
    actions: ['claim'],
    pays: true,
  },
  'mission.approved': {
    channel: 'rewards',
    tier: 'toast',
    category: 'status',
    link: 'mission/{missionId}',
    collapse: 'mission:{missionId}',
    of: 'app',
    icon: Target,
    thing: ({ reward }) => currencyArt(fieldsOf(reward).kind),
    tone: 'success',
    text: ({ params, num }) => {
      const { kind, amount } = fieldsOf(params.reward)
      const rewarded = kind === 'diamond' ? 'notif.mission.approvedDiamond' : kind === 'coin' ? 'notif.mission.approvedCoin' : null
      return { title: (numberOf(amount) !== null && rewarded) || 'notif.mission.approved', vars: { n: num(amount) } }
    },
    actions: ['claim'],
    pays: true,
    stale: ['missions'],
  },
  'mission.rejected': {
    channel: 'rewards',
    tier: 'silent',
    category: 'status',
    link: 'mission/{missionId}',
    collapse: 'mission:{missionId}',
    of: 'app',
    icon: Bell,
    tone: 'warning',
    text: ({ params, locale }) => {
      const reason = textOf(fieldsOf(params.reason)[locale])
      return { title: 'notif.mission.rejected', body: reason ? 'notif.raw' : 'notif.mission.rejectedBody', vars: { text: reason ?? '' } }
    },
    stale: ['missions'],
  },
  'level.up': {
    channel: 'rewards',
    tier: 'toast',
    category: 'status',
    link: 'me',
    collapse: 'level:{level}',
    of: 'app',
    icon: Bell,
    thing: () => '/toys/star.webp',
    tone: 'brand',
    text: ({ params, num }) => ({ title: 'notif.level.up', vars: { n: num(params.level) } }),
    alsoOwns: ['/me'],
    pays: true,
  },
  'wheel.ready': {
    channel: 'rewards',
    tier: 'pulse',
    category: 'reminder',
    link: 'wheel',
    collapse: 'wheel',
    of: 'app',
    icon: LoaderPinwheel,
    thing: () => '/toys/wheel.webp',
    tone: 'gold',
    text: 'notif.wheel.ready',
    cap: 1,
    stale: ['wheel'],
  },
  'cards.refilled': {
    channel: 'rewards',
    tier: 'pulse',
    category: 'reminder',
    link: 'around',
    collapse: 'cards',
    of: 'app',
    icon: Layers,
    thing: () => '/toys/cards.webp',
    tone: 'brand',
    text: ({ count, num }) => ({ title: 'notif.cards.refilled', vars: { n: num(count) } }),
    cap: 1,
    only: 'around',
  },
  'system.newDevice': {
    channel: 'system',
    tier: 'toast',
    category: 'err',
    link: 'settings/security',
    collapse: 'device:{device}',
    of: 'app',
    icon: TriangleAlert,
    tone: 'danger',
    text: ({ words }) => ({ title: 'notif.system.newDevice', vars: { device: words('device') } }),
    quiet: true,
  },
  'system.report': {
    channel: 'system',
    tier: 'toast',
    category: 'status',
    link: 'notifications',
    collapse: 'report:{reportId}',
    of: 'app',
    icon: Flag,
    tone: 'info',
    text: ({ params }) => ({ title: params.upheld ? 'notif.system.reportUpheld' : 'notif.system.reportClosed' }),
  },
  'system.moderation': {
    channel: 'system',
    tier: 'toast',
    category: 'err',
    link: 'settings/account',
    collapse: 'mod:{subject}',
    of: 'app',
    icon: ShieldCheck,
    tone: 'danger',
    text: 'notif.system.moderation',
  },
  'system.verify': {
    channel: 'system',
    tier: 'toast',
    category: 'status',
    link: 'verify',
    collapse: 'verify',
    of: 'app',
    icon: BadgeCheck,
    tone: 'info',
    text: ({ params }) => ({ title: params.ok ? 'notif.verify.ok' : 'notif.verify.no' }),
  },
  'promo.offer': {
    channel: 'promos',
    tier: 'silent',
    category: 'promo',
    link: 'gold',
    collapse: 'offer:{offerId}',
    of: 'app',
    icon: Percent,
    thing: () => TOY_ART.crown,
    tone: 'gold',
    text: 'notif.promo.offer',
    cap: 1,
  },
  'support.reply': {
    channel: 'system',
    tier: 'toast',
    category: 'status',
    link: 'ticket/{ticketId}',
    collapse: 'ticket:{ticketId}',
    of: 'app',
    icon: Bell,
    tone: 'info',
    text: ({ params, locale, words }) => ({
      title: 'notif.support.reply',
      body: words('preview') ? 'notif.raw' : undefined,
      vars: { text: words('preview'), n: localizeDigits(String(params.number ?? ''), locale) },
    }),
    alsoOwns: ['/settings/support'],
  },
  'system.notice': {
    channel: 'system',
    tier: 'silent',
    category: 'status',
    link: 'notifications',
    collapse: 'notice:{title}',
    of: 'app',
    icon: Bell,
    tone: 'info',
    text: ({ words }) => ({
      title: words('title') ? 'notif.raw' : 'notifications.new',
      body: words('body') ? 'notif.rawBody' : undefined,
      vars: { text: words('title'), body: words('body') },
    }),
  },
} satisfies Record<string, Kind>

export type NotificationType = keyof typeof KINDS
const kindOf = (type: NotificationType): Kind => KINDS[type]
const TYPES = Object.keys(KINDS) as NotificationType[]

/** Returns the param at a path such as `actor.username`, or an empty string if it is neither a string nor a number. */
function valueAt(params: Params, place: string): string {
  const value = place.split('.').reduce<unknown>((found, name) => fieldsOf(found)[name], params)
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}
const fillPlaces = (form: string, to: (place: string) => string) => form.replace(/\{([\w.]+)\}/g, (_, place) => to(place))

function linkOf(form: string, params: Params): string | null {
  let whole = true
  const path = fillPlaces(form, (place) => {
    const value = valueAt(params, place)
    // "." and ".." would change the path, and no id looks like that.
    whole &&= value !== '' && !/^\.+$/.test(value)
    return encodeURIComponent(value)
  })
  return whole ? `kivora://${path}` : null
}

export interface NotificationSpec extends Omit<Kind, 'link' | 'collapse'> {
  /** The app link that a tap opens; null if its params are missing. */
  link: (params: Params) => string | null
  collapse: (params: Params) => string
}

const specOf = ({ link, collapse, ...kind }: Kind): NotificationSpec => ({
  quiet: false,
  cap: 0,
  ...kind,
  link: (params) =>
    [link]
      .flat()
      .map((form) => linkOf(form, params))
      .find((found) => found !== null) ?? null,
  collapse: (params) => fillPlaces(collapse, (place) => valueAt(params, place)),
})

/** All types of notifications that the app knows. */
export const NOTIFICATION_REGISTRY = Object.fromEntries(TYPES.map((type) => [type, specOf(kindOf(type))])) as Record<
  NotificationType,
  NotificationSpec
>

/** Finds the type and the ids for which a tag stands. The tag of a push is the `collapse` key of its type. */
export function parseTag(tag: string): { type: NotificationType; params: Params } | null {
  for (const type of TYPES) {
    const form = kindOf(type).collapse.replace(/\{(\w+)\}/g, '(?<$1>\\d+)')
    const found = new RegExp(`^${form}$`).exec(tag)
    if (found) return { type, params: { ...found.groups } }
  }
  return null
}

export const isKnownType = (type: unknown): type is NotificationType => typeof type === 'string' && Object.hasOwn(KINDS, type)

/** The data of a tapped notification that analytics may receive. */
export const tapEventData = ({ type, action }: { type?: unknown; action?: unknown }) => ({
  type: isKnownType(type) ? type : undefined,
  action: ACTIONS.find((known) => known === action) ?? ('open' as const),
})

/** Check types from outside with `isKnownType` first. */
export const notificationSpec = (type: NotificationType): NotificationSpec => NOTIFICATION_REGISTRY[type]

/** The texts of a notification that was sent at `at`. */
export function linesOf(type: NotificationType, params: Params, locale: Locale, at = serverNow(), now = serverNow()): Lines {
  const { text } = kindOf(type)
  if (typeof text === 'string') return { title: text }
  return text({
    params,
    locale,
    count: amountOf(params.count),
    daysAgo: daysBetween(at, now),
    num: (value) => formatNum(amountOf(value), locale),
    words: (name) => textOf(params[name]) ?? '',
  })
}

/** Whether a type belongs to a part of the app that this user doesn't have. */
export function hiddenByFlavour(type: string): boolean {
  const { around, social, chat } = getFlavor()
  const only = isKnownType(type) && kindOf(type).only
  return (only === 'around' && !around) || (only === 'social' && !social) || (only === 'openChat' && chat !== 'open')
}

/** The list's only filter. */
export const isShownNotification = (item: { type?: unknown } | null | undefined): boolean =>
  isKnownType(item?.type) && !hiddenByFlavour(item.type)
