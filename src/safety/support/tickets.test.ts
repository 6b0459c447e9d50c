import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { QuietSocket } from '../../../dev/phones'
import { answerTicket, type FiledTicket, ticketById } from '../../../dev/server/routes/tickets'
import { startStandIn } from '../../../dev/server/standIn'

let world: Awaited<ReturnType<typeof startStandIn>>
beforeEach(async () => {
  // Empties the module cache, so that `load()` imports new stores. Otherwise tickets and unsent
  // drafts of one test would still be there in the next.
  vi.resetModules()
  world = await startStandIn({ town: true })
})
afterEach(() => world.stop())

async function load() {
  const [api, store] = await Promise.all([import('./ticketsApi'), import('./ticketsStore')])
  // `unsent` and `tickets` are functions, not values, so each call reads the current state.
  return { ...api, unsent: api.unsentTickets.count, tickets: store.useTicketsStore.getState }
}
const ASKED = { category: 'payment', subject: 'Gold', body: 'I paid and nothing came.' }

test('a ticket whose response was lost is sent again but created once', async () => {
  await world.signIn()
  const { createTicket, unsent, tickets, loadTickets } = await load()
  // The server handles the request, but its response gets lost. The phone can't know whether the
  // ticket exists.
  world.standIn.trouble({ on: 'POST /me/tickets', drop: 'after' })
  expect(await createTicket(ASKED, 'one')).toEqual({ ok: false, why: 'waiting' })
  expect(unsent()).toBe(1)
  // The key `one` is the same as before, which ties the second attempt to the first. A total of 1
  // below proves that no second ticket was created.
  expect(await createTicket(ASKED, 'one')).toMatchObject({ ok: true, ticket: { subject: 'Gold', status: 'open' } })
  expect(unsent()).toBe(0)
  await loadTickets()
  expect(tickets()).toMatchObject({ total: 1, meta: { openTotal: 1, openMax: 3 } })
})

test('a refused ticket stays on the phone, and its new text replaces the old one', async () => {
  await world.signIn()
  const { createTicket, unsent } = await load()
  // Three open tickets reach the limit of 3, so the fourth one, `d`, is refused.
  for (const key of ['a', 'b', 'c']) expect(await createTicket(ASKED, key)).toMatchObject({ ok: true })
  expect(await createTicket(ASKED, 'd')).toEqual({ ok: false, why: 'ticket_limit' })
  world.standIn.trouble({ on: 'POST /me/tickets', status: 409, body: { error: 'ticket_number' } })
  // The changed text is sent under the same key `d`. The count of 1 below shows that it took the
  // place of the first draft instead of adding another.
  expect(await createTicket({ ...ASKED, subject: 'Changed' }, 'd')).toEqual({ ok: false, why: 'refused' })
  expect(unsent()).toBe(1)
})

test('a refused ticket can be sent again, even if the server repeats its refusals', async () => {
  await world.signIn()
  world.standIn.world.isOdd = true
  const { createTicket, closeTicket } = await load()
  const first = await createTicket(ASKED, 'a')
  for (const key of ['b', 'c']) await createTicket(ASKED, key)
  expect(await createTicket(ASKED, 'd')).toEqual({ ok: false, why: 'ticket_limit' })
  // Closing one of the three open tickets makes room. `d` then has to succeed under the very key
  // that was refused before.
  if (first.ok) await closeTicket(first.ticket.id)
  expect(await createTicket(ASKED, 'd')).toMatchObject({ ok: true })
})

test('a restriction is named as the reason at once, because its own sheet waits until the form is closed', async () => {
  await world.signIn()
  const { createTicket } = await load()
  const { ticketErrorKey } = await import('./ticketTexts')
  world.standIn.trouble({ on: 'POST /me/tickets', status: 403, body: { error: 'sanctioned', sanction_id: 3, scope: 'all' } })
  const sent = await createTicket(ASKED, 'a')
  // `!sent.ok` narrows the type so that `why` can be read. If the ticket were sent after all, the
  // value would be false and the test would fail.
  expect(!sent.ok && ticketErrorKey(sent.why)).toBe('failure.restricted')
})

