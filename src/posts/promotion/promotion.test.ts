import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Translate } from '#/core/i18n/hooks'
import { giveLocalStorage } from '../../../dev/localStorage'
import { publishPost } from '../../../dev/server/routes/posts'
import { creditOf } from '../../../dev/server/routes/promotion'
import { startStandIn } from '../../../dev/server/standIn'

giveLocalStorage()
let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

test('earned hours are spent only once, even if the response was lost', async () => {
  const { loadPromotion, payPromotionWithCredit, usePromotionStore } = await import('./promotionStore')
  const { isPromoLive, usePromotedPosts } = await import('../promoteStore')
  const { world } = server.standIn
  const user = world.addUser()
  await server.signIn(user)
  const { id } = publishPost(world, user, { media: [], caption: '' })
  const other = publishPost(world, user, { media: [], caption: '' })
  await loadPromotion(other.id)
  await loadPromotion(id)
  const credit = () => usePromotionStore.getState().byPost[id]!.creditHours
  const before = credit()

  server.standIn.trouble({ on: 'POST /posts/:id/promotion/credit', drop: 'after', times: 3 })
  expect(await payPromotionWithCredit(id, 'h6', 'opened')).toBe(false)
  expect(await payPromotionWithCredit(id, 'h6', 'opened')).toBe(true)
  expect([credit(), creditOf(world).get(user.id)]).toEqual([before - 6, before - 6])
  expect(usePromotionStore.getState().byPost[other.id]!.creditHours).toBe(before - 6)
  expect(isPromoLive(usePromotedPosts.getState().promos[id])).toBe(true)

  // A response from before the payment would offer the same hours again.
  const letGo = server.standIn.hold('GET /posts/:id/promotion')
  const read = loadPromotion(other.id)
  await letGo.reached
  await payPromotionWithCredit(other.id, 'h6')
  letGo()
  await read
  expect([credit(), creditOf(world).get(user.id)]).toEqual([before - 12, before - 12])
  // More than the user has left.
  expect(await payPromotionWithCredit(id, 'd7')).toBe(false)
  expect(creditOf(world).get(user.id)).toBe(before - 12)
})

test('a running promotion can only be extended', async () => {
  const { PROMOTE_PLANS, plansFor } = await import('../promoteStore')
  const now = Date.now()
  const promo = { plan: 'd1', at: now - 3_600_000, until: now + 23 * 3_600_000 }
  expect(plansFor(PROMOTE_PLANS, promo, now).map(({ id }) => id)).toEqual(['d1', 'd3', 'd7'])
  expect(plansFor(PROMOTE_PLANS, promo, promo.until)).toHaveLength(4)
})

test('fields missing in the response get their default values', async () => {
  const { applyPromotion, formatPromoteSpan, usePromotionStore } = await import('./promotionStore')
  const { usePromotedPosts } = await import('../promoteStore')
  const { plans } = usePromotedPosts.getState()
  applyPromotion(7, { blocked: { code: 'new_reason', fa: 'نه' }, plans: [] })
  expect(usePromotionStore.getState().byPost[7]).toEqual({
    blocked: { code: 'new_reason', fa: 'نه' },
    storeReady: false,
    review: false,
    reviewHours: 24,
    pending: null,
    creditHours: 0,
  })
  expect(usePromotedPosts.getState().plans).toBe(plans)
  const t = ((key: string, { n }: { n: string }) => `${key} ${n}`) as Translate
  expect([23, 24, 36].map((hours) => formatPromoteSpan(hours, String, t))).toEqual([
    'promote.span.hour 23',
    'promote.span.day 1',
    'promote.span.day 2',
  ])
})
