/*
 * Lets authors promote their live posts by spending a credit of hours. Both routes go through
 * promotionOf, which looks up the post, decides whether the user may promote it and prepares the
 * reply. The remaining credit is kept per user in the world, and the running promotion is stored
 * on the post itself.
 */
import { type Call, Failure, invalidField, route } from '../route'
import type { World } from '../world'
import { figuresOf, postsOf } from './posts'

const PLANS = [
  { id: 'h6', hours: 6, best: false, ready: true },
  { id: 'd1', hours: 24, best: true, ready: true },
  { id: 'd3', hours: 72, best: false, ready: true },
  { id: 'd7', hours: 168, best: false, ready: true },
]
const HOUR = 60 * 60_000
/** Each user's initial credit in hours. */
const CREDIT = 30

/** Remaining hours of promotion by user id. */
export const creditOf = (world: World) => world.dataOf('promotion', () => new Map<number, number>())

function promotionOf({ world, user, params }: Pick<Call, 'world' | 'user' | 'params'>) {
  const post = postsOf(world).get(Number(params.id))
  if (!post) throw new Failure(404, 'not_found')
  const now = figuresOf(world, [post]).get(post.id)!
  // A promotion past its end counts as none, so the next one starts afresh.
  const promo = post.promo && post.promo.until > Date.now() ? post.promo : null
  const blocked =
    post.author !== user.id
      ? { code: 'not_owner', fa: 'این پست شما نیست.' }
      : post.state !== 'live'
        ? { code: 'post_not_live', fa: 'فقط پست منتشرشده ارتقا می‌گیرد.' }
        : null
  return {
    post,
    now,
    // A function, so that the credit is read when the reply is built. The post, figures and
    // promotion are captured earlier, which is why the credit route calls promotionOf again after
    // its change.
    reply: () => ({
      blocked,
      store_ready: true,
      review: false,
      review_hours: 24,
      pending: null,
      credit_hours: creditOf(world).get(user.id) ?? CREDIT,
      plans: PLANS,
      live: promo && {
        plan: promo.plan,
        at: promo.at,
        until: promo.until,
        since: { views: now.views - promo.views, likes: now.likes - promo.likes, comments: now.comments - promo.comments },
      },
    }),
    blocked,
    promo,
  }
}

export const promotion = [
  route('GET /posts/:id/promotion', (call) => promotionOf(call).reply()),
  /** A running promotion keeps its start and gets the length of the new plan. */
  route('POST /posts/:id/promotion/credit', { plan: 'text' }, (call) => {
    const { world, user, body } = call
    const { post, now, blocked, promo } = promotionOf(call)
    const plan = PLANS.find(({ id }) => id === body.plan)
    const credit = creditOf(world).get(user.id) ?? CREDIT
    if (blocked) throw new Failure(409, blocked.code)
    if (!plan) throw invalidField('plan', 'unknown')
    // The new length counts from the original start. A 6-hour promotion begun at 10:00 ends at
    // 16:00, and changing to 24 hours moves the end to 10:00 the next day. The same or a shorter
    // plan would gain nothing and is refused.
    if (promo && promo.at + plan.hours * HOUR <= promo.until) throw new Failure(409, 'not_longer')
    if (credit < plan.hours) throw new Failure(409, 'insufficient_balance')
    // The full length is charged, even when extending: 30 hours less a 24-hour plan leaves 6.
    creditOf(world).set(user.id, credit - plan.hours)
    const at = promo?.at ?? Date.now()
    // The order of the spreads matters: a running promotion's starting figures override the
    // current ones, so the gains shown still count from its start.
    post.promo = { ...now, ...promo, plan: plan.id, at, until: at + plan.hours * HOUR }
    return promotionOf(call).reply()
  }),
]
