import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { usePrivacyStore } from '#/account/privacyStore'
import { useSettingsStore } from '#/account/settingsStore'
import { useProfileStore } from '#/people/profileStore'
import { WalletScreen } from '#/rewards/wallet/WalletScreen'
import { SupportHome } from '#/safety/support/SupportHome'
import { setLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { LookScreen } from './LookScreen'
import { PrivacyScreen } from './PrivacyScreen'
import { SettingsHome } from './SettingsHome'
import { SoundScreen } from './SoundScreen'
import { StorageScreen } from './StorageScreen'
import { SecurityScreen } from './security/SecurityScreen'
import { SETTINGS_INDEX } from './settingsIndex'

const { signIn } = claimStandIn()
beforeEach(async () => {
  setLocale('en')
  await signIn()
})

const Place = () => <output>{useLocation().pathname + useLocation().search}</output>
const open = (path: string) =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <Routes>
        <Route path="/settings" element={<SettingsHome />} />
        <Route path="/settings/privacy" element={<PrivacyScreen />} />
        <Route path="/settings/security" element={<SecurityScreen />} />
        <Route path="/settings/look" element={<LookScreen />} />
        <Route path="/settings/sound" element={<SoundScreen />} />
        <Route path="/settings/storage" element={<StorageScreen />} />
        <Route path="/settings/wallet" element={<WalletScreen />} />
        <Route path="/settings/support" element={<SupportHome />} />
        <Route path="*" element={null} />
      </Routes>
      <Place />
    </MemoryRouter>,
  )

/** Those that mean a screen as a whole. */
const WHOLE = ['privacy', 'security', 'look', 'storage', 'wallet', 'support']
const SCREENS = [
  '/settings/privacy',
  '/settings/security',
  '/settings/look',
  '/settings/sound',
  '/settings/storage',
  '/settings/wallet',
  '/settings/support',
]
const rows = SETTINGS_INDEX.flatMap(({ id, title, to }) =>
  'route' in to && SCREENS.includes(to.route) && !WHOLE.includes(id) ? [{ id, title, route: to.route }] : [],
)

test('a setting that was searched for lights up on its screen, and the search is empty again', async () => {
  // Only for a moment, which a busy machine may miss.
  let lit: string | undefined
  const eye = new MutationObserver(([change]) => {
    lit = (change!.target as HTMLElement).dataset.row
  })
  eye.observe(document.body, { subtree: true, attributeFilter: ['data-flash'] })
  onTestFinished(() => eye.disconnect())
  for (const [place, { id, title, route }] of rows.entries()) {
    // One of each screen is searched for; the others are where that leads.
    const isSearched = rows[place - 1]?.route !== route
    const screen = await open(isSearched ? '/settings' : `${route}?focus=${id}`)
    const name = translate('en', title)
    if (isSearched) {
      await page.getByRole('searchbox').fill(name)
      await page
        .getByRole('button', { name: new RegExp(`^${name}`) })
        .first()
        .click()
      await expect.element(page.getByText(`${route}?focus=${id}`)).toBeInTheDocument()
    }
    await expect.poll(() => lit).toBe(id)
    await screen.unmount()
  }
})

test('the home shows who is in, and finds nothing in a search of spaces', async () => {
  useProfileStore.setState({ name: 'Sara' })
  await open('/settings')
  await expect.element(page.getByRole('button', { name: /Sara.*Edit/ })).toBeVisible()
  await page.getByRole('searchbox').fill('   ')
  await expect.element(page.getByRole('button', { name: /^Security/ })).toBeVisible()
  await page.getByRole('searchbox').fill('xyzzy')
  await expect.element(page.getByText('Nothing found', { exact: true })).toBeVisible()
})

test('a hidden city comes back as it was chosen, and gold keeps its own switch', async () => {
  useProfileStore.setState({ place: { mode: 'manual', cityId: 'tehran' } })
  usePrivacyStore.setState({ invisible: true })
  await open('/settings/privacy')
  const city = page.getByRole('switch', { name: /Show my city/ })
  await city.click()
  expect(useProfileStore.getState().place).toEqual({ mode: 'off', cityId: 'tehran' })
  await city.click()
  expect(useProfileStore.getState().place).toEqual({ mode: 'manual', cityId: 'tehran' })
  useProfileStore.setState({ place: { mode: 'off', cityId: null } })
  await city.click()
  await page.getByRole('button', { name: 'Shiraz' }).click()
  expect(useProfileStore.getState().place).toEqual({ mode: 'manual', cityId: 'shiraz' })
  const unseen = page.getByRole('switch', { name: /Browse invisibly/ })
  await expect.element(unseen).not.toBeChecked()
  await unseen.click()
  expect(usePrivacyStore.getState().invisible).toBe(true)
})

test('the volume is told in percent of the whole', async () => {
  useSettingsStore.setState({ sound: true, soundVolume: 0.85 })
  await open('/settings/sound')
  await expect.element(page.getByRole('slider')).toHaveAttribute('aria-valuetext', '85%')
})
