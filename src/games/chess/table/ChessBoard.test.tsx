/*
 * Drives the rendered board with touches in a browser, and checks which moves it reports, which
 * pieces it shows and how it describes them. A shared helper renders the board, translates square
 * names to cells on the screen and collects the reported moves. It only records them: the position
 * changes when a test calls `make`, which also renders again. Several taps and drags in one test
 * therefore start from the same position.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { swipe } from '#/ui/kit/taps/finger.testing'
import '#/ui/theme.css'
import { Board, START_FEN } from '../rules/board'
import type { ColorLetter } from '../rules/pieces'
import { squareIndex, toIndex64 } from '../rules/squares'
import { touchSquare } from './boardFinger.testing'
import { ChessBoard } from './ChessBoard'

/** Renders a board that is 320 px wide, for real touches. */
async function renderBoard(fen: string, interactive: ColorLetter | null = 'w', orientation: ColorLetter = 'w') {
  const played: string[] = []
  const board = new Board(fen)
  // The same board object is passed on each render and changed in place, so `version` is the prop
  // that shows a new position.
  const draw = (version: number) => (
    <div dir="rtl" style={{ width: 320, margin: 20 }}>
      <ChessBoard
        board={board}
        version={String(version)}
        interactive={interactive}
        orientation={orientation}
        onMove={(uci) => played.push(uci)}
        ariaLabel="board"
      />
    </div>
  )
  const { rerender } = await render(draw(0))
  const field = page.getByRole('img', { name: 'board' }).element()
  /** Column and row on the screen. */
  const cellOf = (square: string) => {
    // For e2 this is 12, which is column 4 and row 6 with White at the bottom, or column 3 and row
    // 1 with Black at the bottom.
    const at = toIndex64(squareIndex(square))
    return orientation === 'w' ? ([at & 7, 7 - (at >> 3)] as const) : ([7 - (at & 7), at >> 3] as const)
  }
  return {
    played,
    field,
    async tap(square: string) {
      const finger = await touchSquare(field, ...cellOf(square))
      await finger.lift()
    },
    async drag(from: string, to: string) {
      const finger = await touchSquare(field, ...cellOf(from))
      // A square is 40 px wide, an eighth of 320. From e2 to e4 the finger moves by 0 and -80.
      const [right, down] = cellOf(to).map((cell, i) => (cell - cellOf(from)[i]!) * 40)
      // Stops halfway, so that the drag consists of two movements instead of one jump.
      await finger.move(right! / 2, down! / 2)
      await finger.move(right!, down!)
      await finger.lift()
    },
    /** The id of the piece that is shown on a square. */
    on(square: string): string | undefined {
      const [column, row] = cellOf(square)
      // A piece is found by its position alone, so this text must match the inline style exactly.
      // With White at the bottom, g1 is "translate(600%, 700%)".
      const cell = `translate(${column * 100}%, ${row * 100}%)`
      return [...field.querySelectorAll<HTMLElement>('[data-piece]')].find(({ style }) => style.transform === cell)?.dataset.piece
    },
    make(uci: string) {
      // Bypasses the touch handling, so `played` gets no entry for this move.
      board.make(board.parseUci(uci))
      return rerender(draw(board.plies))
    },
    targets: () => field.querySelectorAll('.chess-target').length,
  }
}

test('the first tap selects a piece, the second moves it, and a drag does both', async () => {
  const board = await renderBoard(START_FEN)
  await board.tap('g1')
  // The knight can go to f3 and h3.
  await expect.poll(board.targets).toBe(2)
  // The knight can't reach g5, so this tap drops the selection and reports nothing.
  await board.tap('g5')
  await expect.poll(board.targets).toBe(0)
  await board.tap('g1')
  await board.tap('f3')
  await board.drag('e2', 'e4')
  // Neither this drag nor the next tap may add a move: the rook is blocked by its own pawn on a2,
  // and e7 belongs to Black.
  await board.drag('a1', 'a4')
  await board.tap('e7')
  await expect.poll(() => board.played).toEqual(['g1f3', 'e2e4'])
})

