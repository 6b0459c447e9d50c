import { afterEach, expect, test } from 'vitest'
import { eveningCup } from '#/competitions/cups/cupSchedule'
import { useCupStore } from '#/competitions/cups/cupStore'
import { serverNow } from '#/core/clock/serverClock'
import { useTokenStore } from '#/core/session/tokens'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useWalletStore } from '#/rewards/walletStore'
import { newLudoGame } from '../rules/ludoState'
import { endBotGame, surrenderLudo, takeLudoPrize } from './ludoResults'

afterEach(() => useTokenStore.setState({ has: false }))

const players = [0, 1, 2, 3].map((seat) => ({
  seat,
  name: 'Mina',
  color: '',
  seal: null,
  level: 1,
  gold: false,
  person: null,
  me: seat === 3,
}))
const standings = [3, 1].map((seat) => ({ seat, captures: 0, home: 0, pawns: 4 }))
const holdings = () => [useWalletStore.getState().coins, useProgressStore.getState().xp, useBadgeStore.getState().counts['ludo2.win'] ?? 0]

test.each([
  ['pays a guest', false, [100, 80, 1]],
  ['pays nothing with an account, because the server doesn’t know the game', true, [0, 0, 0]],
])('winning against the built-in opponent %s', (_, has, [coins, xp, wins]) => {
  useTokenStore.setState({ has })
  const before = holdings()
  const game = { ...newLudoGame([3, 1], 0), ranking: [3] }
  expect(endBotGame({ game, kills: [], players, me: 3, wasLast: false, cup: null, away: false })).toMatchObject({ coins, xp })
  expect(holdings().map((value, k) => value - before[k]!)).toEqual([coins, xp, wins])
})

test('games against the built-in opponents count for a cup, also if the user resigns', () => {
  const { id: cup } = eveningCup(serverNow(), 'monch2')
  useCupStore.getState().put({ cupId: cup, joinedAt: serverNow(), matches: [], state: 'active' })
  const ended = { game: { ...newLudoGame([3, 1], 0), ranking: [3] }, kills: [], players, me: 3 }
  endBotGame({ ...ended, wasLast: false, cup, away: false })
  surrenderLudo(ended, { id: cup, away: false })
  expect(useCupStore.getState().entries[cup]!.matches).toMatchObject([{ won: true }, { won: false }])
})

test('the prize of an online match is only shown, because the server has paid it', () => {
  useTokenStore.setState({ has: true })
  const before = holdings()
  expect(takeLudoPrize({ players, standings, me: 3, coins: 50, xp: 40, match: 7 })).toMatchObject({ coins: 50, xp: 40 })
  expect(holdings()).toEqual(before)
})
