import { pickHousePawn } from '#/games/ludo/bot/pickHousePawn'
import type { LudoMatchPlayer } from '#/games/ludo/online/ludoCalls'
import { LUDO_HOME } from '#/games/ludo/rules/ludoGrid'
import { type LudoResult, moveLudoPawn, rollLudo } from '#/games/ludo/rules/ludoRules'
import { isLast, isLudoOver, type LudoState, ludoSeatToMove, newLudoGame } from '#/games/ludo/rules/ludoState'
import type { MatchPlayer } from '#/games/platform/match/gameMatch'
import { defineAct } from './defineAct'
import type { Rules, Sent, Turn } from './rules'

/** The board, the number of captures by seat, and which seats were last at some point. Older tables have neither of the latter. */
type Table = LudoState & { kills?: number[]; trailed?: number[] }

const NOBODY = [0, 0, 0, 0]

function createTurn(table: Table, action: string, pawn: number | null, { state, events }: LudoResult): Turn<Table> | null {
  if (!events.length) return null
  const kills = (table.kills ?? NOBODY).map(
    (count, seat) => count + events.filter((event) => event.t === 'capture' && event.seat === seat).length,
  )
  const trailed = state.seats.filter((seat) => table.trailed?.includes(seat) || isLast(state, seat))
  return {
    board: { ...state, kills, trailed },
    step: { action, pawn, events: events.map((event) => (event.t === 'capture' ? { ...event, coins: 0 } : event)) },
  }
}

const rollDice = (table: Table) => (table.dice === null ? createTurn(table, 'roll', null, rollLudo(table)) : null)
const movePawn = (table: Table, pawn: number) => createTurn(table, 'move', pawn, moveLudoPawn(table, pawn))

export const ludo: Rules<Table> = {
  seats: (game) => (game === 'monch' ? [3, 0, 1, 2] : [3, 1]),
  path: 'ludo',
  turnMs: 15_000,
  startBoard: (seats, seed) => ({ ...newLudoGame(seats, seed), kills: NOBODY }),
  seatToPlay: (board) => (isLudoOver(board) ? null : ludoSeatToMove(board)),
  actions: {
    roll: defineAct({ version: 'number' }, rollDice),
    move: defineAct({ version: 'number', pawn: 'number' }, (board, { pawn }) => movePawn(board, pawn)),
  },
  replyFields: (_, steps) => ({ steps }),
  spoken: ['roll', 'move', 'leave'],
  away: { away: 'flag', 'out?': 'flag' },
  playBotMove: (board) => (rollDice(board) ?? movePawn(board, pickHousePawn(board) ?? 0))!,
  playerView: ({ kills }, seat, { isBot, left }): Sent<LudoMatchPlayer, MatchPlayer> => ({
    bot: isBot,
    state: left ? 'forfeit' : 'playing',
    kills: kills?.[seat] ?? 0,
    coins: 0,
  }),
  isPlaced: ({ ranking }, seat) => ranking.includes(seat),
  ownView: ({ ranking }, seat, left) => ({ seat, state: left ? 'forfeit' : ranking.includes(seat) ? 'done' : 'playing' }),
  finalPlaces: ({ ranking, seats }) => [...ranking, ...seats.filter((seat) => !ranking.includes(seat))],
  matchView: (board) => ({
    board: {
      seats: board.seats,
      turn: ludoSeatToMove(board),
      dice: board.dice,
      six_streak: board.sixStreak,
      progress: board.progress,
      ranking: board.ranking,
    },
  }),
  achievements: ({ trailed, seats }, seat, won, steps) => {
    const back = won && trailed?.includes(seat) ? 1 : 0
    const events = (steps as { events?: { t: string; seat?: number }[] }[]).flatMap((step) => step.events ?? [])
    return {
      'ludo.comeback': back,
      ...(seats.length === 4 && { 'ludo4.comeback': back }),
      'dice.six': events.filter((event) => event.t === 'burn' && event.seat === seat).length,
    }
  },
  tableView: ({ cfg, seats, progress }, userOf) => ({
    pawns: cfg.pawns,
    home: seats.map((seat) => ({ user_id: userOf(seat), n: progress[seat]!.filter((at) => at === LUDO_HOME).length })),
  }),
}
