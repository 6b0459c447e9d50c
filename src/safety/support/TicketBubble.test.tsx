/*
 * Renders one staff answer at a time in a real browser page and checks what its links do. The
 * messages are built by hand, so no ticket has to be loaded.
 */
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { TicketBubble } from './TicketBubble'
import type { TicketMessage } from './ticketsStore'

test('links in an answer can be tapped, and a long press for copying doesn’t report it', async () => {
  const onReport = vi.fn()
  const message: TicketMessage = { id: 1, from: 'staff', event: null, body: 'Please see kivora.app/help.', at: 0 }
  await render(<TicketBubble message={message} onReport={onReport} />, { wrapper: MemoryRouter })
  const link = page.getByRole('link', { name: 'kivora.app/help' })
  await expect.element(link).toBeVisible()
  // The right click takes the place of the long press, since both open the context menu. It must
  // reach neither the report button nor its callback.
  await link.click({ button: 'right' })
  expect(onReport).not.toHaveBeenCalled()
})

test('the user’s invite link in an answer opens the invitations', async () => {
  // This is the same code as in the link below, which makes the link the user's own invite.
  useInviteStore.setState({ code: 'AB12CD', hydratedAt: 1 })
  const message: TicketMessage = { id: 1, from: 'staff', event: null, body: 'Send them kivora.app/i/AB12CD', at: 0 }
  await render(<TicketBubble message={message} />, { wrapper: MemoryRouter })
  await page.getByRole('link', { name: 'kivora.app/i/AB12CD' }).click()
  // The bubble doesn't wait for `followInvite`, so the sheet may open some time after the click.
  await expect.poll(() => useInviteSheet.getState().open).toBe(true)
})
