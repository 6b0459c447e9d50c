import { create } from 'zustand'
import type { Translate } from '#/core/i18n/hooks'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { type PostPromo, type PromotePlan, setPromotePlans, usePromotedPosts } from '../promoteStore'

/** The state of a post's promotion on the server. */
export interface PromotionStatus {
  /** Why it can't be promoted, with the server's own text. */
  blocked: { code: string; fa: string } | null
  /** Whether this version of the app can promote posts. */
  storeReady: boolean
  /** The promotion starts only when the post has been approved. */
  review: boolean
  reviewHours: number
  /** Requested, but the post hasn't been approved yet. */
  pending: { hours: number; reviewBy: number | null } | null
  /** Hours of promotion that the user has earned. */
  creditHours: number
}

interface PromotionState {
  byPost: Readonly<Record<number, PromotionStatus>>
  /** Posts that no longer exist on the server. */
  gone: readonly number[]
}

export const usePromotionStore = create<PromotionState>()(() => ({ byPost: {}, gone: [] }))
resetPerUser(usePromotionStore)

const planOf = (value: object): PromotePlan | [] => {
  const { id, hours, best, ready } = fieldsOf(value)
  const [name, length] = [textOf(id), numberOf(hours)]
  return name && length ? { id: name, hours: length, best: best === true, ready: ready !== false } : []
}

function promoOf(value: unknown): PostPromo | null {
  const { plan, at, until, since } = fieldsOf(value)
  const [begun, end] = [numberOf(at), numberOf(until)]
  if (begun === null || end === null) return null
  const { views, likes, comments } = fieldsOf(since)
  const gained = { views: numberOf(views) ?? 0, likes: numberOf(likes) ?? 0, comments: numberOf(comments) ?? 0 }
  return { plan: textOf(plan) ?? '', at: begun, until: end, since: since ? gained : undefined }
}

/** Stores the server's response about a post's promotion. */
export function applyPromotion(post: number, reply: unknown): void {
  const { blocked, store_ready, review, review_hours, pending, credit_hours, plans, live } = fieldsOf(reply)
  const { code, fa } = fieldsOf(blocked)
  const { hours, review_by } = fieldsOf(pending)
  const status: PromotionStatus = {
    blocked: blocked ? { code: textOf(code) ?? '', fa: textOf(fa) ?? '' } : null,
    storeReady: store_ready === true,
    review: review === true,
    reviewHours: numberOf(review_hours) ?? 24,
    pending: pending ? { hours: numberOf(hours) ?? 0, reviewBy: numberOf(review_by) } : null,
    creditHours: numberOf(credit_hours) ?? 0,
  }
  usePromotionStore.setState(({ byPost, gone }) => {
    // The hours belong to the account, not to the post.
    const others = Object.entries(byPost).map(([id, known]) => [id, { ...known, creditHours: status.creditHours }])
    return { byPost: { ...Object.fromEntries(others), [post]: status }, gone: gone.filter((id) => id !== post) }
  })
  setPromotePlans(optionalList<object>(plans, 'object').flatMap(planOf))
  usePromotedPosts.getState().hydrate(post, promoOf(live))
}

/** Returns whether the server responded. Without a response, the known state stays. */
export async function loadPromotion(post: number): Promise<boolean> {
  if (post <= 0) return false
  const reply = await apiRequest(`/posts/${post}/promotion`, { reads: ['posts'] }).catch((error) => {
    rethrowBug(error)
    if (isRefusal(error) && error.status === 404) usePromotionStore.setState(({ gone }) => ({ gone: [...gone, post] }))
  })
  if (hasFields(reply)) applyPromotion(post, reply)
  return hasFields(reply)
}

/** The name of a promotion that is being paid, for `useOperation`. */
export const promotionOperation = (post: number, plan: string): string => `promote ${post} ${plan}`

/**
 * Spends earned hours on a plan. A repeated call with the same `key` is the same purchase. If it returns false, the promotion is reloaded,
 * because the hours may have been spent although the response was lost.
 */
export async function payPromotionWithCredit(post: number, plan: string, key?: string): Promise<boolean> {
  const call = {
    method: 'POST',
    changes: ['posts'],
    json: { plan },
    once: promotionOperation(post, plan),
    idempotencyKey: key,
    isValidResponse: hasFields,
  } as const
  const reply = await apiRequest(`/posts/${post}/promotion/credit`, call).catch(orElse(null))
  if (hasFields(reply)) applyPromotion(post, reply)
  else await loadPromotion(post)
  return hasFields(reply)
}

/** The length of a plan: in hours below a day, then in whole days. */
export const formatPromoteSpan = (hours: number, num: (value: number) => string, t: Translate): string =>
  hours < 24 ? t('promote.span.hour', { n: num(hours) }) : t('promote.span.day', { n: num(Math.round(hours / 24)) })

/** Earned hours, not rounded to days. */
export function promoteCreditText(hours: number, num: (value: number) => string, t: Translate): string {
  const rest = hours % 24
  return hours > 24 && rest ? t('promote.span.dayHour', { d: num(Math.floor(hours / 24)), h: num(rest) }) : formatPromoteSpan(hours, num, t)
}
