import { MemoryRouter } from 'react-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { apiRequest } from '#/core/net/apiClient'
import { readList } from '#/lib/readFields'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { setLocale } from '#/ui/i18n/locale'
import { clearAlert, currentAlert } from '#/ui/kit/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useStoreSheet } from '../wallet/storeSheet'
import { syncWallet, useWalletStore } from '../walletStore'
import { GiftSheet } from './GiftSheet'
import { sendGift } from './giftCalls'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })
let to: number

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
beforeEach(async () => {
  await signIn()
  const { data } = (await apiRequest('/around?limit=1&scope=everywhere')) as { data: unknown }
  await syncWallet()
  to = readList<{ id: number }>(data, 'object')[0]!.id
})

test('a gift whose answer was lost is settled by the next tap, also when it took the last coins', async () => {
  await sendGift(to, 'guitar')
  await syncWallet()
  const { coins } = useWalletStore.getState()
  expect(coins, 'enough for one more and not for two').toSatisfy((left: number) => left >= 600 && left < 1200)

  const onSent = vi.fn()
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={() => {}} to={String(to)} toName="Reza" initial="guitar" onSent={onSent} />
    </MemoryRouter>,
  )
  // The browser itself asks again on another connection.
  await script('trouble', { on: 'POST /users/:id/gift', drop: 'after', times: 30 })
  const send = page.getByRole('button', { name: /^Send the guitar/i })
  await send.click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins - 600))
  await script('calm')
  await send.click()
  await vi.waitFor(() => expect(onSent).toHaveBeenCalledOnce())
  expect(useWalletStore.getState().coins).toBe(coins - 600)
  expect(useStoreSheet.getState().open).toBe(false)
})

test('a gift whose answer was lost is the same one when the sheet opens again, and the next one is another', async () => {
  const onSent = vi.fn()
  const sheet = (open: boolean) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" onSent={onSent} />
    </MemoryRouter>
  )
  const { coins } = useWalletStore.getState()
  const { rerender } = await render(sheet(true))
  await script('trouble', { on: 'POST /users/:id/gift', drop: 'after', times: 30 })
  const send = page.getByRole('button', { name: /^Send the tea/i })
  await send.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBeLessThan(coins))
  const once = useWalletStore.getState().coins
  await script('calm')
  await rerender(sheet(false))
  await rerender(sheet(true))
  await expect.element(page.getByRole('alert')).toBeVisible()
  await send.click()
  await vi.waitFor(() => expect(onSent).toHaveBeenCalledOnce())
  expect(useWalletStore.getState().coins).toBe(once)
  await rerender(sheet(false))
  await rerender(sheet(true))
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  await send.click()
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(2 * once - coins))
})

test.each([
  ['while it is on its way', true],
  ['once it has arrived', false],
])('a gift sheet that was closed while it sent, and opens again %s, says that it was sent and doesn’t offer it', async (_, isEarly) => {
  // Each opening is another one's, as on a page that was left meanwhile.
  const sheet = (opening: number, open = true) => (
    <MemoryRouter key={opening}>
      <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>
  )
  const { coins } = useWalletStore.getState()
  const { rerender } = await render(sheet(1))
  await script('hold', { on: 'POST /users/:id/gift' })
  const send = page.getByRole('button', { name: /Send the tea/i })
  await send.click()
  await script('held', { on: 'POST /users/:id/gift' })
  await rerender(sheet(1, false))
  if (isEarly) {
    await rerender(sheet(2))
    await expect.element(send).toHaveAttribute('aria-busy', 'true')
    await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  }
  await script('letGo')
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBeLessThan(coins))
  if (!isEarly) await rerender(sheet(2))
  await expect.element(page.getByRole('heading', { name: 'Tea sent to Reza' })).toBeVisible()
  await expect.element(send).not.toBeInTheDocument()
  // The next one is meant as another.
  await rerender(sheet(2, false))
  await rerender(sheet(3))
  await expect.element(send).toBeEnabled()
})

test('while a gift is on its way no other is chosen: what is said then is about this one', async () => {
  await render(
    <MemoryRouter>
      <GiftSheet open onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>,
  )
  const on = 'POST /users/:id/gift'
  await script('hold', { on, drop: 'after' })
  await script('trouble', { on, drop: 'after', times: 30 })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await script('held', { on })
  await page.getByRole('button', { name: /^Rose/ }).click()
  await script('letGo')
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await expect.element(page.getByRole('button', { name: /^Send the tea/i })).toBeVisible()
  await script('calm')
})

test('an answer that comes after the sheet was closed leaves the next one alone', async () => {
  const onClose = vi.fn()
  const sheet = (open: boolean, name: string) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={onClose} to={String(to)} toName={name} initial="tea" />
    </MemoryRouter>
  )
  const { rerender } = await render(sheet(true, 'Reza'))
  const refusal = { on: 'POST /users/:id/gift', status: 403, body: { error: 'gift_blocked' } }
  await script('hold', refusal)
  // Where the sheet takes long to open, the app has asked again meanwhile.
  await script('trouble', { ...refusal, times: 9 })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await rerender(sheet(false, 'Reza'))
  await rerender(sheet(true, 'Mina'))
  await script('letGo')
  await vi.waitFor(() => expect(currentAlert()?.id).toBe('gift-failed'))
  await expect.element(page.getByRole('heading', { name: 'Tea for Mina' })).toBeVisible()
  expect(onClose).not.toHaveBeenCalled()
  await script('calm')
})

test('who signs in while somebody else’s gift is on its way hears nothing of it', async () => {
  const sheet = (open: boolean) => (
    <MemoryRouter>
      <GiftSheet open={open} onClose={() => {}} to={String(to)} toName="Reza" initial="tea" />
    </MemoryRouter>
  )
  clearAlert()
  const { rerender } = await render(sheet(true))
  await script('hold', { on: 'POST /users/:id/gift' })
  await page.getByRole('button', { name: /^Send the tea/i }).click()
  await script('held', { on: 'POST /users/:id/gift' })
  await rerender(sheet(false))
  await signIn()
  expect(currentAlert()).toBeNull()
  await script('letGo')
})
