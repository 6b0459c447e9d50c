/*
 * Runs the reply bar in a browser against a scripted server, to check what becomes of a reply when
 * its bar is unmounted after a failure or in the middle of sending. Each test starts with a new
 * ticket, disturbs the reply request, mounts a second bar for the same ticket, and then compares
 * the field with the replies that the server has stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { ReplyBar } from './ReplyBar'
import { createTicket, loadTicket, newTapKey } from './ticketsApi'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const field = page.getByRole('textbox')
const send = page.getByRole('button')
let id: number
beforeEach(async () => {
  setLocale('en')
  await signIn()
  const filed = await createTicket({ category: 'other', subject: 'Badges', body: 'Where are they?' }, newTapKey())
  if (!filed.ok) throw new Error(filed.why)
  id = filed.ticket.id
})
/**
 * The first message is the text the ticket was opened with, so it is skipped and only the replies
 * remain.
 */
const replies = async () => (await loadTicket(id))!.messages!.slice(1).map(({ body }) => body)

test('an unsent reply returns when its ticket is opened again, and isn’t sent twice if only the response was lost', async () => {
  const first = await render(<ReplyBar id={id} />)
  await field.fill('Found them')
  // The reply is stored but its response gets lost, so the bar sees a failure although the server
  // already has the text.
  await script('trouble', { on: 'POST /me/tickets/:id/reply', drop: 'after', times: 30 })
  await send.click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  await script('endTroubles')
  await first.unmount()
  await render(<ReplyBar id={id} />)
  await expect.element(field).toHaveValue('Found them')
  await send.click()
  await expect.element(field).toHaveValue('')
  expect(await replies()).toEqual(['Found them'])
})

test('a text that was changed while the reply was being sent stays', async () => {
  const first = await render(<ReplyBar id={id} />)
  await field.fill('Found them')
  await script('hold', { on: 'POST /me/tickets/:id/reply' })
  await send.click()
  // Waits until the request is being held, so that the first bar is unmounted while its reply is
  // still under way.
  await script('held', { on: 'POST /me/tickets/:id/reply' })
  await first.unmount()
  await render(<ReplyBar id={id} />)
  await field.fill('Found them. And one more thing')
  await script('letGo')
  // Polls the server, because the bar that sent this reply is gone and nothing on the screen tells
  // when it has arrived.
  await expect.poll(replies).toEqual(['Found them'])
  await send.click()
  await expect.element(field).toHaveValue('')
  expect(await replies()).toEqual(['Found them', 'Found them. And one more thing'])
})
