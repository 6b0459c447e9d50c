import { MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { WinSheet } from './WinSheet'
import { showWelcomeGift, useWinStore } from './winStore'
import '#/ui/theme.css'

function App({ locked = false }: { locked?: boolean }) {
  useOverlayActivity(locked ? 'hold' : null)
  return (
    <>
      <output>{useLocation().pathname}</output>
      <WinSheet />
    </>
  )
}
const app = (locked: boolean) => (
  <MemoryRouter>
    <App locked={locked} />
  </MemoryRouter>
)

const { signIn } = claimStandIn()
const calls = vi.spyOn(window, 'fetch')
const toldTheServer = () => calls.mock.calls.some(([url]) => String(url).endsWith('/me/welcome/seen'))

beforeEach(async () => {
  setLocale('en')
  await signIn()
  useWinStore.getState().hide()
  calls.mockClear()
})

test('a welcome gift waits for other interruptions, and the server is told once the user has seen it', async () => {
  showWelcomeGift({ kind: 'gold', amount: 7, until: new Date(2026, 11, 30, 12).getTime() })
  showWelcomeGift({ kind: 'coins', amount: 200 })
  const { rerender } = await render(app(true))
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await rerender(app(false))
  await expect.element(page.getByRole('dialog', { name: '7 days of Gold, on us' })).toBeVisible()
  await expect.element(page.getByText('Active until 30 December')).toBeVisible()
  expect(toldTheServer()).toBe(false)
  await page.getByRole('button', { name: 'Start' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await vi.waitFor(() => expect(toldTheServer()).toBe(true))
})

test('the result of the user’s own action is celebrated at once, and its button leads to the right screen', async () => {
  await render(app(true))
  useWinStore.getState().show({ kind: 'promote', hours: 24, until: Date.now() + 1000, postId: 7, art: null })
  await page.getByRole('button', { name: 'Post stats' }).click()
  await expect.element(page.getByText('/me/posts')).toBeInTheDocument()
  expect(toldTheServer()).toBe(false)
})
