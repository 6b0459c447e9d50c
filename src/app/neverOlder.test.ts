import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { applyServerCounts, watchCounts } from '#/account/ownCounts'
import { sendMoveLater } from '#/games/chess/online/chessApi'
import { gamesState } from '#/games/platform/hub/hubStore'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { clearNotifications, refreshNotifications } from '#/notifications/notificationsApi'
import { useNotificationsStore } from '#/notifications/notificationsStore'
import { useFollowStore } from '#/people/followStore'
import { type PeopleListKind, usePeopleListsStore } from '#/people/peopleListsStore'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { exchangeGems } from '#/rewards/wallet/walletCalls'
import { refreshWalletHistory } from '#/rewards/walletHistory'
import { createTicket, loadTickets } from '#/safety/support/ticketsApi'
import { useTicketsStore } from '#/safety/support/ticketsStore'
import { openMatch } from '../../dev/server/matches/matches'
import { notifyUser } from '../../dev/server/routes/notifications'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import { follow } from '../../dev/server/town/bonds'
import { countsOf } from '../../dev/server/town/card'
import type { User } from '../../dev/server/world'
import { followChanges } from './staleLists'

const server = standInForTests()
let me: User
let other: User
beforeAll(() => {
  watchCounts()
  followChanges()
})
// The other user already follows this one, so a single follow back makes them friends. The tests
// of the friends list and of the counts depend on that.
beforeEach(async () => {
  other = server.standIn.world.addUser({ name: 'Sara' })
  me = await server.signIn()
  follow(server.standIn.world, other, me)
})

const FOLLOW = 'POST /users/:id/follow'
const followOther = () => useFollowStore.getState().follow(other.id)
const loadPeople = (kind: PeopleListKind) => usePeopleListsStore.getState().load(kind, true)
const idsIn = (kind: PeopleListKind) => usePeopleListsStore.getState().lists[kind].people.map(({ id }) => id)

test('cleared notifications don’t return with a list that the server has answered first', async () => {
  notifyUser(server.standIn, me, 'wheel.ready', {})
  await refreshNotifications()
  const { feed, clear } = useNotificationsStore.getState()
  // Without this check, the empty feed at the end could also mean that the notification had never
  // arrived.
  expect(feed).toHaveLength(1)
  // The delay lets the list, which is requested later, overtake the deletion.
  server.standIn.trouble({ on: 'DELETE /me/notifications/clear', delayMs: 200 })
  clear()
  void clearNotifications()
  await refreshNotifications()
  expect(useNotificationsStore.getState().feed).toEqual([])
})

test.each(['following', 'friends'] as const)('the list “%s” contains somebody whose follow was on its way when it opened', async (kind) => {
  server.standIn.trouble({ on: FOLLOW, delayMs: 200 })
  // Not awaited, so that the list is requested while the follow is still on its way.
  void followOther()
  await loadPeople(kind)
  expect(idsIn(kind)).toEqual([other.id])
})

test('friends that were read before an offline follow arrived are read again', async () => {
  server.standIn.trouble({ on: FOLLOW, drop: 'before' })
  await followOther()
  await loadPeople('friends')
  // The dropped follow has to be sent again before the list can contain the friend, hence the
  // longer timeout of 5000 ms.
  await vi.waitFor(() => expect(idsIn('friends')).toEqual([other.id]), 5000)
})

test('a follow counts once, although the server has counted it before its response arrives', async () => {
  useFollowStore.setState({ followers: [other.id] })
  useCountsStore.getState().set({ views: 0, likes: 0, friends: 0, posts: 0, followers: 1, following: 0 })
  // `hold` stops the request until `letGo` is called, and `reached` resolves once it has got to
  // the server.
  const letGo = server.standIn.hold(FOLLOW)
  const following = followOther()
  await letGo.reached
  applyServerCounts({ views: 0, likes: 0, posts: 0, ...countsOf(server.standIn.world, me) }, performance.now())
  // If the app's own step were added to the server's count, both numbers would be 2.
  expect(useCountsStore.getState().counts).toMatchObject({ friends: 1, following: 1 })
  letGo()
  await following
})

test('a new ticket stays if an older request for the list is answered last', async () => {
  const letGo = server.standIn.hold('GET /me/tickets')
  // This request begins before the ticket exists, so it is the older one although it finishes
  // last.
  const loading = loadTickets()
  await letGo.reached
  await createTicket({ category: 'payment', subject: 'Gold', body: 'I paid and nothing came.' }, 'one')
  // The ticket must be in the store before the older answer is let go, or the last check wouldn't
  // show that it stays.
  await vi.waitFor(() => expect(useTicketsStore.getState().rows).toHaveLength(1))
  letGo()
  await loading
  expect(useTicketsStore.getState().rows).toHaveLength(1)
})

test('it isn’t the user’s turn after a move that reaches the server late', async () => {
  let match = openMatch(server.standIn, 'chess', [me, other])
  // The first seat plays white, and `e2e4` is a move of white. Matches are opened until the user
  // has that seat.
  while (match.seats[0]!.user !== me.id) match = openMatch(server.standIn, 'chess', [me, other])
  server.standIn.trouble({ on: 'POST /games/chess/matches/:id/play', drop: 'before' })
  await sendMoveLater({ id: match.id, uci: 'e2e4', version: 0 })
  await refreshGamesHub()
  const isMyTurn = () => gamesState().active?.find(({ id }) => id === String(match.id))?.myTurn
  // A match that is missing from the hub gives undefined, not false, so this also requires it to
  // be listed.
  await vi.waitFor(() => expect(isMyTurn()).toBe(false), 5000)
})

test('a late list of transactions contains the latest one', async () => {
  // Enough to pay for the exchange of 10 below.
  holdingsOf(me).diamonds = 20
  const letGo = server.standIn.hold('GET /me/wallet/history')
  const reading = refreshWalletHistory()
  await letGo.reached
  // The exchange completes while the history is still held, so the store must contain it after the
  // older request has been answered, too.
  expect(await exchangeGems(10)).toBe('given')
  letGo()
  await reading
  expect(useLedgerStore.getState().entries.map(({ currency, amount }) => `${amount} ${currency}`)).toContain('-10 gem')
})
