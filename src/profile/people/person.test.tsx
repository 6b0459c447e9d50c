import { MemoryRouter, Route, Routes, useLocation, useParams } from 'react-router'
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useAccessStore } from '#/core/access/accessStore'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { storeTokens } from '#/core/session/tokens'
import { usePlayedMatch } from '#/games/platform/match/playedMatch'
import { useMessages } from '#/messages/store/messagesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { blockNews, useBlocksStore } from '#/people/blocksStore'
import { useFollowStore } from '#/people/followStore'
import { useLikesStore } from '#/people/likesStore'
import { EMPTY_PERSON, type Person, toPeople } from '#/people/person'
import { closePersonSheet, openPersonSheet } from '#/people/personSheetStore'
import { samplePeople } from '#/people/samplePeople'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { PersonCard } from './PersonCard'
import { PersonSheet } from './PersonSheet'
import { ProfilePage } from './ProfilePage'
import '#/ui/theme.css'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'

const { signIn, script } = claimStandIn({ town: true })
let somebody: Person
let name: string

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})
beforeEach(async () => {
  await signIn()
  const reply = (await apiRequest('/around?limit=1&scope=everywhere')) as { data: unknown }
  somebody = toPeople(reply.data)[0]!
  name = somebody.name
})

let back: () => void
let here: string
function Way() {
  'use no memo' // It assigns variables of the test.
  here = useLocation().pathname
  const navigate = useNavigate()
  back = () => navigate(-1)
  return null
}
const Page = () => <ProfilePage id={useParams().id!} />
const renderPage = (path: string) =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <Routes>
        <Route path="/u/:id" element={<Page />} />
        <Route path="*" element={<p>Home</p>} />
      </Routes>
      <PersonSheet />
      <Way />
    </MemoryRouter>,
  )
const button = (label: string) => page.getByRole('button', { name: label, exact: true })

test('the sheet becomes the page, is hidden meanwhile, and returns when the user goes back', async () => {
  await renderPage('/')
  openPersonSheet(somebody)
  const dialog = page.getByRole('dialog')
  await button('View profile').click()
  await expect.element(button('Follow')).toBeVisible()
  await expect.element(dialog).not.toBeInTheDocument()
  back()
  await expect.element(button('View profile')).toBeVisible()
  await button('More').click()
  await button('Block').click()
  const question = page.getByRole('dialog', { name: 'Block' })
  await expect.element(question).toBeVisible()
  expect(useBlocksStore.getState().ids).toEqual([])
  await question.getByRole('button', { name: 'Block' }).click()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(useBlocksStore.getState().ids).toEqual([somebody.id])
  openPersonSheet(somebody)
  await button('Unblock').click()
  await expect.element(button('View profile')).toBeVisible()
})

