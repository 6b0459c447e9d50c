import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startStandIn } from '../../../dev/server/standIn'

let world: Awaited<ReturnType<typeof startStandIn>>
beforeEach(async () => {
  vi.resetModules()
  world = await startStandIn({ town: true })
})
afterEach(() => world.stop())

async function load() {
  const [api, drafts, store, news] = await Promise.all([
    import('./ticketsApi'),
    import('./ticketDrafts'),
    import('./ticketsStore'),
    import('./ticketNews'),
  ])
  return { ...api, ...news, drafts: () => drafts.useSupportDraftsStore.getState().drafts, tickets: store.useTicketsStore.getState }
}
const ASKED = { category: 'payment', subject: 'Gold', body: 'I paid and nothing came.' }

test('a ticket whose response was lost is sent again but created once', async () => {
  await world.signIn()
  const { createTicket, retryTicketDraft, drafts, tickets, loadTickets } = await load()
  world.standIn.trouble({ on: 'POST /me/tickets', drop: 'after' })
  expect(await createTicket(ASKED, 'one')).toEqual({ ok: false, why: 'offline' })
  expect(drafts()).toMatchObject([{ ...ASKED, tapKey: 'one', tries: 1, why: 'offline' }])
  expect(await retryTicketDraft(drafts()[0]!)).toMatchObject({ ok: true, ticket: { subject: 'Gold', status: 'open' } })
  expect(drafts()).toEqual([])
  await loadTickets()
  expect(tickets()).toMatchObject({ total: 1, meta: { openTotal: 1, openMax: 3 } })
})

test('a refused ticket is stored with the reason, and keeps its place when its text changes', async () => {
  await world.signIn()
  const { createTicket, drafts } = await load()
  for (const key of ['a', 'b', 'c']) expect(await createTicket(ASKED, key)).toMatchObject({ ok: true })
  expect(await createTicket(ASKED, 'd')).toEqual({ ok: false, why: 'ticket_limit' })
  const { at } = drafts()[0]!
  world.standIn.trouble({ on: 'POST /me/tickets', status: 409, body: { error: 'ticket_number' } })
  expect(await createTicket({ ...ASKED, subject: 'Changed' }, 'd')).toEqual({ ok: false, why: 'refused' })
  expect(drafts()).toMatchObject([{ subject: 'Changed', at, tries: 2, why: 'refused' }])
})

test('a ticket moves up in the queue, gets a reply, is closed and reopened', async () => {
  await world.signIn()
  const { createTicket, loadTicket, replyToTicket, closeTicket, reopenTicket, tickets } = await load()
  const filed = await createTicket(ASKED, 'one')
  if (!filed.ok) throw new Error(filed.why)
  const { id } = filed.ticket
  world.standIn.life!.step(14)
  expect(await loadTicket(id)).toMatchObject({ ahead: 3 })
  tickets().receive({ ...filed.ticket, ahead: 5 })
  expect(tickets().floor[id]).toBe(3)
  world.standIn.life!.step(90)
  const answered = await loadTicket(id)
  expect(answered).toMatchObject({ status: 'answered', messages: [{ from: 'user' }, { from: 'staff' }] })
  expect(await replyToTicket(id, 'Thank you', 'two')).toMatchObject({ ok: true, message: { from: 'user', body: 'Thank you' } })
  expect(await closeTicket(id)).toEqual({ ok: true })
  expect(await replyToTicket(id, 'One more', 'three')).toEqual({ ok: false, why: 'ticket_closed' })
  expect(await reopenTicket(id)).toBe('ok')
  world.standIn.trouble({ on: 'POST /me/tickets/:id/reopen', status: 409, body: { error: 'reopen_window' } })
  expect(await reopenTicket(id)).toBe('expired')
})
