import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { createEventWire, followMatch } from '#/games/platform/match/followMatch'
import { listenForNotifications, refreshNotifications } from '#/notifications/notificationsApi'
import { giveBrowser } from '../../dev/browser'
import { openMatch, performAction } from '../../dev/server/matches/matches'
import { addEntrant, keepCup, openCup } from '../../dev/server/routes/competitions'
import { giveGift } from '../../dev/server/routes/gifts'
import { approveMission, missionsOf } from '../../dev/server/routes/missions'
import { notifyUser } from '../../dev/server/routes/notifications'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import { useProgressStore } from './level/progressStore'
import { useWalletStore } from './walletStore'

giveBrowser()

const server = standInForTests()
let me: User
let friend: User
let leaveMatch = () => {}

beforeAll(() => {
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
  listenForNotifications()
})
beforeEach(async () => {
  friend = server.standIn.world.addUser({ name: 'Reza' })
  me = await server.signIn()
  watchUserChannel(String(me.id))
  // Holds the test back until the channel reports ready, so that no payment is announced before
  // the app listens.
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me.id}`))
  await refreshNotifications()
  Object.assign(holdingsOf(me), { coins: 100, diamonds: 10, xp: 0 })
  useWalletStore.setState({ coins: 100, diamonds: 10 })
  useProgressStore.setState({ xp: 0 })
})
// This isn't reset between tests, so the stop function of the last followed match may run again
// after tests that follow none.
afterEach(() => leaveMatch())

const shown = () => [useWalletStore.getState().coins, useWalletStore.getState().diamonds, useProgressStore.getState().xp]
/**
 * Keeps the order of shown(), because the two arrays are compared as a whole. Missing xp counts as
 * 0.
 */
const serverValues = () => [holdingsOf(me).coins, holdingsOf(me).diamonds, Number(me.me.xp ?? 0)]

/** A match with a move, because it would pay nothing if it was given up before. */
const openBegunMatch = (game: string): number => Object.assign(openMatch(server.standIn, game, [me, friend]), { hasBegun: true }).id

/** Follows a match on this phone until the opponent resigns. */
const match = (game: string) => async () => {
  const { standIn } = server
  const id = openBegunMatch(game)
  const followed = await new Promise<ReturnType<typeof followMatch>>((resolve) => {
    // The microtask lets followMatch return first. If showMatch were called during that call,
    // reading made directly would throw, because the constant has no value yet.
    const made = followMatch(
      id,
      { showMatch: () => queueMicrotask(() => resolve(made)), onUpdate: () => {}, showStep: () => {}, onUnavailable: () => {} },
      { wire: createEventWire(), watch: false, quiet: 'away' },
    )
  })
  leaveMatch = followed.stop
  performAction(standIn, friend, id, 'leave', {})
}

/**
 * Stands in for a payment routine of the server. The holdings change before the notification goes
 * out, so an app that reads them on hearing it finds the new values. The amounts in gives must
 * match those in params.
 */
const notifiedPayment = (type: string, params: object, gives: { coins?: number; diamonds?: number; xp?: number }) => () => {
  const holdings = holdingsOf(me)
  holdings.coins += gives.coins ?? 0
  holdings.diamonds += gives.diamonds ?? 0
  me.me.xp = Number(me.me.xp ?? 0) + (gives.xp ?? 0)
  notifyUser(server.standIn, me, type, params)
}

/** Everything that the server pays without a request. Add a line here for each new payment. */
const payments: Record<string, () => unknown> = {
  'a won game of ludo': match('monch2'),
  'a won game of chess': match('chess'),
  'a won game of yahtzee': match('yahtzee'),
  'a won game of football': match('football'),
  'a gift with coins': () => giveGift(server.standIn, friend, me, 'bear'),
  'a mission that was looked at': () => {
    missionsOf(server.standIn.world, me).sent.set('ig.follow', { status: 'pending', at: 1 })
    approveMission(server.standIn, me, 'ig.follow')
  },
  'a cup': () => {
    const cup = openCup(server.standIn.world)
    const entrant = addEntrant(cup, me)
    entrant.matches.push({ id: '1', at: 1, won: true, points: 9, flags: [], place: 1, seats: 2 })
    // The end moves 24 hours into the past before keepCup runs, so the cup is already over by
    // then.
    cup.endsAt = Date.now() - 24 * 60 * 60_000
    keepCup(server.standIn, cup)
  },
  'a cup in which the user found no opponent': () => {
    const cup = openCup(server.standIn.world)
    // This entrant has no matches at all, and still the test expects the server's values to
    // change.
    addEntrant(cup, me)
    cup.endsAt = Date.now() - 24 * 60 * 60_000
    keepCup(server.standIn, cup)
  },
  'a week in the league': notifiedPayment('league.result', { seasonId: 's1', rank: 1, tier: 'silver', gems: 20 }, { diamonds: 20 }),
  'a place in the ranking': notifiedPayment('rank.result', { rank: 2, game: 'all', period: 'week', coins: 30 }, { coins: 30 }),
  'a friend who came': notifiedPayment('referral.joined', { reward: { amount: 100 }, total: 1 }, { diamonds: 100 }),
  'a present of the house': notifiedPayment('reward.granted', { kind: 'coin', amount: 50, claimed: true }, { coins: 50 }),
  'a game that ended while the person was elsewhere': () => {
    // Nothing follows this match, so the app can't learn of its end from the game itself, as it
    // can with match().
    performAction(server.standIn, friend, openBegunMatch('chess'), 'leave', {})
  },
}

test.each(Object.entries(payments))('%s shows in the balances and the level at once', async (_, pay) => {
  const before = serverValues()
  await pay()
  // Without this, a payment that gave nothing would pass, because both sides would still be equal
  // at 100, 10 and 0.
  expect(serverValues()).not.toEqual(before)
  await vi.waitFor(() => expect(shown()).toEqual(serverValues()))
})

test('a payment made while the connection was down shows once it is back', async () => {
  server.standIn.realtime.cut()
  giveGift(server.standIn, friend, me, 'bear')
  await vi.waitFor(() => expect(shown()).toEqual(serverValues()))
  // Equal balances would also fit a gift that never paid, so the starting values must be gone.
  expect(shown()).not.toEqual([100, 10, 0])
})
