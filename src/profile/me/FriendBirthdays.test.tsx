import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { useBlocksStore } from '#/people/blocksStore'
import { useFriendBirthdays } from '#/people/friendBirthdays'
import { type ApiUser, toPerson } from '#/people/person'
import { useGiftsStore } from '#/rewards/gifts/giftsStore'
import { syncWallet } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { FriendBirthdays } from './FriendBirthdays'
import '#/ui/theme.css'

const { signIn } = claimStandIn({ town: true })

test('a friend’s birthday offers to send a birthday gift, once, and blocked friends are left out', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await syncWallet()
  const { data } = (await apiRequest('/around?limit=2&scope=everywhere')) as { data: ApiUser[] }
  const [friend, other] = data.map(toPerson) as [ReturnType<typeof toPerson>, ReturnType<typeof toPerson>]
  const now = new Date()
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
  const dayOf = (day: Date) => ({ m: day.getMonth() + 1, d: day.getDate() })
  useFriendBirthdays.setState({
    people: { [friend.id]: friend, [other.id]: other },
    days: { [friend.id]: dayOf(now), [other.id]: dayOf(tomorrow) },
    at: now.getTime(),
  })
  await render(
    <MemoryRouter>
      <FriendBirthdays now={now.getTime()} active />
    </MemoryRouter>,
  )
  const othersBirthday = page.getByText(`${other.name}’s birthday is about now`)
  await expect.element(othersBirthday).toBeVisible()
  useBlocksStore.getState().block(other.id)
  await expect.element(othersBirthday).not.toBeInTheDocument()
  const give = page.getByRole('button', { name: 'Send a birthday gift' })
  await give.click()
  const sheet = page.getByRole('dialog')
  await expect.element(sheet.getByRole('heading', { name: `A birthday gift for ${friend.name}` })).toBeVisible()
  await sheet.getByRole('button', { name: 'Cake' }).first().click()
  await sheet.getByRole('button', { name: /^Send the cake/i }).click()
  // Wait for the gift first: while the sheet covers the button, it can't be found anyway.
  await expect.poll(() => useGiftsStore.getState().sent[0]).toMatchObject({ gift: 'cake', who: String(friend.id), occasion: 'birthday' })
  await expect.element(give).not.toBeInTheDocument()
})