test('all tickets that failed without a connection are sent when it returns', async () => {
  await world.signIn()
  const { createTicket, unsent } = await load()
  // The high count keeps automatic attempts failing too, until `endTroubles` is called.
  world.standIn.trouble({ on: 'POST /me/tickets', drop: 'before', times: 99 })
  for (const key of ['first', 'second']) await createTicket(ASKED, key)
  expect(unsent()).toBe(2)
  world.standIn.endTroubles()
  // Nothing calls `createTicket` again, so the count can only fall to 0 if the tickets are sent by
  // themselves.
  await expect.poll(unsent).toBe(0)
})

test('a reply stays, even if the ticket was requested before and comes late', async () => {
  await world.signIn()
  const { createTicket, loadTicket, replyToTicket, tickets } = await load()
  await createTicket(ASKED, 'one')
  const { id } = tickets().rows[0]!
  const letGo = world.standIn.hold('GET /me/tickets/:id')
  const late = loadTicket(id)
  // The read must have reached the server before the reply is sent. Otherwise its response might
  // simply include the reply, and the test would prove nothing.
  await letGo.reached
  await replyToTicket(id, 'Please hurry.', 'a')
  // The two messages are the ticket's first text and the reply. They have to be there while the
  // older read is still held back.
  await vi.waitFor(() => expect(tickets()).toMatchObject({ state: 'idle', thread: { [id]: { messages: { length: 2 } } } }))
  letGo()
  await late
  await vi.waitFor(() => expect(tickets().thread[id]!.messages).toHaveLength(2))
})

test('a reply of the support team stays, even if the ticket was requested before and comes late', async () => {
  // Has to be in place before `startRealtime()` opens a connection.
  vi.stubGlobal('WebSocket', QuietSocket)
  await world.signIn()
  const { createTicket, loadTicket, tickets } = await load()
  // These imports come after the reset in `beforeEach`, so `ticketNews` writes to the same store
  // that `load()` returned.
  const { buildSettings } = await import('#/core/build/buildSettings')
  const { isChannelSubscribed, startRealtime } = await import('#/core/realtime/socket')
  const { listenForTickets, watchTicket } = await import('./ticketNews')
  buildSettings.realtimeOrigin = world.origin
  startRealtime()
  listenForTickets()
  await createTicket(ASKED, 'one')
  const { id } = tickets().rows[0]!
  watchTicket(id)
  // An answer sent before the subscription is complete could be missed.
  await vi.waitFor(() => expect(isChannelSubscribed(`private-ticket.${id}`)).toBe(true))
  // The thread has to be in the store first, because `applyReply` adds a message only to a ticket
  // whose thread is there.
  await loadTicket(id)
  const letGo = world.standIn.hold('GET /me/tickets/:id')
  const late = loadTicket(id)
  await letGo.reached
  // The read is held back, so the second message can only come through the realtime event.
  answerTicket(world.standIn, ticketById(world.standIn.world, id)!, 'We have sent it again.')
  await vi.waitFor(() => expect(tickets().thread[id]!.messages).toHaveLength(2))
  letGo()
  await late
  // The late response must not take the reply away again.
  expect(tickets().thread[id]!.messages).toHaveLength(2)
})

