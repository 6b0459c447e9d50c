import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { giftById } from '#/rewards/gifts/gifts'
import { formatNum, formatPercent, localizeDigits } from '#/ui/i18n/format'
import type { Locale } from '#/ui/i18n/locale'
import { builtKey, pick, type TextKey, translate } from '#/ui/i18n/translate'
import type { Tone } from '#/ui/kit/tones'
import { hasActor, type NotificationItem, notifActor } from './notificationItem'
import { NOTIFICATION_TONES, type Params } from './registry'

type Vars = Record<string, string>

export interface NotificationText {
  title: TextKey
  body?: TextKey
  vars?: Vars
  tone: Tone
  avatar?: string
  name?: string
}

type Lines = Pick<NotificationText, 'title' | 'body' | 'vars'>

/** What an item says, in the person's language. */
export function notificationText(item: NotificationItem, locale: Locale): NotificationText {
  const actor = hasActor(item.type) ? notifActor(item) : null
  const { vars, ...lines } = linesOf(item, locale)
  return {
    ...lines,
    vars: { name: actor?.name ?? '', ...vars },
    tone: NOTIFICATION_TONES[item.type] ?? 'brand',
    ...(actor && { avatar: actor.avatar ?? undefined, name: actor.name }),
  }
}

const amountOf = (value: unknown) => numberOf(Number(value)) ?? 0

