import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { setLocale } from '#/core/i18n/locale'
import { HOUR } from '#/lib/time'
import { useBlocksStore } from '#/people/blocksStore'
import { usePersonSheet } from '#/people/personSheetStore'
import { useMyLocation } from '#/posts/myLocation'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useDiscoveryStore } from '../deck/discoveryStore'
import { RadarScreen } from './RadarScreen'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })
const renderScreen = () =>
  render(
    <MemoryRouter>
      <div style={{ position: 'fixed', inset: 0 }}>
        <RadarScreen />
      </div>
    </MemoryRouter>,
  )
/** Makes the user a Gold member, here and on the server. */
async function giveGold(): Promise<void> {
  const goldUntil = Date.now() + HOUR
  await script('trouble', { on: 'GET /me/wallet', status: 200, body: { coins: 0, diamonds: 0, gold_until: goldUntil }, times: 99 })
  useWalletStore.getState().setGoldUntil(goldUntil)
}
/** The people below the map. The names of the pins on it contain a distance, these don't. */
const strip = () => [...document.querySelectorAll<HTMLElement>('.scroller button')]

beforeEach(async () => {
  setLocale('en')
  await script('endTroubles')
  await signIn()
  useMyLocation.setState({ asked: true })
  useBootstrapStore.setState({ data: { cities: [{ id: 3, slug: 'isfahan' }] } })
  useDiscoveryStore.setState({ scope: { mode: 'city', cityId: 'isfahan' } })
})

test('a gold member selects a person in the strip, and the map shows their approximate area', async () => {
  await giveGold()
  await renderScreen()
  await vi.waitFor(() => expect(strip().length).toBeGreaterThan(5))
  expect(strip().length).toBeLessThanOrEqual(20)
  const [first] = strip()
  const name = first!.getAttribute('aria-label')!
  first!.click()
  await expect.element(page.getByText('The circle is an approximate area, not an exact point')).toBeVisible()
  const pin = page.getByRole('button', { name: new RegExp(`^${name} — .*Approximate area`) })
  // The map renders without a GPU.
  await expect.element(pin, { timeout: 90_000 }).toHaveAttribute('aria-pressed', 'true')
  // Another tap opens the profile.
  await pin.click()
  expect(usePersonSheet.getState().person?.id).toBe(Number(first!.dataset.person))

  // A muted person disappears from the map and the strip at once.
  const blocked = useBlocksStore.getState()
  const before = strip().length
  const person = await vi.waitFor(() => strip().findIndex((item) => item.getAttribute('aria-pressed') === 'true'))
  expect(person).toBeGreaterThanOrEqual(0)
  blocked.mute(Number(strip()[person]!.dataset.person))
  await vi.waitFor(() => expect(strip().some((item) => item.getAttribute('aria-pressed') === 'true')).toBe(false))
  expect(strip().length).toBeLessThanOrEqual(before)
})

test('after a failed request the area isn’t shown as empty, and the people load when the network returns', async () => {
  await giveGold()
  await script('hold', { on: 'GET /around', status: 503 })
  await script('trouble', { on: 'GET /around', status: 503, times: 99 })
  await renderScreen()
  await script('held', { on: 'GET /around' })
  await script('letGo')
  await expect.element(page.getByText('Sweeping the area…')).toBeVisible()
  await script('endTroubles')
  await giveGold()
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(strip().length).toBeGreaterThan(5))
})

test('the radar asks for the location once, and says if the phone has refused it', async () => {
  useMyLocation.setState({ asked: false, state: 'denied' })
  await renderScreen()
  const sheet = page.getByRole('dialog', { name: 'Location' })
  await expect.element(sheet.getByRole('status')).toHaveTextContent('Location access was denied')
  await sheet.getByRole('button', { name: 'Later' }).click()
  await expect.element(sheet).not.toBeInTheDocument()
  expect(useMyLocation.getState().asked).toBe(true)
})

test('other users see the whole country, without controls', async () => {
  useWalletStore.setState({ gold: false })
  await renderScreen()
  await expect.element(page.getByText('The full radar is for Gold members')).toBeVisible()
  await expect.element(page.getByText('Across Iran')).toBeVisible()
  await expect.element(page.getByText(/\d+ people found here/).first()).toBeVisible()
  expect(strip()).toEqual([])
  await expect.element(page.getByRole('button', { name: 'Back to my area' })).not.toBeInTheDocument()
})
