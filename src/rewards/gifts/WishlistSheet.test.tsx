import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { storeTokens } from '#/core/session/tokens'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useGiftsStore } from './giftsStore'
import { WishlistSheet } from './WishlistSheet'
import '#/ui/theme.css'

const { signIn } = claimStandIn()

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
})

test('adding a wish before the list has loaded keeps the wishes from another phone', async () => {
  await signIn()
  await apiRequest('/me/gifts/wishes', { method: 'PUT', json: { refs: ['rose', 'cake'] }, fireAndForget: true })
  const onClose = vi.fn()
  await render(<WishlistSheet open onClose={onClose} />)
  const tap = (gift: string) => document.querySelector<HTMLElement>(`[data-gift="${gift}"]`)!.click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  tap('tea')
  await page.getByRole('button', { name: /Save/ }).click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  expect(await apiRequest('/me/gifts/wishes')).toEqual({ wishes: ['rose', 'cake', 'tea'] })
})

test('without an account, wishes are saved on the phone', async () => {
  await storeTokens()
  useGiftsStore.setState({ wishes: [] })
  const onClose = vi.fn()
  await render(<WishlistSheet open onClose={onClose} />)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  document.querySelector<HTMLElement>('[data-gift="tea"]')!.click()
  await page.getByRole('button', { name: /Save/ }).click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  expect(useGiftsStore.getState().wishes).toEqual(['tea'])
})
