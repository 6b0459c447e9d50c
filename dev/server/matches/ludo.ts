import { LUDO_HOME } from '#/games/board/ludo/ludoGrid'
import { type LudoResult, moveLudoPawn, rollLudo } from '#/games/board/ludo/ludoRules'
import { isLudoOver, type LudoState, ludoSeatToMove, newLudoGame } from '#/games/board/ludo/ludoState'
import { pickHousePawn } from '#/games/board/ludo/pickHousePawn'
import type { Rules, Turn } from './rules'

const turn = (action: string, pawn: number | null, { state, events }: LudoResult): Turn<LudoState> | null =>
  events.length ? { board: state, step: { action, pawn, events } } : null

const roll = (board: LudoState) => (board.dice === null ? turn('roll', null, rollLudo(board)) : null)
const move = (board: LudoState, pawn: number) => turn('move', pawn, moveLudoPawn(board, pawn))

export const ludo: Rules<LudoState> = {
  seats: (game) => (game === 'monch' ? [3, 0, 1, 2] : [3, 1]),
  path: 'ludo',
  turnMs: 15_000,
  begin: newLudoGame,
  turn: (board) => (isLudoOver(board) ? null : ludoSeatToMove(board)),
  actions: { roll, move: (board, { pawn }) => move(board, Number(pawn)) },
  play: (board) => (roll(board) ?? move(board, pickHousePawn(board) ?? 0))!,
  places: ({ ranking, seats }) => [...ranking, ...seats.filter((seat) => !ranking.includes(seat))],
  view: (board) => ({
    seats: board.seats,
    turn: ludoSeatToMove(board),
    dice: board.dice,
    six_streak: board.sixStreak,
    progress: board.progress,
    ranking: board.ranking,
  }),
  live: ({ cfg, seats, progress }, userOf) => ({
    pawns: cfg.pawns,
    home: seats.map((seat) => ({ user_id: userOf(seat), n: progress[seat]!.filter((at) => at === LUDO_HOME).length })),
  }),
}