test('a tap that slips onto the next square selects the piece and moves nothing', async () => {
  const { field, targets, played } = await renderBoard(START_FEN)
  // 2 px below the upper edge of e2.
  const finger = await touchSquare(field, 4, 5.55)
  // Ends 7 px inside e3. The two targets are e3 and e4, which shows that the pawn on e2 was
  // selected, and a slip this short must not count as a drag.
  await finger.move(0, -9)
  await finger.lift()
  await expect.poll(targets).toBe(2)
  expect(played).toEqual([])
})

test('Black plays on a rotated board, and a spectator can’t move anything', async () => {
  const black = await renderBoard(START_FEN.replace(' w ', ' b '), 'b', 'b')
  await black.drag('b8', 'c6')
  await expect.poll(() => black.played).toEqual(['b8c6'])
  // Removes the first board, as the name "board" would otherwise match two images.
  document.body.replaceChildren()
  const watched = await renderBoard(START_FEN, null)
  await watched.drag('e2', 'e4')
  await watched.tap('e2')
  expect([watched.played, watched.targets()]).toEqual([[], 0])
})

test('a swipe on the board scrolls the page, unless the user plays on it', async () => {
  const board = new Board()
  // Renders two small scrolling pages, the first with a handler for moves and the second without
  // one.
  await render(
    [() => {}, undefined].map((onMove) => (
      <div key={String(onMove)} data-testid="page" style={{ width: 200, height: 200, overflow: 'auto' }}>
        <ChessBoard board={board} version="" onMove={onMove} />
        <div style={{ height: 400 }} />
      </div>
    )),
  )
  const [played, watched] = page.getByTestId('page').elements()
  await swipe(played!, -80, 100)
  await swipe(watched!, -80, 100)
  // Waiting for the watched page first gives a scroll time to happen before the other page is
  // expected to be still at 0.
  await expect.poll(() => watched!.scrollTop).toBeGreaterThan(0)
  expect(played!.scrollTop).toBe(0)
})

test('a pawn on the last rank offers the choice of a piece, which can be cancelled', async () => {
  const board = await renderBoard('4k3/P7/8/8/8/8/8/4K3 w - - 0 1')
  await board.drag('a7', 'a8')
  await expect.element(page.getByRole('button', { name: 'q', exact: true })).toBeVisible()
  // A tap outside the choice closes it. The pawn stays on a7, and the final list shows that the
  // cancelled move was never reported.
  await board.tap('e4')
  await expect.element(page.getByRole('button', { name: 'q', exact: true })).not.toBeInTheDocument()
  expect(board.on('a7')).toBeDefined()
  await board.tap('a7')
  await board.tap('a8')
  // The chosen piece becomes the fifth letter of the reported move.
  await page.getByRole('button', { name: 'n', exact: true }).click()
  expect(board.played).toEqual(['a7a8n'])
})

test('a move animates the same pieces, and removes captured ones', async () => {
  const board = await renderBoard('4k3/8/8/8/8/8/r7/R3K2R w KQ - 0 1')
  // Remembers the ids before the moves, to prove that castling moves the existing king and rook
  // instead of creating new ones.
  const [king, rook, taken] = [board.on('e1'), board.on('h1'), board.on('a2')]
  await board.make('e1g1')
  expect([board.on('g1'), board.on('f1')]).toEqual([king, rook])
  // Black's rook captures the one on a1, so the piece found there must now have the id from a2.
  await board.make('a2a1')
  expect(board.on('a1')).toBe(taken)
  // Four of the five pieces remain. The count is polled, so the captured one may stay on the page
  // for a moment.
  await expect.poll(() => board.field.querySelectorAll('.chess-piece').length).toBe(4)
})

test('screen readers get a description of all pieces', async () => {
  // The expected sentences are English, so the locale is set and its texts are loaded before the
  // board is rendered.
  setLocale('en')
  await loadTexts()
  await renderBoard('r3k2r/pp6/8/8/8/8/1P6/4K3 w - - 0 1')
  const moves = page.getByRole('group', { name: 'Your moves' })
  await expect.element(moves).toBeInTheDocument()
  // White comes first, and the kinds run from king to pawn. Kinds that a side doesn't have are
  // left out, and pieces of one kind share a single entry, like the two rooks.
  expect([...moves.element().querySelectorAll('p')].map(({ textContent }) => textContent)).toEqual([
    'White: King e1, Pawn b2.',
    'Black: King e8, Rook a8 h8, Pawn a7 b7.',
  ])
})
