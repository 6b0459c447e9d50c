import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { serverNow } from '#/core/net/serverClock'
import { useLikesStore } from '#/people/likesStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { EMPTY_PERSON } from '#/people/person'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { PeopleListsSheet } from './PeopleListsSheet'

const { signIn } = claimStandIn()
const called = (id: number, name: string) => ({ ...EMPTY_PERSON, id, name: { fa: name, en: name } })
const nothing = () => {}
const Lists = ({ kind }: { kind: 'likes' | null }) => (
  <MemoryRouter>
    <PeopleListsSheet kind={kind} onKind={nothing} onClose={nothing} />
  </MemoryRouter>
)

test('without gold, those who like one back have their names, and only the others are a secret', async () => {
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
