import { MemoryRouter, type NavigateFunction, useLocation, useNavigate } from 'react-router'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { useAccessStore } from '#/core/net/accessStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { useProfileStore } from '#/people/profileStore'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AppRoot } from './AppRoot'
import { screens } from './routes'
import { screen } from './screen'
// What the root fetches by itself, with half of the app behind it, is here before anything waits for it.
import '#/account/SignInSheet'
import './HeldLink'
import './layers'

const { script } = claimStandIn()
// Which parts of the app are open is as each test has it, whenever the server would have answered.
beforeAll(() => script('trouble', { on: 'GET /app/bootstrap', status: 503, times: 9999 }))

const Sample = ({ id }: { id: string }) => <h1>Sample {id}</h1>
/** How often the code of the fragile screen will not arrive. */
let losses = 0
screens.push(
  screen({ path: '/sample/:id', load: async () => Sample }),
  screen({ path: '/fading/:id', fades: true, load: async () => Sample, keyOf: ({ id }) => id }),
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
  navigate = useNavigate()
  place = useLocation().pathname
  return null
}
function start(path: string, session: { guestAt?: number } = { guestAt: 1 }) {
  useSessionStore.setState(session)
  return render(
    <MemoryRouter initialEntries={[path]}>
      <AppRoot />
      <Way />
    </MemoryRouter>,
  )
}
const current = () => document.querySelector('nav [aria-current]')?.getAttribute('href')

beforeEach(() => {
  setLocale('en')
  useAccessStore.setState({ phone: null, person: null })
})

// First, since a sync that another test has begun would let a guest in.
test('who opens a link before they have entered sees the way in, and the link’s screen once they are set up', async () => {
  useAccessStore.setState({ phone: { around: 'off', social: 'on', chat: 'open' }, person: null })
  const { getByRole } = await start('/sample/9', {})
  await expect.poll(() => document.querySelector('.auth-stage')).not.toBeNull()
  expect(getByRole('heading', { name: 'Sample 9' }).query()).toBeNull()
  // The server's answer moves home: where they wait is no link that they opened.
  for (const around of ['on', 'off'] as const) {
    useAccessStore.setState({ phone: { around, social: 'on', chat: 'open' } })
    await expect.poll(() => place).toBe(around === 'on' ? '/' : '/game')
  }
  useSessionStore.setState({ userId: '5' })
  useProfileStore.setState({ done: true })
  await expect.element(getByRole('heading', { name: 'Sample 9' })).toBeVisible()
})

test('a way that leads nowhere ends at home, and the tabs keep their state', async () => {
  const { getByRole } = await start('/game')
  const shell = getByRole('main').element()
  await expect.poll(current).toBe('/game')

  navigate('/nowhere')
  await expect.poll(current).toBe('/')
  // The server closes a part of the app while the person is in it.
  useAccessStore.setState({ phone: { around: 'off', social: 'on', chat: 'open' }, person: null })
  await expect.poll(current).toBe('/game')
  expect(getByRole('main').element()).toBe(shell)
})

test('a screen lies over the tabs, which are out of reach until it has gone', async () => {
  const { getByRole } = await start('/sample/7')
  await expect.element(getByRole('heading', { name: 'Sample 7' })).toBeVisible()
  expect(document.querySelector('nav')!.closest('[inert]')).not.toBeNull()
  navigate('/me')
  await expect.poll(() => document.querySelector('nav')!.closest('[inert]')).toBeNull()
})

test('a screen that fades is seen going, out of reach, and then has gone', async () => {
  const { getByRole } = await start('/game')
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

test('a screen whose code doesn’t arrive is asked for again, by itself and by the person', async () => {
  losses = Number.POSITIVE_INFINITY
  const { getByRole } = await start('/fragile/8')
  const again = getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  // In one moment: it is also tried again when the line returns.
  losses = 1
  ;(again.element() as HTMLElement).click()
  await expect.element(getByRole('heading', { name: 'Sample 8' })).toBeVisible()
})