test('during a match, the opponent’s sheet doesn’t return from their page, because it would cover the board', async () => {
  const setMatch = (id: number | null) => usePlayedMatch.setState({ id })
  onTestFinished(() => setMatch(null))
  await renderPage('/chess')
  setMatch(5)
  openPersonSheet(somebody)
  await button('View profile').click()
  await expect.element(button('Follow')).toBeVisible()
  setMatch(null)
  back()
  await expect.poll(() => here).toBe('/chess')
  setMatch(5)
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('the sheet shows a person’s latest changes each time it opens', async () => {
  await renderPage('/')
  const { data } = (await apiRequest(`/users/${somebody.id}`)) as { data: object }
  for (const bio of ['I have moved', 'I am back']) {
    await script('trouble', { on: 'GET /users/:handle', status: 200, body: { data: { ...data, bio } } })
    openPersonSheet(somebody)
    await expect.element(page.getByText(bio)).toBeVisible()
    closePersonSheet()
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
})

test('a sheet that closes under the gift sheet, because a match begins, opens without it the next time', async () => {
  await renderPage('/')
  openPersonSheet(somebody)
  await button('Gift').click()
  await expect.element(button('View profile')).not.toBeInTheDocument()
  closePersonSheet()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  openPersonSheet(somebody)
  await expect.element(button('View profile')).toBeVisible()
})

test('a sample person can’t be shared, and disappears when the account arrives, with the gift sheet above them', async () => {
  await storeTokens()
  await renderPage('/')
  openPersonSheet(samplePeople()[0]!)
  await button('View profile').click()
  await expect.element(button('Follow')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(button('Share')).not.toBeInTheDocument()
  await button('Gift').click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await signIn()
  await expect.element(page.getByText('This profile is no longer available')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('the sheet stays if the user goes back before the page has loaded', async () => {
  await renderPage('/')
  openPersonSheet(somebody)
  const opener = button('View profile')
  await expect.element(opener).toBeVisible()
  ;(opener.element() as HTMLElement).click()
  back()
  await expect.element(opener).toBeVisible()
})

test('“Message” opens the conversation and closes the sheet, even if that conversation is already open below it', async () => {
  const { id } = await openThreadWith(somebody.id)
  await renderPage(`/messages/${id}`)
  openPersonSheet(somebody)
  await button('Message').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test.each([
  ['is shown if the user is still waiting', () => {}, /^\/messages\/\d+$/],
  ['isn’t shown if the user has closed the sheet', closePersonSheet, /^\/$/],
])('a conversation that opens late %s', async (_, goOn, place) => {
  await renderPage('/')
  openPersonSheet(somebody)
  await script('hold', { on: 'POST /conversations/with/:id' })
  await button('Message').click()
  await script('held')
  goOn()
  await script('letGo')
  await expect.poll(() => useMessages.getState().threads.length).toBe(1)
  await expect.element(button('Message')).not.toBeInTheDocument()
  await expect.poll(() => here).toMatch(place)
})

test('a liked person shows as liked by id and by username, until the like is taken back', async () => {
  const byName = await renderPage(`/u/${somebody.username}`)
  await button('Like').click()
  await expect.element(button('Liked')).toHaveAttribute('aria-pressed', 'true')
  expect(useLikesStore.getState().ids).toEqual([somebody.id])
  await byName.unmount()
  await renderPage(`/u/${somebody.id}`)
  await button('Liked').click()
  await expect.element(button('Like')).toBeVisible()
  expect(useLikesStore.getState().ids).toEqual([])
})

test('where only friends can chat, strangers have no “Message”', async () => {
  useAccessStore.setState({ phone: { around: 'off', social: 'off', chat: 'friends' }, person: null })
  onTestFinished(() => void useAccessStore.setState({ phone: null }))
  await renderPage(`/u/${somebody.id}`)
  await expect.element(button('Follow')).toBeVisible()
  await expect.element(button('Message')).not.toBeInTheDocument()
  useFollowStore.setState({ following: [somebody.id], followers: [somebody.id] })
  await expect.element(button('Message')).toBeVisible()
})

test('a mute ends on the person’s own page', async () => {
  useBlocksStore.getState().mute(somebody.id)
  await renderPage(`/u/${somebody.id}`)
  await button('More').click()
  await button('Show again').click()
  await expect.poll(() => useBlocksStore.getState().muted).toEqual([])
})

test('a deleted profile says so, and one that failed to load offers a retry', async () => {
  const gone = await renderPage('/u/constructor')
  await button('Back to Around').click()
  await expect.element(page.getByText('Home')).toBeVisible()
  await gone.unmount()

  await script('trouble', { on: 'GET /users/:handle', status: 503 })
  await renderPage(`/u/${somebody.id}`)
  await pressAtOnce(button('Try again'))
  await expect.element(page.getByRole('heading', { name }).first()).toBeVisible()
})

test.each(['block', 'mute'] as const)('after a %s, the person isn’t among the similar people on a profile', async (kind) => {
  const { data } = (await apiRequest('/around?limit=6&scope=everywhere&peek=1')) as { data: unknown }
  const peer = toPeople(data).find(({ id }) => id !== somebody.id)!
  await renderPage(`/u/${somebody.id}`)
  const tile = page.getByRole('button', { name: new RegExp(`^${peer.name}`) })
  await expect.element(tile).toBeVisible()
  useBlocksStore.getState()[kind](peer.id)
  await expect.element(tile).not.toBeInTheDocument()
})

test('blocking somebody on their page leads away from it', async () => {
  await renderPage(`/u/${somebody.id}`)
  await button('More').click()
  await button(`Block ${name}`).click()
  await page.getByRole('dialog', { name: 'Block' }).getByRole('button', { name: 'Block' }).click()
  await expect.element(page.getByText('Home')).toBeVisible()
  expect(useBlocksStore.getState().ids).toEqual([somebody.id])
})

test('the page of a blocked person shows nothing about them until they are unblocked', async () => {
  useBlocksStore.getState().block(somebody.id)
  await renderPage(`/u/${somebody.id}`)
  await expect.element(button('Like')).not.toBeInTheDocument()
  await expect.poll(blockNews.pending).toEqual([])
  await button('Unblock').click()
  await expect.element(button('Like')).toBeVisible()
  await expect.element(page.getByRole('heading', { name: 'Posts' })).toBeVisible()
})

test.each([
  { scrolled: 0, opens: true },
  { scrolled: 20, opens: false },
])('pulling the photo down on a page scrolled by $scrolled px opens it: $opens', async ({ scrolled, opens }) => {
  const scroller = { current: Object.assign(document.createElement('div'), { scrollTop: 0 }) }
  Object.defineProperty(scroller.current, 'scrollTop', { value: scrolled })
  await render(<PersonCard person={{ ...EMPTY_PERSON, id: 1 }} photos={['/a.webp']} scroller={scroller} />)
  const photo = button('Open photo').element().closest('section')!.querySelector('img')!
  const touch = (type: string, clientY: number) => {
    const touches = [new Touch({ identifier: 1, target: photo, clientX: 100, clientY })]
    const event = new TouchEvent(type, { bubbles: true, cancelable: true, touches })
    photo.dispatchEvent(event)
    return event.defaultPrevented
  }
  touch('touchstart', 100)
  // Otherwise the browser scrolls, and the page gets no further movements.
  expect(touch('touchmove', 120)).toBe(opens)
  touch('touchmove', 200)
  await expect.poll(() => page.getByRole('dialog').query() !== null).toBe(opens)
})

test.each([
  { dir: 'ltr', to: [-60, 0], shows: 2 },
  { dir: 'rtl', to: [60, 0], shows: 2 },
  { dir: 'rtl', to: [-60, 0], shows: 1 },
  { dir: 'ltr', to: [-39, 0], shows: 1 },
  { dir: 'ltr', to: [-60, 55], shows: 1 },
])('a swipe of $to in $dir shows photo $shows', async ({ dir, to: [x, y], shows }) => {
  const before = document.documentElement.dir
  document.documentElement.dir = dir
  await render(<PersonCard person={{ ...EMPTY_PERSON, id: 1 }} photos={['/a.webp', '/b.webp']} />)
  const photo = button('Photo 1').element().closest('section')!.querySelector('img')!
  const finger = (clientX: number, clientY: number) => new Touch({ identifier: 1, target: photo, clientX, clientY })
  photo.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: [finger(100, 100)] }))
  photo.dispatchEvent(new TouchEvent('touchend', { bubbles: true, changedTouches: [finger(100 + x!, 100 + y!)] }))
  await expect.element(button(`Photo ${shows}`)).toHaveAttribute('aria-current', 'true')
  document.documentElement.dir = before
})
