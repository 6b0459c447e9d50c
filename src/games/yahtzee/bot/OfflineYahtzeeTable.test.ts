import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useTokenStore } from '#/core/session/tokens'
import { EMPTY_PERSON } from '#/people/person'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useWalletStore } from '#/rewards/walletStore'
import { YAHTZEE_BOXES } from '../rules/yahtzeeScore'
import { NO_HOLDS } from '../rules/yahtzeeSeat'
import { OfflineYahtzeeTable } from './OfflineYahtzeeTable'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const HOUSE = { person: EMPTY_PERSON, skill: 0.55 }
const AN_HOUR = 3_600_000

async function playRounds(table: OfflineYahtzeeTable, rounds: number): Promise<void> {
  for (let n = 0; n < rounds; n++) {
    await table.roll(NO_HOLDS)
    const { card } = table.get().me
    await table.score(YAHTZEE_BOXES.find((box) => card[box] === undefined)!)
  }
}

test('practice ends with the last box, and has no result', async () => {
  const table = new OfflineYahtzeeTable(null, 1)
  await playRounds(table, 12)
  expect(table.get()).toMatchObject({ kind: 'practice', state: 'playing', shown: 12 })
  await playRounds(table, 1)
  expect(table.get()).toMatchObject({ state: 'done', result: null, me: { round: 13 } })
  expect(await table.roll(NO_HOLDS)).toBeNull()
  expect(await table.score('chance')).toBe(false)
})

test('the built-in opponent plays at its own pace, and only rounds that both have completed are shown', async () => {
  const table = new OfflineYahtzeeTable(HOUSE, 5)
  const listener = vi.fn()
  const { coins } = useWalletStore.getState()
  table.subscribe(listener)
  vi.advanceTimersByTime(2500)
  expect(listener).not.toHaveBeenCalled()
  await playRounds(table, 1)
  vi.advanceTimersByTime(60_000)
  const { opponent, shown } = table.get()
  expect(shown).toBe(1)
  expect(opponent!.round).toBeGreaterThan(1)
  expect(Object.keys(opponent!.card)).toHaveLength(1)
  vi.advanceTimersByTime(AN_HOUR)
  expect(table.get()).toMatchObject({ state: 'playing', result: null, opponent: { round: 13 } })
  await playRounds(table, 12)
  const { state, result, me, opponent: theirs } = table.get()
  expect(state).toBe('done')
  expect(Object.keys(theirs!.card)).toHaveLength(13)
  expect(useWalletStore.getState().coins).toBe(coins + result!.coins)
  expect(result?.outcome).toBe(me.total > theirs!.total ? 'win' : me.total < theirs!.total ? 'lose' : 'draw')
})

test('the built-in opponent stops after the user has left', () => {
  const table = new OfflineYahtzeeTable(HOUSE)
  table.dispose()
  vi.advanceTimersByTime(AN_HOUR)
  expect(table.get().version).toBe(0)
})

test('a full card is paid even if the user leaves before the built-in opponent has finished', async () => {
  const table = new OfflineYahtzeeTable(HOUSE, 5)
  const { coins } = useWalletStore.getState()
  await playRounds(table, 13)
  expect(table.get().state).toBe('playing')
  table.dispose()
  expect(table.get()).toMatchObject({ state: 'done', opponent: { round: 13 } })
  expect(useWalletStore.getState().coins).toBe(coins + table.get().result!.coins)
})

test('a duel pays nothing if the guest has signed in meanwhile', async () => {
  const table = new OfflineYahtzeeTable(HOUSE, 5)
  const { coins } = useWalletStore.getState()
  const { xp } = useProgressStore.getState()
  await playRounds(table, 13)
  useTokenStore.setState({ has: true })
  table.dispose()
  useTokenStore.setState({ has: false })
  expect(table.get()).toMatchObject({ state: 'done', result: { outcome: expect.any(String), coins: 0, xp: 0 } })
  expect([useWalletStore.getState().coins, useProgressStore.getState().xp]).toEqual([coins, xp])
})
