import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { useCountsStore } from '#/account/countsStore'
import { serverNow } from '#/core/clock/serverClock'
import { InFrontContext } from '#/core/device/inFront'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useLikesStore } from '#/people/likesStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { EMPTY_PERSON } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { PeopleListsSheet } from './PeopleListsSheet'

const { signIn, script } = claimStandIn()
const called = (id: number, name: string) => ({ ...EMPTY_PERSON, id, name: name })
const noop = () => {}
const Lists = ({ kind }: { kind: 'likes' | 'views' | null }) => (
  <MemoryRouter>
    <PeopleListsSheet kind={kind} onKind={noop} onClose={noop} />
  </MemoryRouter>
)

test('without gold, people whom the user likes too show with their names, and only the others are hidden', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const { lists } = usePeopleListsStore.getState()
  const people = [called(7, 'Sara'), called(8, 'Omid')]
  usePeopleListsStore.setState({ lists: { ...lists, likes: { ...lists.likes, people, at: serverNow() } } })
  useLikesStore.setState({ ids: [7] })
  const { rerender } = await render(<Lists kind={null} />)
  await rerender(<Lists kind="likes" />)
  await expect.element(page.getByText('Sara')).toBeVisible()
  await expect.element(page.getByText('See who the others are with Gold')).toBeVisible()
  expect(page.getByText('Omid').query()).toBeNull()
  useLikesStore.setState({ ids: [7, 8] })
  await expect.element(page.getByText('Omid')).toBeVisible()
  expect(page.getByText('See who the others are with Gold').query()).toBeNull()
})

test('a list that was empty isn’t called empty if it can’t be loaded again', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const { load } = usePeopleListsStore.getState()
  await load('views_today')
  await render(<Lists kind="views" />)
  const empty = page.getByText('No views to show yet today')
  await expect.element(empty).toBeVisible()
  await script('trouble', { on: 'GET /me/viewers', status: 503, times: 99 })
  await load('views_today', true)
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  await expect.element(empty).not.toBeInTheDocument()
  await script('endTroubles')
  pressIfThere(page.getByRole('button', { name: 'Try again' }))
  await expect.element(empty).toBeVisible()
})

test('a new view is added to all counts in the sheet', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const { lists } = usePeopleListsStore.getState()
  const views_today = { ...lists.views_today, people: [called(7, 'Sara')], totals: { today: 26, all: 30 }, at: serverNow() }
  usePeopleListsStore.setState({ lists: { ...lists, views_today } })
  useCountsStore.getState().set({ views: 30, viewsToday: 26, likes: 0, friends: 0, posts: 0, followers: 0, following: 0 })
  useCountsStore.getState().bumpViews(1)
  await render(<Lists kind="views" />)
  await expect.element(page.getByText('27 people viewed you today')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Today 27' })).toBeVisible()
})

test('a notification about yesterday’s views opens them, although a new user’s first count arrives later', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await render(<Lists kind="views" />)
  await expect.element(page.getByRole('button', { name: 'Today 0', pressed: true })).toBeVisible()
  useCountsStore.getState().set({ views: 5, viewsToday: 0, likes: 0, friends: 0, posts: 0, followers: 0, following: 0 })
  await expect.element(page.getByRole('button', { name: 'All time 5', pressed: true })).toBeVisible()
})

test('the list makes way for a person’s sheet on its own page, but not for one that is hidden on another page', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const mePage = (isInFront: boolean, kind: 'likes' | null) => (
    <InFrontContext value={isInFront}>
      <Lists kind={kind} />
    </InFrontContext>
  )
  const sara = called(7, 'Sara')
  openPersonSheet(sara)
  const { rerender } = await render(mePage(false, null))
  await rerender(mePage(true, 'likes'))
  const list = page.getByRole('dialog')
  await expect.element(list).toBeVisible()
  openPersonSheet(sara)
  await expect.element(list).not.toBeInTheDocument()
})
