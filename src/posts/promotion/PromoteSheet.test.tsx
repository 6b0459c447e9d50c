import { MemoryRouter } from 'react-router'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useOperations } from '#/core/net/request/requestOnce'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { useWinStore } from '#/rewards/celebrations/winStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { findPost } from '../loadPost'
import { closePromoteSheet, openPromoteSheet, usePromoteSheet } from '../promoteSheetStore'
import { defaultPromotePlan } from '../promoteStore'
import { PromoteSheet } from './PromoteSheet'
import { loadPromotion, promotionOperation, usePromotionStore } from './promotionStore'
import '#/ui/theme.css'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'

const { signIn, script } = claimStandIn()
const pay = page.getByRole('button', { name: /^Promote with credit/ })
let id: number
const credit = async () => {
  await loadPromotion(id)
  return usePromotionStore.getState().byPost[id]?.creditHours
}

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
beforeEach(async () => {
  await script('endTroubles')
  await signIn()
  useWinStore.getState().hide()
  const { data } = fieldsOf(
    await apiRequest('/posts', { method: 'POST', json: { kind: 'text', caption: 'Good morning' }, fireAndForget: true }),
  )
  id = numberOf(fieldsOf(data).id)!
  await findPost(id)
  await render(
    <MemoryRouter>
      <PromoteSheet />
    </MemoryRouter>,
  )
  openPromoteSheet({ id })
  // The sheet has loaded the user's credit.
  await expect.element(pay).toBeEnabled()
})

test('a paid promotion shows as paid even if the response was lost', async () => {
  await script('trouble', { on: 'POST /posts/:id/promotion/credit', drop: 'after', times: 30 })
  await pay.click()
  await expect.poll(() => useWinStore.getState().win).toMatchObject({ kind: 'promote', postId: id })
  expect(usePromoteSheet.getState().id).toBeNull()
  expect(await credit()).toBe(6)
})

test('if the outcome of a payment is unknown, the sheet says so, and the next tap doesn’t pay twice', async () => {
  // One tap sends up to three requests.
  await script('trouble', { on: 'POST /posts/:id/promotion/credit', drop: 'body', times: 3 })
  // Otherwise the sheet would learn that the payment succeeded, and there would be no button left to tap.
  await script('trouble', { on: 'GET /posts/:id/promotion', status: 503, times: 999 })
  await pay.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('only spent once')
  await pay.click()
  await expect.poll(() => useWinStore.getState().win).toMatchObject({ kind: 'promote' })
  await script('endTroubles')
  expect(await credit()).toBe(6)
})

test('a user who leaves during a payment learns that its outcome is unknown', async () => {
  await script('trouble', { on: 'POST /posts/:id/promotion/credit', drop: 'body', times: 3 })
  await script('trouble', { on: 'GET /posts/:id/promotion', status: 503, times: 999 })
  await pay.click()
  closePromoteSheet()
  await expect.poll(() => currentAlert()?.body).toContain('only spent once')
})

test('a promotion whose response was lost yesterday isn’t taken for today’s', async () => {
  closePromoteSheet()
  await expect.element(pay).not.toBeInTheDocument()
  const earlier = { key: 'earlier', at: Date.now() - DAY, body: '{}' }
  useOperations.setState({ named: { [promotionOperation(id, defaultPromotePlan())]: earlier } })
  openPromoteSheet({ id })
  await expect.poll(() => useOperations.getState().named).toEqual({})
})

test('a promotion that waits for approval isn’t celebrated, even if the sheet didn’t know of the review', async () => {
  const body = { store_ready: true, review: true, credit_hours: 6, pending: { hours: 24 } }
  await script('trouble', { on: 'POST /posts/:id/promotion/credit', status: 200, body })
  await pay.click()
  await expect.poll(() => currentAlert()?.id).toBe('promote.request')
  expect(useWinStore.getState().win).toBeNull()
})

test('if the promotion data can’t be loaded, the sheet says so and offers a retry', async () => {
  closePromoteSheet()
  usePromotionStore.setState({ byPost: {} })
  await script('trouble', { on: 'GET /posts/:id/promotion', status: 503, times: 30 })
  openPromoteSheet({ id })
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  await script('endTroubles')
  pressIfThere(again)
  await expect.element(pay).toBeEnabled()
  await expect.element(again).not.toBeInTheDocument()
})

test('while a request waits for approval, the sheet offers no other', async () => {
  closePromoteSheet()
  const body = { store_ready: true, review: true, credit_hours: 30, pending: { hours: 24 } }
  await script('trouble', { on: 'GET /posts/:id/promotion', status: 200, body, times: 30 })
  openPromoteSheet({ id })
  await expect.element(page.getByText('waiting for approval')).toBeVisible()
  await expect.element(page.getByText('Paid from your credit')).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { pressed: true })).not.toBeInTheDocument()
  await expect.element(pay).not.toBeInTheDocument()
})

test('a deleted post can’t be promoted, and the sheet says why', async () => {
  closePromoteSheet()
  await apiRequest(`/posts/${id}`, { method: 'DELETE', fireAndForget: true })
  openPromoteSheet({ id })
  await expect.element(page.getByText('This post is no longer available')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Try again' })).not.toBeInTheDocument()
  await expect.element(pay).not.toBeInTheDocument()
})
