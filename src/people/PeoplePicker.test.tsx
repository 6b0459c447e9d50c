import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { storeTokens } from '#/core/session/tokens'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { useBlocksStore } from './blocksStore'
import { useFollowStore } from './followStore'
import { PeoplePicker } from './PeoplePicker'
import { type Person, toPeople } from './person'
import '#/ui/theme.css'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'

const { signIn, script } = claimStandIn({ town: true })
let people: Person[]

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  people = toPeople(((await apiRequest('/around?limit=30&scope=everywhere&peek=1')) as { data: unknown }).data)
})

test('offers the given people, finds friends by name and strangers only if anybody may be chosen, and leaves out blocked people', async () => {
  const [near, friend, stranger, blocked] = people as [Person, Person, Person, Person]
  useFollowStore.setState({ following: [friend.id], followers: [friend.id] })
  useBlocksStore.getState().block(blocked.id)
  const onPick = vi.fn()
  const { rerender } = await render(<PeoplePicker people={[near, blocked]} others="friends" onPick={onPick} />)
  const search = page.getByRole('searchbox')
  const choice = ({ name }: Person) => page.getByRole('button', { name })
  await expect.element(choice(near)).toBeVisible()
  await expect.element(choice(blocked)).not.toBeInTheDocument()

  await search.fill(friend.username!)
  await choice(friend).click()
  expect(onPick).toHaveBeenCalledWith(expect.objectContaining({ id: friend.id }))
  await expect.element(choice(near)).not.toBeInTheDocument()

  await search.fill(stranger.username!)
  await expect.element(page.getByText('Nobody found by that name')).toBeVisible()
  await rerender(<PeoplePicker people={[near]} others="anybody" chosen={[stranger.id]} onPick={onPick} />)
  await choice(stranger).click()
  await search.fill('')
  await expect.element(choice(near)).toBeVisible()
  await expect.element(choice(stranger)).toHaveAttribute('aria-pressed', 'true')
})

test('nobody changes places while the user chooses', async () => {
  const [one, other, third] = people as [Person, Person, Person]
  const { rerender } = await render(<PeoplePicker people={[one, other]} onPick={() => {}} />)
  await rerender(<PeoplePicker people={[third, other, one]} onPick={() => {}} />)
  await expect.element(page.getByRole('button', { name: third.name })).toBeVisible()
  const names = page
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent)
  expect(names.filter(Boolean)).toEqual([one, other, third].map(({ name }) => name))
})

test.each([false, true])('two people whose names look alike are told apart by their usernames (rows: %s)', async (rows) => {
  const [one, other, third] = people as [Person, Person, Person]
  await render(<PeoplePicker people={[one, { ...other, name: `${one.name}\u200f` }, third]} rows={rows} onPick={() => {}} />)
  for (const { username } of [one, other]) await expect.element(page.getByText(`@${username}`)).toBeVisible()
  await expect.element(page.getByText(`@${third.username}`)).not.toBeInTheDocument()
})

test('one letter isn’t enough to find nobody', async () => {
  await render(<PeoplePicker people={[]} others="anybody" nobody="Search by name" onPick={() => {}} />)
  const search = page.getByRole('searchbox')
  await search.fill('@q')
  await expect.element(page.getByText('Search by name')).toBeVisible()
  await search.fill('@qqq')
  await expect.element(page.getByText('Nobody found by that name')).toBeVisible()
})

test('a failed search isn’t shown as a search without results', async () => {
  const [stranger] = people as [Person]
  await script('trouble', { on: 'GET /search/users', status: 503, times: 9 })
  await render(<PeoplePicker people={[]} others="anybody" onPick={() => {}} />)
  await page.getByRole('searchbox').fill(stranger.username!)
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  await expect.element(page.getByText('Nobody found by that name')).not.toBeInTheDocument()
  await script('endTroubles')
  pressIfThere(again)
  await expect.element(page.getByRole('button', { name: stranger.name })).toBeVisible()
})

test('after a failed search, people from earlier results still show as soon as they match', async () => {
  const [stranger] = people as [Person]
  const name = stranger.username!
  await render(<PeoplePicker people={[]} others="anybody" onPick={() => {}} />)
  const search = page.getByRole('searchbox')
  const choice = page.getByRole('button', { name: stranger.name })
  await search.fill(name.slice(0, 3))
  await expect.element(choice).toBeVisible()
  await script('trouble', { on: 'GET /search/users', status: 503, times: 9 })
  await search.fill(`${name}xyz`)
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  await search.fill(name)
  await expect.element(choice).toBeVisible()
})

test('without an account, a search finds nobody, which is no failure', async () => {
  await storeTokens()
  await render(<PeoplePicker people={[]} others="anybody" onPick={() => {}} />)
  await page.getByRole('searchbox').fill('mina')
  await expect.element(page.getByText('Nobody found by that name')).toBeVisible()
})