function linesOf({ type, params }: NotificationItem, locale: Locale): Lines {
  const num = (value: unknown) => formatNum(amountOf(value), locale)
  const count = amountOf(params.count)
  const words = (name: string) => textOf(params[name]) ?? ''
  const reward = fieldsOf(params.reward)
  const isRewarded = numberOf(reward.amount) !== null

  switch (type) {
    case 'message.new':
      return {
        title: count > 1 ? 'notif.message.newMany' : 'notif.message.new',
        body: words('preview') ? 'notif.raw' : undefined,
        vars: { text: words('preview'), n: num(count) },
      }
    case 'message.request':
      return { title: 'notif.message.request' }
    case 'message.reaction':
      return { title: 'notif.message.reaction', vars: { emoji: words('emoji') } }
    case 'match.new':
      // Without a number there is nothing to boast of.
      return numberOf(params.affinity) === null
        ? { title: 'notif.match.new' }
        : { title: 'notif.match.new', body: 'notif.match.body', vars: { n: formatPercent(amountOf(params.affinity), locale) } }
    case 'people.like':
      return { title: 'notif.people.like' }
    case 'people.follow':
      return { title: 'notif.people.follow' }
    case 'people.viewDigest':
      return { title: 'notif.people.views', body: 'notif.people.viewsBody', vars: { n: num(count) } }
    case 'people.nearby':
      return { title: 'notif.people.nearby', vars: { n: num(count) } }
    case 'people.birthday':
      return {
        title: params.when === 'today' ? 'notif.people.birthday.today' : 'notif.people.birthday',
        body: 'notif.people.birthday.sub',
      }
    case 'dormant.return':
      return { title: 'notif.dormant', vars: { n: num(count) } }

    case 'turn.yours':
      return { title: 'notif.turn.yours' }
    case 'turn.expiring':
      return { title: 'notif.turn.expiring' }
    case 'game.invite':
      return { title: 'notif.game.invite' }
    case 'game.accepted':
      return { title: 'notif.game.accepted', body: 'notif.game.acceptedBody' }
    case 'game.ready':
      return { title: 'notif.game.ready', body: 'notif.game.readyBody' }
    case 'game.queue':
      return { title: 'notif.game.queue', body: 'notif.game.queueBody' }
    case 'game.result':
      return { title: params.won ? 'notif.game.won' : 'notif.game.lost' }
    case 'quiz.challenge':
      return { title: 'notif.quiz.challenge' }
    case 'quiz.approved':
      return { title: 'notif.quiz.approved', vars: { n: num(params.coins) } }

    case 'cup.result':
      return {
        title: 'notif.cup.result',
        body: params.paid && amountOf(params.prize) > 0 ? 'notif.cup.prize' : undefined,
        vars: { rank: num(params.rank), n: num(params.prize) },
      }
    case 'league.result':
      return {
        title: params.moved ? 'notif.league.moved' : 'notif.league.result',
        body: amountOf(params.gems) > 0 ? 'notif.league.prize' : undefined,
        vars: {
          rank: num(params.rank),
          tier: translate(locale, builtKey(`league.tier.${params.tier}`)) ?? words('tier'),
          n: num(params.gems),
        },
      }
    case 'rank.result':
      return {
        title: amountOf(params.rank) > 0 ? 'notif.rank.result' : 'notif.rank.played',
        body: rankPrize(params),
        vars: { rank: num(params.rank), n: num(amountOf(params.gems) > 0 ? params.gems : params.coins), g: num(params.goldDays) },
      }

    case 'post.like':
      return { title: count > 1 ? 'notif.post.likeMany' : 'notif.post.like', vars: { n: num(count - 1) } }
    case 'post.comment':
      return { title: 'notif.post.comment', body: 'notif.raw', vars: { text: words('preview') } }
    case 'post.mention':
      return { title: 'notif.post.mention' }
    case 'post.promoResult':
      return { title: 'notif.post.promoResult', vars: { n: num(params.reach) } }
    case 'comment.reply':
      return { title: 'notif.comment.reply', body: 'notif.raw', vars: { text: words('preview') } }
    case 'comment.like':
      return { title: count > 1 ? 'notif.comment.likeMany' : 'notif.comment.like', vars: { n: num(count - 1) } }
    case 'sound.used':
      return {
        title: 'notif.sound.used',
        body: amountOf(params.total) > 1 ? 'notif.sound.usedBody' : undefined,
        vars: { title: words('title'), n: num(params.total) },
      }

    case 'gift.received': {
      const gift = giftById(textOf(params.giftId))
      return {
        title: gift ? 'notif.gift.received' : 'notif.gift.some',
        body: words('note') ? 'notif.raw' : undefined,
        vars: { gift: gift ? pick(gift.name, locale) : '', text: words('note') },
      }
    }
    case 'referral.joined':
      return {
        title: 'notif.referral.joined',
        body: isRewarded ? 'notif.referral.reward' : 'notif.referral.pending',
        vars: { n: isRewarded ? num(reward.amount) : '', total: num(params.total) },
      }
    case 'reward.granted':
      return {
        title: params.kind === 'diamond' ? 'notif.reward.diamond' : 'notif.reward.coin',
        body: params.claimed ? undefined : 'notif.reward.waiting',
        vars: { n: num(params.amount) },
      }
    case 'mission.approved': {
      const rewarded = reward.kind === 'diamond' ? 'notif.mission.approvedDiamond' : 'notif.mission.approvedCoin'
      return { title: isRewarded ? rewarded : 'notif.mission.approved', vars: { n: num(reward.amount) } }
    }
    case 'mission.rejected': {
      const reason = textOf(fieldsOf(params.reason)[locale])
      return { title: 'notif.mission.rejected', body: reason ? 'notif.raw' : 'notif.mission.rejectedBody', vars: { text: reason ?? '' } }
    }
    case 'level.up':
      return { title: 'notif.level.up', vars: { n: num(params.level) } }
    case 'wheel.ready':
      return { title: 'notif.wheel.ready' }
    case 'cards.refilled':
      return { title: 'notif.cards.refilled', vars: { n: num(count) } }

    case 'boost.live':
      return {
        title: 'notif.boost.live',
        body: 'notif.boost.liveBody',
        vars: { views: num(params.views), likes: num(params.likes), requests: num(params.requests) },
      }
    case 'boost.result':
      return { title: 'notif.boost.result', vars: { n: num(params.viewers) } }
    case 'billing.active':
      return { title: 'notif.billing.active' }
    case 'billing.expiring':
      return { title: 'notif.billing.expiring', vars: { n: num(params.daysLeft) } }
    case 'ads.campaign': {
      const { status } = params
      return { title: status === 'approved' ? 'notif.ads.approved' : status === 'rejected' ? 'notif.ads.rejected' : 'notif.ads.done' }
    }
    case 'promo.offer':
      return { title: 'notif.promo.offer' }

    case 'system.newDevice':
      return { title: 'notif.system.newDevice', vars: { device: words('device') } }
    case 'system.report':
      return { title: params.upheld ? 'notif.system.reportUpheld' : 'notif.system.reportClosed' }
    case 'system.moderation':
      return { title: 'notif.system.moderation' }
    case 'system.verify':
      return { title: params.ok ? 'notif.verify.ok' : 'notif.verify.no' }
    case 'support.reply':
      return {
        title: 'notif.support.reply',
        body: words('preview') ? 'notif.raw' : undefined,
        vars: { text: words('preview'), n: localizeDigits(String(params.number ?? ''), locale) },
      }
    case 'system.notice':
      return {
        title: words('title') ? 'notif.raw' : 'notifications.new',
        body: words('body') ? 'notif.rawBody' : undefined,
        vars: { text: words('title'), body: words('body') },
      }
  }
}

function rankPrize({ gems, goldDays, coins }: Params): TextKey | undefined {
  if (amountOf(gems) > 0 && amountOf(goldDays) > 0) return 'notif.rank.prize.both'
  if (amountOf(goldDays) > 0) return 'notif.rank.prize.gold'
  if (amountOf(gems) > 0) return 'notif.rank.prize.d'
  return amountOf(coins) > 0 ? 'notif.rank.prize.c' : undefined
}

/** Invisible marks around a word that keep its own direction of writing from turning the sentence about. */
const FIRST_STRONG = '\u2068'
const END = '\u2069'

export const sayLine = (locale: Locale, key: TextKey, vars: Vars = {}): string =>
  translate(locale, key, Object.fromEntries(Object.entries(vars).map(([name, value]) => [name, value && FIRST_STRONG + value + END])))

/** A line cut where names and other words from outside begin and end. */
export const piecesOf = (line: string): { text: string; own: boolean }[] =>
  line
    .split(/(\u2068[^\u2069]*\u2069)/)
    .filter(Boolean)
    .map((text) => (text.startsWith(FIRST_STRONG) ? { text: text.slice(1, -1), own: true } : { text, own: false }))
