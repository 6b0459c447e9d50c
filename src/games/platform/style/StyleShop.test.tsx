import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useProfileStore } from '#/account/profileStore'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useStyleStore } from '#/rewards/style/styleStore'
import { useWalletStore } from '#/rewards/walletStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { StyleShop } from './StyleShop'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const item = (shelf: string, name: RegExp) => page.getByRole('listbox', { name: shelf }).getByRole('option', { name })

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  useWalletStore.setState({ coins: 1240, diamonds: 0 })
  await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <StyleShop />
    </div>,
    { wrapper: MemoryRouter },
  )
})

test('an item can be tried on, rented and taken off', async () => {
  await item('Aura', /^Ember/).click()
  await expect.element(page.getByText('Aura · Ember · Preview')).toBeVisible()
  expect(document.querySelector('.style-stage .kv-aura.is-ember')).not.toBeNull()
  await button('Buy').click()
  await expect.element(page.getByText('Aura · Ember · 7 days left')).toBeVisible()
  await expect.element(button('Renew')).toBeVisible()
  await expect.element(page.getByText(/^Renewal: \D*\d+.*7 days$/)).toBeVisible()
  await button('Take off Aura Ember').click()
  expect(useStyleStore.getState().worn.aura).toBeUndefined()
  await expect.element(page.getByText(/Aura · Ember/)).not.toBeInTheDocument()
})

test('an item that was rented on another phone appears when the user returns', async () => {
  const rental = item('Aura', /^Ember/)
  await expect.element(rental).toBeVisible()
  await apiRequest('/style/aura.ember/rent', { method: 'POST', fireAndForget: true })
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(page.getByText('Aura · Ember · 7 days left')).toBeVisible()
})

test('if the server refuses a rental, the item is taken off again and a message appears', async () => {
  await script('trouble', { on: 'POST /style/:id/rent', status: 409 })
  await item('Name colour', /^Mint/).click()
  await button('Buy').click()
  await expect.poll(() => currentAlert()?.title).toBe('One of your purchases didn’t go through. You weren’t charged for it.')
  await expect.element(button('Buy')).toBeVisible()
  expect(useStyleStore.getState().worn).toEqual({})
})

test('a table entrance plays on the user’s own face before it is bought', async () => {
  const seen = new Set<Element>()
  const watch = new MutationObserver(() => {
    for (const bit of document.querySelectorAll('.is-petals > .entrance-bit')) seen.add(bit)
  })
  watch.observe(document.body, { childList: true, subtree: true })
  await expect.element(button('Play again')).toBeDisabled()
  await item('Table entrance', /^Petals/).click()
  await expect.element(button('Play again')).toBeEnabled()
  watch.disconnect()
  expect(seen.size).toBe(10)
})

test('a bought face is worn at once, and no face is offered before the user selects one', async () => {
  await expect.element(item('Face', /^Face 3/)).toBeVisible()
  expect(button('Use').query()).toBeNull()
  await item('Face', /^Face 3/).click()
  await button('Buy').click()
  expect([useProfileStore.getState().avatar, useWalletStore.getState().coins]).toEqual(['av-27', 340])
})
