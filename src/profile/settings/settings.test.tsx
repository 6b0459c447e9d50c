/*
 * Renders the settings screens in a browser and checks them by what the user can see and by what
 * the stores contain. Before each test the language is set to English and an account signs in. A
 * test then typically prepares the stores, opens an address with `renderPage` and finds controls
 * by role and text. The highlight test takes its cases from the search index, so a new entry for a
 * setting on one of the listed screens is covered without a change here.
 */
import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { useProfileStore } from '#/account/profileStore'
import { useSettingsStore } from '#/account/settingsStore'
import { applyServerSettings } from '#/account/settingsSync'
import { setLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { useReachability } from '#/core/net/connection/reachability'
import { storeTokens } from '#/core/session/tokens'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { WalletScreen } from '#/rewards/wallet/WalletScreen'
import { SupportHome } from '#/safety/support/SupportHome'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { LookScreen } from './LookScreen'
import { PrivacyScreen } from './PrivacyScreen'
import { SettingsHome } from './SettingsHome'
import { SoundScreen } from './SoundScreen'
import { StorageScreen } from './StorageScreen'
import { SecurityScreen } from './security/SecurityScreen'
import { SETTINGS_INDEX } from './settingsIndex'

const { signIn, script } = claimStandIn()
// The tests look for English texts, so the language must be set before anything is rendered.
beforeEach(async () => {
  setLocale('en')
  await signIn()
})

/**
 * Writes the router's address into the page, because a `MemoryRouter` doesn't change the address
 * of the browser. So a test can check a navigation by its text, including the query.
 */
const Place = () => <output>{useLocation().pathname + useLocation().search}</output>
/**
 * An address without a screen here matches `*` and renders nothing except `Place`, so a tap may
 * lead out of these screens without an error.
 */
const renderPage = (path: string) =>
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

/** Entries for a whole screen instead of one setting. */
const WHOLE = ['privacy', 'security', 'look', 'storage', 'wallet', 'support']
/**
 * Must agree with the routes in `renderPage`. A screen that is listed here but has no route would
 * stay empty, and its settings would never light up.
 */
const SCREENS = [
  '/settings/privacy',
  '/settings/security',
  '/settings/look',
  '/settings/sound',
  '/settings/storage',
  '/settings/wallet',
  '/settings/support',
]
/**
 * Entries that open a sheet have no route and are dropped, as are entries for other screens.
 * `sound` isn't in `WHOLE`, because it is the id of a setting as well as the name of a screen.
 */
const rows = SETTINGS_INDEX.flatMap(({ id, title, to }) =>
  'route' in to && SCREENS.includes(to.route) && !WHOLE.includes(id) ? [{ id, title, route: to.route }] : [],
)

test('choosing a search result highlights the setting on its screen', async () => {
  // The highlight is short, and a busy machine may miss it. So an observer records it.
  let lit: string | undefined
  // The record's target is the element whose attribute changed, and its `data-row` is the id of
  // the setting. Removing the attribute would be reported too, but with the same row, so `lit`
  // would keep its value.
  const eye = new MutationObserver(([change]) => {
    lit = (change!.target as HTMLElement).dataset.row
  })
  // The body is observed with its subtree, since each round mounts a new screen and one observer
  // has to outlive them all.
  eye.observe(document.body, { subtree: true, attributeFilter: ['data-flash'] })
  onTestFinished(() => eye.disconnect())
  // The entries are compared with their predecessor, so the first one of a run with the same route
  // is searched. For the very first, `rows[-1]` is undefined, which differs from any route.
  for (const [place, { id, title, route }] of rows.entries()) {
    // One setting of each screen is found with the search. The others are opened directly by the address to which their results lead.
    const isSearched = rows[place - 1]?.route !== route
    const screen = await renderPage(isSearched ? '/settings' : `${route}?focus=${id}`)
    const name = translate('en', title)
    if (isSearched) {
      await page.getByRole('searchbox').fill(name)
      // A result's accessible name begins with the title but may go on after it, hence the pattern
      // with only a start. Several results can begin alike, so the first is taken.
      await page
        .getByRole('button', { name: new RegExp(`^${name}`) })
        .first()
        .click()
      await expect.element(page.getByText(`${route}?focus=${id}`)).toBeInTheDocument()
    }
    // `lit` still contains the id of the previous round at first, so this waits until the row of
    // this round has lit up.
    await expect.poll(() => lit).toBe(id)
    // Without this, the next round would have two screens in the document, and the locators could
    // match the old one.
    await screen.unmount()
  }
})

test('the settings show the user’s name, and a query of spaces shows no results', async () => {
  useProfileStore.setState({ name: 'Sara' })
  await renderPage('/settings')
  await expect.element(page.getByRole('button', { name: /Sara.*Edit/ })).toBeVisible()
  await page.getByRole('searchbox').fill('   ')
  // The normal list of settings is still there, so spaces count as no query. The next query has
  // letters but no match, and that does show the empty result.
  await expect.element(page.getByRole('button', { name: /^Security/ })).toBeVisible()
  await page.getByRole('searchbox').fill('xyzzy')
  await expect.element(page.getByText('Nothing found', { exact: true })).toBeVisible()
})

test('a hidden city is restored as it was chosen, and without gold the switch for invisible browsing is off', async () => {
  useProfileStore.setState({ place: { mode: 'manual', cityId: 'tehran' } })
  usePrivacyStore.setState({ invisible: true })
  await renderPage('/settings/privacy')
  const city = page.getByRole('switch', { name: /Show my city/ })
  await city.click()
  // Hiding changes only the mode. The city's id stays, and that is what allows the next tap to
  // restore Tehran.
  expect(useProfileStore.getState().place).toEqual({ mode: 'off', cityId: 'tehran' })
  await city.click()
  expect(useProfileStore.getState().place).toEqual({ mode: 'manual', cityId: 'tehran' })
  // Now there is no earlier city to restore, so turning the switch on leads to a choice, and the
  // mode becomes manual together with the chosen city.
  useProfileStore.setState({ place: { mode: 'off', cityId: null } })
  await city.click()
  await page.getByRole('button', { name: 'Shiraz' }).click()
  expect(useProfileStore.getState().place).toEqual({ mode: 'manual', cityId: 'shiraz' })
  const unseen = page.getByRole('switch', { name: /Browse invisibly/ })
  // The store says true, yet the switch shows off. The tap below must not lose the stored wish
  // either.
  await expect.element(unseen).not.toBeChecked()
  await unseen.click()
  expect(usePrivacyStore.getState().invisible).toBe(true)
})

test('a privacy setting that the server doesn’t have yet is shown as pending, and not as active', async () => {
  // The app would notice by itself after two seconds that the server is unreachable, and any response would end that.
  withoutTimeout(2000)
  withoutTimeout(10_000)
  // Changes of a setting are collected for this time. So none is sent, however slow the machine is.
  withoutTimeout(700)
  // The number is far higher than the requests of this test, so the trouble can't run out before
  // the end.
  await script('trouble', { drop: 'before', times: 999 })
  // Registered before the first expectation, so the troubles also end if the test fails.
  onTestFinished(() => void script('endTroubles'))
  await renderPage('/settings/privacy')
  // Makes false the value known from the server. Switching `hidden` on then differs from it, and
  // switching it off again agrees with it.
  applyServerSettings({ privacy: { hidden: false } }, performance.now())
  const hide = page.getByRole('switch', { name: /Hide my card/ })
  await hide.click()
  await expect.element(page.getByText('Your card is hidden')).toBeVisible()
  // Set by hand, because the timer that would notice it is disabled above. Until here the same tap
  // was shown as done; now the text must change without another tap.
  useReachability.setState({ isUnreachable: true })
  await expect.element(page.getByText('Your card will be hidden once you’re online')).toBeVisible()
  await expect.element(hide).toHaveTextContent('Takes effect once you’re online')
  const birthday = page.getByRole('switch', { name: /Birthday wishes/ })
  await birthday.click()
  await expect.element(birthday).toHaveTextContent('Takes effect once you’re online')
  await expect.element(page.getByText('Date of birth', { exact: true })).not.toBeInTheDocument()
  // The server has never received the first tap.
  await hide.click()
  await expect.element(hide).not.toHaveTextContent('Takes effect once you’re online')
  await expect.element(page.getByText('Your card is hidden')).not.toBeInTheDocument()
  // The texts are checked within the box around this heading, as the same words also appear at the
  // switches. `element()` doesn't wait, so the heading must already be rendered.
  const summary = page.elementLocator(page.getByRole('heading', { name: 'On your card' }).element().parentElement!)
  // The first tap makes a difference to the server and the second one removes it. So each round
  // leaves the summary without a pending note, which the next round needs.
  for (const name of [/Show my age/, /Show when I’m online/]) {
    await page.getByRole('switch', { name }).click()
    await expect.element(summary).toHaveTextContent('Takes effect once you’re online')
    await page.getByRole('switch', { name }).click()
    await expect.element(summary).not.toHaveTextContent('Takes effect once you’re online')
  }
  // Gives each setting a value other than its default: the last of its choices, or the opposite of
  // a boolean. A default of false becomes true, for example. A row whose default is its last
  // choice would not become pending.
  const others = Object.entries(PRIVACY).map(([id, row]) => [id, 'choices' in row && row.choices ? row.choices.at(-1) : !row.defaultValue])
  usePrivacyStore.setState(Object.fromEntries(others))
  for (const [id] of others)
    await expect.element(document.querySelector<HTMLElement>(`[data-row=${id}]`)).toHaveTextContent('Takes effect once you’re online')
})

test('without an account, the phone’s own list of blocked people is complete', async () => {
  // Called without tokens, this undoes the sign-in from `beforeEach`, and it must happen before
  // the screen is rendered.
  await storeTokens()
  await renderPage('/settings/privacy')
  await expect.element(page.getByText('Nobody is blocked')).toBeInTheDocument()
})

test('the volume is announced in percent', async () => {
  useSettingsStore.setState({ sound: true, soundVolume: 0.85 })
  await renderPage('/settings/sound')
  // The store keeps the volume as a fraction, so 0.85 has to be read out as 85%.
  await expect.element(page.getByRole('slider')).toHaveAttribute('aria-valuetext', '85%')
})
