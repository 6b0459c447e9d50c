import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { fields, number, object, optional, record, string } from '#/lib/schema'
import { HOUR } from '#/lib/time'

export interface PromotePlan {
  id: string
  hours: number
  best?: boolean
  /** False if the server doesn't offer it yet. */
  ready?: boolean
}

/** Used until the server sends its own plans. */
export const PROMOTE_PLANS: readonly PromotePlan[] = [
  { id: 'h6', hours: 6 },
  { id: 'd1', hours: 24, best: true },
  { id: 'd3', hours: 72 },
  { id: 'd7', hours: 168 },
]

export interface PostPromo {
  plan: string
  at: number
  until: number
  /** The post's gains since the promotion started. */
  since?: { views: number; likes: number; comments: number }
}

interface PromoteState {
  /** By post. An ended promotion stays until the post is loaded again. */
  promos: Record<number, PostPromo>
  plans: readonly PromotePlan[]
  hydrate: (postId: number, promo: PostPromo | null) => void
}

/** Which posts are promoted, and until when. */
export const usePromotedPosts = create<PromoteState>()(
  persisted(
    (set, get) => ({
      promos: {},
      plans: PROMOTE_PLANS,
      hydrate: (postId, promo) => {
        const { [postId]: old, ...others } = get().promos
        if (promo) set({ promos: { ...others, [postId]: promo } })
        else if (old) set({ promos: others })
      },
    }),
    {
      name: 'kv.promote',
      scope: 'account',
      // Ended promotions are useless after a restart.
      partialize: ({ promos }) => ({ promos: Object.fromEntries(Object.entries(promos).filter(([, { until }]) => until > serverNow())) }),
      read: fields({
        promos: record(
          object({ plan: string, at: number, until: number, since: optional(object({ views: number, likes: number, comments: number })) }),
        ),
      }),
    },
  ),
)

export const setPromotePlans = (plans: readonly PromotePlan[]): void => {
  if (plans.length) usePromotedPosts.setState({ plans })
}

const findPlan = (id: string): PromotePlan | undefined => usePromotedPosts.getState().plans.find((plan) => plan.id === id)
const defaultPlan = (): PromotePlan => {
  const { plans } = usePromotedPosts.getState()
  return plans[1] ?? plans[0]!
}

export const promotePlanById = (id: string): PromotePlan => findPlan(id) ?? defaultPlan()
export const defaultPromotePlan = (): string => promotePlanById('d1').id
export const planReady = ({ ready }: PromotePlan): boolean => ready !== false

/** Applies the end of a promotion as a post's record has it. An unknown start is calculated from the end and the plan's length. */
export function syncPromoteFromPost({ id, promoted_until: until }: { id: number; promoted_until?: number | null }): void {
  const { promos, hydrate } = usePromotedPosts.getState()
  const known = promos[id]
  if (known?.until === until) return
  if (!until) {
    hydrate(id, null)
    return
  }
  const plan = known?.plan ?? 'd1'
  hydrate(id, { plan, at: known?.at ?? until - promotePlanById(plan).hours * HOUR, until, since: known?.since })
}

type MaybePromo = PostPromo | null | undefined

export const isPromoLive = (promo: MaybePromo, now = serverNow()): promo is PostPromo => !!promo && promo.until > now
export const promoLeftMs = (promo: MaybePromo, now = serverNow()): number => (promo ? Math.max(0, promo.until - now) : 0)

/** When a promotion would end with this plan. A running promotion keeps its start. */
export const promoEndFor = ({ hours }: PromotePlan, promo: MaybePromo, now = serverNow()): number =>
  (isPromoLive(promo, now) ? promo.at : now) + hours * HOUR

/** The available plans. A running promotion can only be extended, so there are only its own plan and those that end later. */
export const plansFor = (plans: readonly PromotePlan[], promo: MaybePromo, now = serverNow()): readonly PromotePlan[] =>
  isPromoLive(promo, now) ? plans.filter((plan) => plan.id === promo.plan || promoEndFor(plan, promo, now) > promo.until) : plans

/** From 0 to 1. */
export function promoProgress(promo: MaybePromo, now = serverNow()): number {
  if (!promo) return 0
  const length = promo.until - promo.at
  return length > 0 ? clamp((now - promo.at) / length, 0, 1) : 1
}
