import { MemoryRouter, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useCountsStore } from '#/account/countsStore'
import { useProfileStore } from '#/account/profileStore'
import { profileValues } from '#/account/profileValues'
import { useAccessStore } from '#/core/access/accessStore'
import { buildSettings } from '#/core/build/buildSettings'
import { InFrontContext } from '#/core/device/inFront'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useTokenStore } from '#/core/session/tokens'
import { usePersonSheet } from '#/people/personSheetStore'
import { useViewsSheetStore } from '#/profile/people/viewsSheetStore'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { BirthdayCard } from './BirthdayCard'
import { useBirthdayStore } from './birthdayStore'
import { MeScreen } from './MeScreen'
import { MissionsCard } from './MissionsCard'
import '#/ui/theme.css'

const { signIn, post, script } = claimStandIn()

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
let me: string
beforeEach(async () => {
  me = await signIn()
})

/** Another user views the user's profile. */
async function viewProfile(name: string): Promise<void> {
  const { token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  await fetch(`${buildSettings.apiRoot}/me/profile`, { method: 'PATCH', headers, body: JSON.stringify({ name }) })
  await fetch(`${buildSettings.apiRoot}/views`, { method: 'POST', headers, body: JSON.stringify({ ids: [Number(me)] }) })
}
async function readCounts(): Promise<void> {
  const { user } = (await apiRequest('/me')) as { user: { counts: Record<string, number> } }
  const { views = 0, views_today, likes = 0, friends = 0, followers = 0, following = 0, posts = 0 } = user.counts
  useCountsStore.getState().set({ views, viewsToday: views_today, likes, friends, followers, following, posts })
}

const Where = () => {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}
const renderScreen = (path: string) =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <MeScreen active />
      <Where />
    </MemoryRouter>,
  )

test('the number of today’s views opens a list of as many people, and gold shows who they are', async () => {
  await viewProfile('Sara')
  await viewProfile('Reza')
  await readCounts()
  await renderScreen('/me')
  const tile = page.getByRole('button', { name: /Views today/ })
  await expect.element(tile).toHaveTextContent(/^2/)
  await tile.click()
  const list = page.getByRole('dialog')
  await expect.element(list.getByText('2 people viewed you today')).toBeVisible()
  await expect.element(list.getByText('1×').nth(1)).toBeVisible()
  await expect.element(list.getByText('Sara')).not.toBeInTheDocument()

  useWalletStore.getState().extendGold(1)
  await list.getByText('Sara').click()
  await expect.element(list).not.toBeInTheDocument()
  expect(usePersonSheet.getState().person?.name).toBe('Sara')
})

test('a link opens the list of views and is replaced by the page’s own address', async () => {
  await renderScreen('/me?sheet=views')
  await expect.element(page.getByRole('dialog', { name: 'Who viewed you' })).toBeVisible()
  await expect.poll(() => document.querySelector('output')?.textContent).toBe('/me')
})

/** Like the app's tabs, it keeps the page mounted in the background. */
function Tabs() {
  const navigate = useNavigate()
  const isFront = useLocation().pathname === '/me'
  return (
    <>
      <InFrontContext value={isFront}>
        <MeScreen active={isFront} />
      </InFrontContext>
      <button type="button" onClick={() => navigate(isFront ? '/settings/gold' : '/me')}>
        Follow
      </button>
      <button type="button" onClick={() => navigate(-1)}>
        Back
      </button>
    </>
  )
}

test('the list of views counts as closed in the background, returns after a step back, and closes when the user navigates to the page anew', async () => {
  const screen = await render(
    <MemoryRouter initialEntries={['/me']}>
      <Tabs />
    </MemoryRouter>,
  )
  const clickText = (name: string) => (screen.getByText(name, { exact: true }).element() as HTMLElement).click()
  const isShown = () => useViewsSheetStore.getState().open
  await page.getByRole('button', { name: /Views today/ }).click()
  await expect.poll(isShown).toBe(true)
  clickText('Follow')
  await expect.poll(isShown).toBe(false)
  clickText('Back')
  await expect.poll(isShown).toBe(true)
  clickText('Follow')
  await expect.poll(isShown).toBe(false)
  clickText('Follow')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(isShown()).toBe(false)
})

