import { MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useMessages } from '#/messages/store/messagesStore'
import { toPerson } from '#/people/person'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { GameInvitesList } from './GameInvitesList'
import { InviteToGameSheet } from './InviteToGameSheet'
import { useGameInvitesSent } from './invitesSentStore'

const { post, script, signIn } = claimStandIn()
beforeEach(() => signIn())

async function createPerson() {
  const { user } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  return toPerson({ id: user.id, name: 'Reza' })
}

function Address() {
  const { pathname, search } = useLocation()
  return <p>{pathname + search}</p>
}

test('a failed invitation can be sent again, and a successful one appears in the conversation', async () => {
  const who = await createPerson()
  await script('trouble', { on: 'POST /games/invites', status: 400 })
  const sheet = await render(<InviteToGameSheet who={who} onClose={() => {}} footer={<Address />} />, { wrapper: MemoryRouter })
  const ludo = page.getByRole('button', { name: /^(منچ|Ludo)(?! دو| Duel)/ })
  const startsChat = page.getByText(/گفتگوهای تازهٔ|today’s new chats/)
  await expect.element(startsChat).toBeVisible()
  await ludo.click()
  await expect.element(page.getByRole('status')).toBeVisible()
  await expect.element(ludo).toBeEnabled()
  await ludo.click()
  await expect.element(page.getByRole('heading', { name: /دعوت فرستاده شد|Invitation sent/ })).toBeVisible()
  const sentMessages = () => useMessages.getState().threads.flatMap(({ messages }) => messages)
  await vi.waitFor(() => expect(sentMessages()).toMatchObject([{ game: { game: 'ludo', state: 'invite', inviteId: expect.any(Number) } }]))

  // The same person can't be invited again within an hour, but games with tables lead to one.
  await sheet.rerender(<InviteToGameSheet who={null} onClose={() => {}} />)
  await sheet.rerender(<InviteToGameSheet who={who} onClose={() => {}} footer={<Address />} />)
  const quiz = page.getByRole('button', { name: /^(کوییز|Quiz)/ })
  await expect.element(quiz).toBeDisabled()
  expect(startsChat.elements()).toEqual([])
  await ludo.click()
  await expect.element(page.getByText('/ludo/lobby?friend=1')).toBeVisible()
  useGameInvitesSent.setState({ sent: { [who.id]: { personId: who.id, game: 'monch', at: Date.now() - 3_660_000 } } })
  await expect.element(quiz).toBeEnabled()
})

test('an invitation without a sender can still be declined', async () => {
  const onDecline = vi.fn()
  const list = await render(<GameInvitesList invites={[{ id: 7, game: 'chess' }]} onAccept={() => {}} onDecline={onDecline} />)
  await page.getByRole('button', { name: /رد کردن|Decline/ }).click()
  expect(onDecline).toHaveBeenCalledWith({ id: 7, game: 'chess' })
  // Backgammon has no picture.
  await list.rerender(<GameInvitesList invites={[{ id: 8, game: 'nard' }]} onAccept={() => {}} onDecline={onDecline} />)
  await expect.element(page.getByText(/تخته‌نرد|Backgammon/)).toBeVisible()
  await list.rerender(<GameInvitesList invites={[]} onAccept={() => {}} onDecline={onDecline} />)
  expect(list.container.textContent).toBe('')
})
