import { MemoryRouter, type NavigateFunction, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { useProfileStore } from '#/account/profileStore'
import { useAccessStore } from '#/core/access/accessStore'
import { setLocale } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { canInterrupt, useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { AppRoot } from './AppRoot'
import { screen } from './frame/screen'
import { screens } from './routes'
// Imported first, because the root loads these itself, with half of the app behind them.
import '#/account/SignInSheet'
import './links/PendingLink'
import './layers'

const { script } = claimStandIn()
beforeAll(async () => {
  // Access is set by each test, so the server's response must not change it.
  await script('trouble', { on: 'GET /app/bootstrap', status: 503, times: 9999 })
  // The guests stay without an account. A new one would open the first steps above the screens.
  await script('trouble', { on: 'POST /auth/guest', status: 503, times: 9999 })
})

const Sample = ({ id }: { id: string }) => <h1>Sample {id}</h1>
/** How many requests for the unreliable screen's code will fail. */
let losses = 0
screens.push(
  screen({ path: '/sample/:id', load: async () => Sample }),
  screen({ path: '/fading/:id', fades: true, load: async () => Sample }),
  screen({
    path: '/fragile/:id',
    load: async () => {
      if (losses-- > 0) throw new Error('lost on the way')
      return Sample
    },
  }),
)

let navigate: NavigateFunction
let place: string
function Way() {
  'use no memo' // It assigns variables of the test.
  navigate = useNavigate()
  place = useLocation().pathname
  return null
}
function renderApp(path: string, session: { guestAt?: number } = { guestAt: 1 }) {
  useSessionStore.setState(session)
  return render(
    <MemoryRouter initialEntries={[path]}>
      <AppRoot />
      <Way />
    </MemoryRouter>,
  )
}
const getCurrentTab = () => document.querySelector('nav [aria-current]')?.getAttribute('href')

beforeEach(() => {
  setLocale('en')
  useAccessStore.setState({ phone: null, person: null })
})

// First, because a sync started by another test would sign a guest in.
test('a signed-out user who opens a link sees the sign-in, and the link’s screen after the setup', async () => {
  useAccessStore.setState({ phone: { around: 'off', social: 'on', chat: 'open' }, person: null })
  const { getByRole } = await renderApp('/sample/9', {})
  await expect.poll(() => document.querySelector('.auth-stage')).not.toBeNull()
  expect(getByRole('heading', { name: 'Sample 9' }).query()).toBeNull()
  // The server's response changes the home page. The initial address wasn't a link that they opened.
  for (const around of ['on', 'off'] as const) {
    useAccessStore.setState({ phone: { around, social: 'on', chat: 'open' } })
    await expect.poll(() => place).toBe(around === 'on' ? '/' : '/game')
  }
  for (const link of ['/game?room=123456', '/sample/9']) {
    navigate(link)
    await expect.poll(() => usePendingActionStore.getState().route).toBe(link)
  }
  // A guest's account may come much later.
  useSessionStore.setState({ guestAt: 5 })
  useProfileStore.setState({ done: true })
  await expect.element(getByRole('heading', { name: 'Sample 9' })).toBeVisible()
})

test('an address that opens nothing leads home, and the tabs keep their state', async () => {
  const { getByRole } = await renderApp('/game')
  const shell = getByRole('main').element()
  // The radar isn't open to anybody yet.
  for (const path of ['/nowhere', '/radar', '/%72adar']) {
    navigate('/game')
    await expect.poll(getCurrentTab).toBe('/game')
    navigate(path)
    await expect.poll(() => place).toBe('/')
  }
  // The server disables a part of the app while the user is in it.
  useAccessStore.setState({ phone: { around: 'off', social: 'on', chat: 'open' }, person: null })
  await expect.poll(getCurrentTab).toBe('/game')
  expect(getByRole('main').element()).toBe(shell)
})

test('a screen covers the tabs, which are inert until it has gone', async () => {
  const { getByRole } = await renderApp('/sample/7')
  await expect.element(getByRole('heading', { name: 'Sample 7' })).toBeVisible()
  const tabs = document.querySelector('nav')!
  await expect.poll(() => tabs.checkVisibility()).toBe(false)
  tabs.querySelector('a')!.focus()
  expect(tabs.contains(document.activeElement)).toBe(false)
  navigate('/me')
  await expect.poll(() => tabs.checkVisibility()).toBe(true)
})

test('a transition on the tabs ends when a screen covers them', async () => {
  const { getByRole } = await renderApp('/game')
  const tabs = document.querySelector('nav')!
  tabs.style.cssText = 'opacity: 1; transition: opacity 1000s'
  expect(getComputedStyle(tabs).opacity).toBe('1')
  tabs.style.opacity = '0.5'
  expect(tabs.getAnimations()).toHaveLength(1)
  navigate('/sample/7')
  await expect.element(getByRole('heading', { name: 'Sample 7' })).toBeVisible()
  await expect.poll(() => tabs.getAnimations()).toEqual([])
})

test('a closing screen is inert while it fades out', async () => {
  const { getByRole } = await renderApp('/game')
  const heading = getByRole('heading', { name: 'Sample 7', includeHidden: true })
  navigate('/fading/7')
  await expect.element(heading).toBeVisible()
  const frame = heading.element().closest<HTMLElement>('.fixed')!
  const wentInert = new Promise((resolve) =>
    new MutationObserver(() => frame.inert && resolve(frame.isConnected)).observe(frame, { attributes: true }),
  )
  navigate(-1)
  expect(await wentInert).toBe(true)
  await expect.element(heading).not.toBeInTheDocument()
})

test('a screen whose code fails to load is requested again, automatically and by the user', async () => {
  losses = Number.POSITIVE_INFINITY
  const { getByRole } = await renderApp('/fragile/8')
  const again = getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  // Both at once, because it is also retried when the connection returns.
  losses = 1
  ;(again.element() as HTMLElement).click()
  await expect.element(getByRole('heading', { name: 'Sample 8' })).toBeVisible()
})

test('notices may appear over a match that the user only watches', async () => {
  screens.push(screen({ path: '/duel', activity: 'play', load: async () => () => <h1>Duel</h1> }))
  await renderApp('/duel')
  await expect.poll(() => useSheetQueue.getState().activity).toBe('play')
  navigate('/duel?watch=1')
  await expect.poll(() => useSheetQueue.getState().activity).toBe('watch')
  expect(canInterrupt()).toBe(true)
})
