import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useTokenStore } from '#/core/session/tokens'
import { useHistoryStore } from '#/games/platform/historyStore'
import { useWalletStore } from '#/rewards/walletStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { LUDO_SEAT_ORDER, OWN_SEAT } from '../rules/ludoSeats'
import { isLudoOver, type LudoState, ludoSeatToMove, newLudoGame } from '../rules/ludoState'
import { type LudoTableHandle, openLudoTable } from '../table/ludoTable'
import { type LudoBotGame, playBots } from './playBots'

let table: LudoTableHandle
let seat: LudoBotGame
const onGameOver = vi.fn()
const now = () => table.store.getState()

function startGame(game: LudoState, kills?: number[], watching = false): void {
  table = openLudoTable({ game, kills, me: OWN_SEAT, watching })
  seat = playBots(table, { showReaction: () => {}, onGameOver })
}
beforeEach(() => {
  vi.useFakeTimers()
  onGameOver.mockReset()
})
afterEach(() => {
  seat.leaveSeat()
  table.close()
  vi.useRealTimers()
})

test('when the user stops playing, the built-in opponent takes over and the game goes on to its end', () => {
  startGame(newLudoGame([...LUDO_SEAT_ORDER.four], 7))
  vi.advanceTimersByTime(14_900)
  expect(now()).toMatchObject({ autoplay: false, game: { rng: 7 } })
  vi.advanceTimersByTime(200)
  expect(now()).toMatchObject({ autoplay: true, throwing: OWN_SEAT })
  vi.advanceTimersByTime(3 * 3_600_000)
  expect(isLudoOver(now().game)).toBe(true)
  expect(onGameOver).toHaveBeenCalledTimes(1)
})

test('the game waits while a sheet covers it, and then the user’s turn begins again', () => {
  startGame(newLudoGame([...LUDO_SEAT_ORDER.two], 7))
  onTestFinished(() => useSheetQueue.setState({ isCovered: false }))
  vi.advanceTimersByTime(10_000)
  useSheetQueue.setState({ isCovered: true })
  vi.advanceTimersByTime(60_000)
  const { jump } = now()
  useSheetQueue.setState({ isCovered: false })
  vi.advanceTimersByTime(14_900)
  expect(now()).toMatchObject({ autoplay: false, game: { rng: 7 }, jump: jump + 1 })
  vi.advanceTimersByTime(200)
  expect(now().autoplay).toBe(true)
})

test('the user can roll once a turn, and the next roll waits until the die has landed', () => {
  startGame(newLudoGame([...LUDO_SEAT_ORDER.two], 0))
  seat.roll()
  seat.roll()
  expect(now()).toMatchObject({ throwing: OWN_SEAT, rolls: { [OWN_SEAT]: { value: 2, turn: 1 } } })
  // A two doesn't bring a pawn out, so the turn passes. The opponent rolls once the die has landed.
  expect(ludoSeatToMove(now().game)).toBe(1)
  vi.advanceTimersByTime(1000)
  expect(now()).toMatchObject({ throwing: null, say: { key: 'ludo.say.needsSix' } })
  vi.advanceTimersByTime(200)
  expect(now().throwing).toBe(1)
})

test('whoever has finished a match before isn’t told that a pawn needs a six', () => {
  const game = { game: 'monch', at: 0, outcome: 'win', opponent: 'Omid', photo: '', fallback: '', coins: 0, xp: 0 } as const
  const before = useHistoryStore.getState()
  onTestFinished(() => void useHistoryStore.setState(before))
  before.record(game)
  startGame(newLudoGame([...LUDO_SEAT_ORDER.two], 0))
  seat.roll()
  vi.advanceTimersByTime(1000)
  expect(now()).toMatchObject({ throwing: null, say: null })
})

test('the only movable pawn moves by itself, and the second capture earns two coins', () => {
  const fresh = newLudoGame([...LUDO_SEAT_ORDER.two], 0)
  const { coins } = useWalletStore.getState()
  startGame({ ...fresh, progress: [[], [29, -1, -1, -1], [], [0, 56, 56, 56]], dice: 3 }, [0, 0, 0, 1])
  vi.advanceTimersByTime(620)
  expect(now().game.progress).toEqual([[], [-1, -1, -1, -1], [], [3, 56, 56, 56]])
  // The coins are credited at once, even if the user leaves now. They are shown when the pawn arrives.
  expect(useWalletStore.getState().coins).toBe(coins + 2)
  expect(now().pay).toBeNull()
  vi.advanceTimersByTime(450)
  expect(now()).toMatchObject({ pay: { coins: 2, victim: 1 }, kills: [0, 0, 0, 2], say: { key: 'ludo.say.tookOne' } })
})

test.each([
  ['with an account', true, false],
  ['for spectators', false, true],
])('a capture earns nothing %s', (_, has, watching) => {
  useTokenStore.setState({ has })
  onTestFinished(() => useTokenStore.setState({ has: false }))
  const fresh = newLudoGame([...LUDO_SEAT_ORDER.two], 0)
  const { coins } = useWalletStore.getState()
  startGame({ ...fresh, progress: [[], [29, -1, -1, -1], [], [0, 56, 56, 56]], dice: 3 }, [0, 0, 0, 1], watching)
  vi.advanceTimersByTime(1100)
  expect(now()).toMatchObject({ kills: [0, 0, 0, 2], pay: null })
  expect(useWalletStore.getState().coins).toBe(coins)
})

test('the other places are decided only after the user’s last pawn has reached home', () => {
  const fresh = newLudoGame([...LUDO_SEAT_ORDER.four], 0)
  startGame({ ...fresh, progress: fresh.progress.map((pawns, at) => (at === OWN_SEAT ? [50, 56, 56, 56] : pawns)), dice: 6 })
  seat.move(0)
  // Six steps and the pause after them.
  vi.advanceTimersByTime(6 * 150 + 850)
  expect(onGameOver).not.toHaveBeenCalled()
  vi.advanceTimersByTime(100)
  expect(onGameOver).toHaveBeenCalledOnce()
})
