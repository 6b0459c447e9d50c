/*
 * Checks the helpers of the chess table: clock texts, move notation, material, piece identity, the
 * settings store and the opening of bot games. The expected values pin down the edge cases, such
 * as rounding, limits and special moves. The last two tests share `useChessStore`, where changes
 * stay from one to the next, so they set the level or game that they rely on.
 */
import { expect, test } from 'vitest'
import { translate } from '#/core/i18n/translate'
import { openBotGame } from '../bot/openBotGame'
import { Board, START_FEN } from '../rules/board'
import { type BoardPiece, boardPieces, matchPieceIds } from './boardPieces'
import { useChessStore } from './chessSettingsStore'
import { clockText, dailyClockText } from './clockText'
import { materialFromFen } from './material'
import { figurineSan, sanSoundKind } from './san'

test('a clock shows tenths near the end, and rounds full seconds up', () => {
  // 19,999 ms is cut to 19.9, so tenths never show more time than is left. From 20,000 ms on,
  // seconds are rounded up: 20,001 ms gives 0:21.
  const shown = [-5, 0, 19_999, 20_000, 20_001, 60_000, 3_599_001, 3_600_000].map((ms) => clockText(ms, 'en'))
  expect(shown).toEqual(['0.0', '0.0', '19.9', '0:20', '0:21', '1:00', '1:00:00', '1:00:00'])
  expect(clockText(83_000, 'fa')).toBe('۱:۲۳')

  const t = ((key, values) => translate('en', key, values)) as Parameters<typeof dailyClockText>[1]
  // 59 minutes and 1 second become 60 minutes, because hours are shown only from a full hour on.
  const daily = [1, 59 * 60_000 + 1000, 60 * 60_000, 25 * 3_600_000].map((ms) => dailyClockText(ms, t, 'en'))
  expect(daily).toEqual(['1 min', '60 min', '1 hour', '25 hours'])
})

// A move can fit several sounds, and these rows fix which one wins: mate before promotion and
// capture, and promotion before capture.
test.each([
  ['exd8=Q#', 'mate', 'exd8=♕#'],
  ['O-O+', 'check', 'O-O+'],
  ['O-O-O', 'castle', 'O-O-O'],
  ['bxa1=N', 'promote', 'bxa1=♘'],
  ['Nxe5', 'capture', '♘xe5'],
  ['Qe7', 'move', '♕e7'],
  ['b4', 'move', 'b4'],
])('%s has the sound "%s" and is shown as %s', (san, sound, text) => {
  expect([sanSoundKind(san), figurineSan(san)]).toEqual([sound, text])
})

test('material counts the pieces on the board, and those missing from a full set as captured', () => {
  expect(materialFromFen(START_FEN)).toEqual({ w: 39, b: 39, takenByW: [], takenByB: [] })
  // White has a second queen instead of a pawn. Black has lost a rook and two pawns.
  const { w, b, takenByW, takenByB } = materialFromFen('rnbqkbn1/pppppp2/8/8/8/8/PPPPPPP1/RNBQKBNQ w - - 0 1')
  // White: 39 + 9 for the second queen − 5 for a rook − 1 for a pawn = 42. Black: 39 − 5 − 2 = 32.
  expect([w, b]).toEqual([42, 32])
  expect([takenByW, takenByB]).toEqual([
    ['r', 'p', 'p'],
    ['r', 'p'],
  ])
})

/** Returns the pieces that were moved, added and removed by some moves. */
function playMoves(fen: string, ...moves: string[]) {
  const board = new Board(fen)
  // Matching against an empty list gives each piece a new id. Only the positions before and after
  // all moves are compared, not those between.
  const before = matchPieceIds([], boardPieces(board)).pieces
  for (const uci of moves) board.make(board.parseUci(uci))
  const { pieces, removed } = matchPieceIds(before, boardPieces(board))
  const name = ({ c, k }: BoardPiece) => c + k
  const from = (piece: BoardPiece) => before.find(({ id }) => id === piece.id)
  return {
    slid: pieces.filter((piece) => from(piece) && from(piece)!.sq !== piece.sq).map(name),
    came: pieces.filter((piece) => !from(piece)).map(name),
    gone: removed.map(name),
  }
}

test('pieces keep their identity from position to position', () => {
  expect(playMoves('4k3/8/8/8/8/8/8/R3K2R w KQ - 0 1', 'e1g1')).toEqual({ slid: ['wr', 'wk'], came: [], gone: [] })
  expect(playMoves('4k3/8/8/3pP3/8/8/8/4K3 w - d6 0 1', 'e5d6')).toEqual({ slid: ['wp'], came: [], gone: ['bp'] })
  // There was no white queen before, so the promoted one gets a new id, and the pawn counts as
  // removed, like the captured rook.
  expect(playMoves('3r1k2/4P3/8/8/8/8/8/4K3 w - - 0 1', 'e7d8q')).toEqual({ slid: [], came: ['wq'], gone: ['wp', 'br'] })
  // The unmoved pawn keeps its id, although another one has moved.
  expect(playMoves(START_FEN, 'e2e4', 'e7e5', 'g1f3').slid).toEqual(['wn', 'wp', 'bp'])
})

test('levels stay in their range, and the highest beaten one never decreases', () => {
  const { setLevel, beat, saveLocal } = useChessStore.getState()
  setLevel(14)
  beat(5)
  beat(3)
  expect(useChessStore.getState()).toMatchObject({ level: 10, beaten: 5 })
  setLevel(0)
  expect(useChessStore.getState().level).toBe(1)
  // Leaves no stored game, because the next test first expects `resume=1` to open one without
  // moves.
  saveLocal(null)
})

test('an address opens a new game with its level and colour, or the stored game', () => {
  const open = (query: string) => openBotGame(new URLSearchParams(query))
  useChessStore.getState().setLevel(4)
  // Numbers out of range are clamped, while 0 and text fall back to the stored level 4.
  expect(['15', '-3', '0', 'x'].map((level) => open(`level=${level}`).level)).toEqual([10, 1, 4, 4])
  expect(open('colour=b')).toMatchObject({ level: 4, colour: 'b', moves: [] })
  expect(open('resume=1').moves).toEqual([])
  const waiting = { ...open('level=7&colour=w'), moves: ['e2e4'] }
  useChessStore.getState().saveLocal(waiting)
  expect(open('resume=1')).toEqual(waiting)
  expect(open('level=2').moves).toEqual([])
})
