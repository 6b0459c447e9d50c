import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { apiRequest } from '#/core/net/apiClient'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { saveWishes } from './giftCalls'
import { useGiftsStore } from './giftsStore'
import { WishlistSheet } from './WishlistSheet'
import '#/ui/theme.css'

const { signIn } = claimStandIn()

test('who wishes for something before their list has come keeps what another phone has put there', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await saveWishes(['rose', 'cake'])
  // This phone has never read the list.
  useGiftsStore.setState({ wishes: [] })
  const onClose = vi.fn()
  await render(<WishlistSheet open onClose={onClose} />)
  const tap = (gift: string) => document.querySelector<HTMLElement>(`[data-gift="${gift}"]`)!.click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  tap('tea')
  await page.getByRole('button', { name: /Save/ }).click()
  await expect.poll(() => onClose.mock.calls.length).toBe(1)
  expect(await apiRequest('/me/gifts/wishes')).toEqual({ wishes: ['rose', 'cake', 'tea'] })
})
