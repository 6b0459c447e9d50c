/*
 * Plays games against the computer in a real browser, through the board, the keyboard and the
 * buttons, and checks the outcome both on the screen and in the stored game. The store is filled
 * before rendering where a test needs an earlier game, because the screen decides from the address
 * and the store how to begin. Names are matched in Persian and English, so the tests pass in
 * either language. Replies are polled for, since the computer answers later.
 */
import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { touchSquare } from '../table/boardFinger.testing'
import { useChessStore } from '../table/chessSettingsStore'
import { newBotGame } from './botGame'
import { ChessBot } from './ChessBot'

async function renderBotGame(query: string) {
  const router = createMemoryRouter([{ path: '*', element: <ChessBot /> }], { initialEntries: [`/chess/bot?${query}`] })
  await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <RouterProvider router={router} />
    </div>,
  )
}

/** Taps a square. Columns and rows count from the upper left corner. */
async function tapSquare(column: number, row: number): Promise<void> {
  const finger = await touchSquare(page.getByRole('img', { name: /^(شطرنج|Chess)$/ }).element(), column, row)
  await finger.lift()
}
const button = (name: RegExp) => page.getByRole('button', { name })
const game = () => useChessStore.getState().local

test('a stored game continues to checkmate, and the next level is played with the other colour', async () => {
  // White mates with the next move, the queen from h5 to f7. Columns and rows count from 0 at the
  // upper left, so h5 is (7, 3) and f7 is (5, 1).
  const moves = ['e2e4', 'e7e5', 'f1c4', 'b8c6', 'd1h5', 'g8f6']
  useChessStore.getState().saveLocal({ ...newBotGame(3, 'w'), moves, undos: 1 })
  await renderBotGame('resume=1')
  await tapSquare(7, 3)
  await tapSquare(5, 1)
  await button(/^(ادامه|Continue)$/).click()
  expect(useChessStore.getState()).toMatchObject({ beaten: 3, local: null })
  await expect.element(page.getByText(/سطح ۴ باز شد|Level 4 is open/)).toBeVisible()
  await expect.element(page.getByText(/برگرداندن: ۱|1 take-back/)).toBeVisible()
  await button(/^(سطح بعد|Next level)$/).click()
  // The user now has Black, so the one move is the computer's opening.
  await expect.poll(() => game()?.moves.length).toBe(1)
  expect(game()).toMatchObject({ level: 4, colour: 'b', undos: 0 })
})

test('moves can be made by keyboard alone, and the computer’s replies are announced', async () => {
  await renderBotGame('level=1&colour=w')
  const spoken = page.getByRole('status').filter({ hasText: /^(سیاه|Black): / })
  const moves = page.getByRole('group', { name: /^(حرکت‌های شما|Your moves)$/ })
  for (const [move, count] of [
    [/^(پیاده از e2 به e4|Pawn e2 to e4)$/, 2],
    [/^(اسب از g1 به f3|Knight g1 to f3)$/, 4],
  ] as const) {
    await expect.element(moves.getByRole('button', { name: move })).toBeInTheDocument()
    // Goes on until the focused element has the move's text. A move that Tab can't reach would
    // keep this running until the test times out.
    while (!move.test(document.activeElement!.textContent)) await userEvent.keyboard('{Tab}')
    // The board highlights the focused move for sighted users.
    expect(document.querySelectorAll('.chess-target.chess-chosen')).toHaveLength(1)
    await userEvent.keyboard('{Enter}')
    // Counts both sides: 2 after the first move and its reply, 4 after the second.
    await expect.poll(() => game()?.moves.length).toBe(count)
    await expect.element(spoken).toBeInTheDocument()
    await expect.element(moves).toHaveFocus()
  }
})

test('the computer replies, a hint shows an arrow, and undo takes back both moves', async () => {
  await renderBotGame('level=1&colour=w')
  // From e2 to e4, with White at the bottom.
  await tapSquare(4, 6)
  await tapSquare(4, 4)
  await expect.poll(() => game()?.moves.length).toBe(2)
  await button(/^(راهنما|Hint)/).click()
  await expect.poll(() => game()?.hints).toBe(1)
  expect(document.querySelector('.chess-arrow')).not.toBeNull()
  await button(/^(برگرداندن|Take back)$/).click()
  // Undo empties the moves but keeps the count of hints, which the result sheet reports later.
  await expect.poll(game).toMatchObject({ moves: [], undos: 1, hints: 1 })
})

test('an unfinished game stays until the first move of a new one, and the computer replies even if its engine fails once', async () => {
  useChessStore.getState().saveLocal({ ...newBotGame(3, 'w'), moves: ['d2d4', 'd7d5'], startedAt: 1 })
  // Lives outside the class, so a worker created after the failure works too.
  let fails = true
  class WeakWorker extends Worker {
    override postMessage(message: unknown): void {
      // The first message is never sent and raises an error event instead. Later ones go through.
      if (fails) this.dispatchEvent(new Event('error'))
      else super.postMessage(message)
      fails = false
    }
  }
  vi.stubGlobal('Worker', WeakWorker)
  onTestFinished(() => void vi.unstubAllGlobals())
  await renderBotGame('level=1&colour=w')
  await expect.element(page.getByRole('img', { name: /^(شطرنج|Chess)$/ })).toBeVisible()
  // Opening a new game has not replaced the stored one yet. The move below does that.
  expect(game()).toMatchObject({ level: 3 })
  await tapSquare(4, 6)
  await tapSquare(4, 4)
  await expect.poll(game).toMatchObject({ level: 1, moves: { length: 2 } })
})

// The numbers are the width and height of the screen and the least side of the board, in pixels.
test.each([
  ['small phone', 360, 568, 336],
  ['split screen', 360, 395, 325],
  ['phone in landscape', 640, 312, 288],
  ['tablet in landscape', 1280, 800, 460],
])('on a %s, the board is large and entirely in view', async (_, width, height, least) => {
  await page.viewport(width, height)
  await renderBotGame('level=1&colour=w')
  const board = page.getByRole('img', { name: /^(شطرنج|Chess)$/ })
  await expect.element(board).toBeVisible()
  // Measured again at each call, because the board's position changes while the page scrolls.
  const box = () => board.element().getBoundingClientRect()
  // The table scrolls there in the next frame.
  await expect.poll(() => Math.min(box().x, box().y, width - box().right, height - box().bottom)).toBeGreaterThanOrEqual(8)
  expect(Math.min(box().width, box().height)).toBeGreaterThanOrEqual(least)
})