test('a ticket moves up in the queue, gets a reply, is closed and reopened', async () => {
  await world.signIn()
  const { createTicket, loadTicket, replyToTicket, closeTicket, reopenTicket, tickets } = await load()
  const filed = await createTicket(ASKED, 'one')
  if (!filed.ok) throw new Error(filed.why)
  const { id } = filed.ticket
  world.standIn.life!.advanceTime(14)
  expect(await loadTicket(id)).toMatchObject({ ahead: 3 })
  world.standIn.life!.advanceTime(90)
  const answered = await loadTicket(id)
  expect(answered).toMatchObject({ status: 'answered', messages: [{ from: 'user' }, { from: 'staff' }] })
  // The reply shows even if the ticket can't be read again at once.
  world.standIn.trouble({ on: 'GET /me/tickets/:id', status: 503, times: 9 })
  expect(await replyToTicket(id, 'Thank you', 'two')).toMatchObject({ ok: true, message: { from: 'user', body: 'Thank you' } })
  expect(tickets().thread[id]?.messages?.at(-1)?.body).toBe('Thank you')
  expect(await closeTicket(id)).toEqual({ ok: true })
  expect(tickets().thread[id]).toMatchObject({ status: 'closed', can_reopen: true })
  world.standIn.endTroubles()
  // The server refuses the reply because the ticket was closed above. The reason is passed on as
  // it is, and `ticketErrorKey` has a text for it.
  expect(await replyToTicket(id, 'One more', 'three')).toEqual({ ok: false, why: 'ticket_closed' })
  expect(await reopenTicket(id)).toBe('ok')
  // The refusal is staged, as the ticket has just been reopened. `reopen_window` must come out as
  // `expired`, the value for which the ticket screen has its own notice.
  world.standIn.trouble({ on: 'POST /me/tickets/:id/reopen', status: 409, body: { error: 'reopen_window' } })
  expect(await reopenTicket(id)).toBe('expired')
})

test('no ticket is missing if the list is loaded again while its next page is on its way', async () => {
  await world.signIn()
  const { createTicket, loadTickets, loadMoreTickets, tickets } = await load()
  await createTicket(ASKED, 'one')
  // This is the server's own array, so changing it changes what the next request returns. With the
  // 44 copies it holds 45 tickets.
  const filed = world.standIn.world.dataOf('tickets', (): FiledTicket[] => [])
  filed.push(...Array.from({ length: 44 }, (_, k) => ({ ...filed[0]!, id: 1000 + k })))
  await loadTickets()
  // Catches the request for the next page. The later `loadTickets()` gets through, since it is
  // awaited before `letGo()`.
  const letGo = world.standIn.hold('GET /me/tickets')
  const late = loadMoreTickets()
  await letGo.reached
  // A new first ticket moves all others down by one, so the held page no longer lines up with the
  // reloaded list.
  filed.unshift({ ...filed[0]!, id: 2000 })
  await loadTickets()
  letGo()
  await late
  while (tickets().cursor) await loadMoreTickets()
  // Compares the ids in order, so a missing ticket, a duplicate or a wrong position would each
  // fail.
  expect(tickets().rows.map(({ id }) => id)).toEqual(filed.map(({ id }) => id))
})

test('older tickets that the user has read stay in the list when it is loaded again', async () => {
  await world.signIn()
  const { createTicket, loadTickets, loadMoreTickets, tickets } = await load()
  await createTicket(ASKED, 'one')
  const filed = world.standIn.world.dataOf('tickets', (): FiledTicket[] => [])
  filed.push(...Array.from({ length: 44 }, (_, k) => ({ ...filed[0]!, id: 1000 + k })))
  await loadTickets()
  await loadMoreTickets()
  filed.unshift({ ...filed[0]!, id: 2000 })
  await loadTickets()
  const ids = () => tickets().rows.map(({ id }) => id)
  // The two loads above read 40 of the 45 tickets. The new one at the top makes 41, so the reload
  // must not cut the list back to its first page.
  expect(ids()).toEqual(filed.slice(0, 41).map(({ id }) => id))
  await loadMoreTickets()
  // One more load brings the remaining 5, which makes 46, and the cursor becomes null at the end
  // of the list.
  expect([ids(), tickets().cursor]).toEqual([filed.map(({ id }) => id), null])
})