test('without the people features there is no list of views, and a tap on the photo opens the user’s photos', async () => {
  useAccessStore.setState({ phone: { around: 'off', social: 'off', chat: 'open' }, person: null })
  await renderScreen('/me?sheet=views')
  await expect.element(page.getByRole('button', { name: /Badges/ })).toBeVisible()
  expect(useViewsSheetStore.getState().open).toBe(false)
  await expect.element(page.getByText('Views today')).not.toBeInTheDocument()
  await expect.element(page.getByText('My posts')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Profile photo' }).first().click()
  await expect.element(page.getByRole('dialog', { name: 'Profile photo' })).toBeVisible()
  useAccessStore.setState({ phone: null })
})

test('without the people features, a notification still opens the followers', async () => {
  useAccessStore.setState({ phone: { around: 'off', social: 'off', chat: 'open' }, person: null })
  onTestFinished(() => void useAccessStore.setState({ phone: null }))
  await renderScreen('/me?sheet=followers')
  const list = page.getByRole('dialog', { name: 'Your friends' })
  await expect.element(list.getByRole('button', { name: /Followers/, pressed: true })).toBeVisible()
  await expect.element(list.getByRole('tab')).not.toBeInTheDocument()
})

test('a name that the server refuses isn’t shown as the user’s', async () => {
  profileValues.applyServerValues({ name: 'Sara' }, performance.now())
  await script('trouble', { on: 'PATCH /me/profile', status: 422 })
  await renderScreen('/me')
  useProfileStore.getState().setName('Star Team')
  await expect.element(page.getByText('Star Team', { exact: true }).first()).toBeVisible()
  await expect.element(page.getByText('Sara', { exact: true }).first()).toBeVisible()
  expect(useProfileStore.getState().name).toBe('Star Team')
})

test('the missions card shows the chest’s prize until the chest is opened', async () => {
  useMissionsStore.setState({ chestOpen: false })
  const card = await render(<MissionsCard />, { wrapper: MemoryRouter })
  await expect.element(card.getByText('500 coins')).toBeVisible()
  useMissionsStore.getState().openChest()
  await expect.element(card.getByText('500 coins')).not.toBeInTheDocument()
})

test('the missions card counts nothing before the server has answered', async () => {
  useMissionsStore.setState({ live: false })
  const card = await render(<MissionsCard />, { wrapper: MemoryRouter })
  await expect.element(card.getByText('Missions')).toBeVisible()
  await expect.element(card.getByText(/left until the chest/)).not.toBeInTheDocument()
  useMissionsStore.setState({ live: true })
  await expect.element(card.getByText(/left until the chest/)).toBeVisible()
})

test('missions and badges are read whenever the page opens, because the user may have another phone', async () => {
  useMissionsStore.setState({ live: false })
  useBadgeStore.setState({ isLoaded: false, earned: {} })
  await renderScreen('/me')
  await expect.element(page.getByText(/left until the chest/)).toBeVisible()
  await expect.poll(() => useBadgeStore.getState().isLoaded).toBe(true)
})

test('the birthday gift can be taken once a year, if the server agrees that it is the user’s birthday', async () => {
  const today = new Date(2027, 4, 6).getTime()
  useProfileStore.setState({ birth: { y: 1999, m: 5, d: 6 } })
  const card = await render(<BirthdayCard now={today} />)
  await expect.element(card.getByText('Happy birthday!')).toBeVisible()
  await syncWallet()
  const { coins } = useWalletStore.getState()
  await card.getByRole('button', { name: /Take/ }).click()
  await expect.element(card.getByText('There’s no gift to take right now.')).toBeVisible()
  await expect.element(card.getByRole('button')).not.toBeInTheDocument()
  expect(useWalletStore.getState().coins).toBe(coins)

  await card.rerender(<BirthdayCard key="later" now={today} />)
  await script('trouble', { on: 'POST /me/birthday', status: 409, body: { error: 'taken' } })
  await card.getByRole('button', { name: /Take/ }).click()
  await expect.element(card.getByText(/^Your gift is yours/)).toBeVisible()
  await expect.element(card.getByRole('button')).not.toBeInTheDocument()
  useBirthdayStore.setState({ claimedYear: null })
  await script('trouble', { on: 'POST /me/birthday', status: 404 })
  await card.getByRole('button', { name: /Take/ }).click()
  await expect.element(card.getByText('There’s no gift to take right now.')).toBeVisible()
  await card.rerender(<BirthdayCard key="again" now={today} />)
  await expect.element(card.getByText('Happy birthday!')).toBeVisible()
  await expect.element(card.getByRole('button')).not.toBeInTheDocument()

  useBirthdayStore.setState({ closedYear: null })
  useTokenStore.setState({ has: false })
  await card.rerender(<BirthdayCard key="alone" now={today} />)
  await card.getByRole('button', { name: /Take/ }).click()
  await expect.element(card.getByRole('button')).not.toBeInTheDocument()
  expect(useWalletStore.getState().coins).toBe(coins + 100)
  await card.rerender(<BirthdayCard key="alone" now={new Date(2028, 4, 6).getTime()} />)
  await expect.element(card.getByRole('button', { name: /Take/ })).toBeVisible()
})
