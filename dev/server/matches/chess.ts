/*
 * Runs an online chess game as a series of tables, where each accepted action or event yields a
 * new table instead of changing the old one. The position isn't stored; `lineOf` rebuilds it from
 * the move list when a rule needs it. Players act through `actions`, while `nextEvent` supplies
 * whatever falls due by time: a resident's move or answer, or the end of the game. The clocks
 * don't tick either: `clock` holds as of `countedAt`, and `updateClocks` charges the elapsed time
 * to the side to move.
 */
import { chooseEngineMove } from '#/games/chess/engine/chooseEngineMove'
import { Searcher } from '#/games/chess/engine/searcher'
import type { ChessMatch } from '#/games/chess/online/chessApi'
import { START_FEN } from '#/games/chess/rules/board'
import { GameLine } from '#/games/chess/rules/gameLine'
import { BLACK, WHITE } from '#/games/chess/rules/pieces'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { mulberry32 } from '#/lib/mulberry32'
import { defineAct } from './defineAct'
import type { Rules, Sent, Turn } from './rules'

/** Initial time and increment per move, in ms. In a daily game, every move restores the full time. */
const TIMES: Record<string, { start: number; bonus: number }> = {
  bullet: { start: 60_000, bonus: 0 },
  blitz: { start: 180_000, bonus: 2000 },
  rapid: { start: 600_000, bonus: 0 },
  daily: { start: 24 * 3_600_000, bonus: 0 },
}
export const isTimeControl = (tc: unknown): tc is string => typeof tc === 'string' && Object.hasOwn(TIMES, tc)

/** Time for each side's first move. No clock runs before both have made it. */
const FIRST_MOVE_MS = 30_000
const MAX_OFFERS = 3
const ANSWER_MS = 2500

interface Verdict {
  result: '1-0' | '0-1' | '1/2-1/2' | '*'
  reason: string
}

export interface ChessTable {
  tc: string
  /** In UCI notation, from the standard position. */
  moves: string[]
  /** Time left for each side when it was last counted. */
  clock: [number, number]
  countedAt: number
  offer: { seat: number; at: number } | null
  offers: [number, number]
  verdict: Verdict | null
  /** The match's version after the last move. */
  movedIn: number
  /** Skill of the computer player, and the seed of its choices. */
  level: number
  seed: number
}

const seatToMove = ({ moves }: ChessTable): number => moves.length % 2
const isOpening = ({ moves }: ChessTable): boolean => moves.length < 2
const lineOf = ({ moves }: ChessTable): GameLine => new GameLine(START_FEN, moves)
const winFor = (seat: number): '1-0' | '0-1' => (seat === 0 ? '1-0' : '0-1')
const endGame = (table: ChessTable, result: Verdict['result'], reason: string): ChessTable => ({
  ...table,
  offer: null,
  verdict: { result, reason },
})

/**
 * When the side to move runs out of time, or null after the end. In blitz, the first two moves get
 * 30 seconds each; after that, 180,000 ms left at `countedAt` 1,000,000 gives 1,180,000.
 */
function deadline(table: ChessTable): number | null {
  if (table.verdict) return null
  const left = isOpening(table) && table.tc !== 'daily' ? FIRST_MOVE_MS : table.clock[seatToMove(table)]!
  return table.countedAt + left
}

/** The clocks as of now. */
function updateClocks(table: ChessTable, now: number): ChessTable {
  if (isOpening(table)) return table
  const clock: [number, number] = [...table.clock]
  clock[seatToMove(table)]! -= now - table.countedAt
  return { ...table, clock, countedAt: now }
}

function playMove(table: ChessTable, uci: string, now: number, version: number): Turn<ChessTable> | null {
  const seat = seatToMove(table)
  const line = lineOf(table)
  const san = line.play(uci)
  if (san === null) return null
  const { clock } = updateClocks(table, now)
  const { start, bonus } = TIMES[table.tc]!
  // During the opening, `clock` is still the old table's own array. Its values stay the same,
  // because a daily clock then already holds `start` and the increment is skipped.
  if (table.tc === 'daily') clock[seat] = start
  else if (!isOpening(table)) clock[seat]! += bonus
  const moved: ChessTable = {
    ...table,
    moves: [...table.moves, uci],
    clock: [...clock],
    countedAt: now,
    movedIn: version + 1,
    // Moving declines the opponent's offer.
    offer: table.offer?.seat === seat ? table.offer : null,
  }
  const judged = line.board.verdict()
  return {
    board: judged.over ? endGame(moved, judged.result, judged.reason) : moved,
    step: { kind: 'move', uci, san, clock: moved.clock },
  }
}

/**
 * The order of the checks matters. A repeated offer succeeds without counting again, and offering
 * while the opponent's offer is open accepts it, even with no offers left.
 */
function offerDraw(table: ChessTable, seat: number, now: number): Turn<ChessTable> | null {
  if (table.offer?.seat === seat) return { board: table, step: null }
  if (table.offer) return acceptDraw(table)
  if (isOpening(table) || table.offers[seat]! >= MAX_OFFERS) return null
  const counted = updateClocks(table, now)
  const offers: [number, number] = [...table.offers]
  offers[seat]!++
  return { board: { ...counted, offers, offer: { seat, at: now } }, step: { kind: 'offer', clock: counted.clock } }
}

const acceptDraw = (table: ChessTable): Turn<ChessTable> => ({ board: endGame(table, '1/2-1/2', 'agreed'), step: null })

function declineDraw(table: ChessTable, now: number): Turn<ChessTable> {
  const counted = updateClocks(table, now)
  return { board: { ...counted, offer: null }, step: { kind: 'decline', clock: counted.clock } }
}

/** The time of the side to move is up. */
function endByTime(table: ChessTable): ChessTable {
  if (isOpening(table)) return endGame(table, '*', 'aborted')
  const other = 1 - seatToMove(table)
  if (table.tc === 'daily') return endGame(table, winFor(other), 'timeout')
  // A player can't win on time with too little material to mate, so the game is drawn instead.
  const canMate = lineOf(table).board.canMate(other === 0 ? WHITE : BLACK)
  return canMate ? endGame(table, winFor(other), 'flag') : endGame(table, '1/2-1/2', 'flag_material')
}

/** How long a resident thinks: less in a known opening, and never until their time runs out. */
function paceOf(table: ChessTable): number {
  const [least, most] = { bullet: [600, 2200], blitz: [1500, 7000], rapid: [2500, 14_000], daily: [20_000, 90_000] }[table.tc]!
  // The seed depends only on the game and the number of moves, so every call for the same position
  // draws the same number. `nextEvent` relies on this, since it works out the time anew on each
  // call.
  const random = mulberry32(table.seed + table.moves.length)()
  // Squaring favours short times: in rapid, a random 0.5 gives 2500 + 11,500 × 0.25 = 5375 ms,
  // which is halved during the first eight moves.
  const pace = least! + (most! - least!) * random ** 2
  return Math.min(table.moves.length < 8 ? pace / 2 : pace, table.clock[seatToMove(table)]! / 12)
}

let searcher: Searcher | undefined

function botMove(table: ChessTable, now: number, version: number): Turn<ChessTable> {
  searcher ??= new Searcher(12)
  const { board } = lineOf(table)
  const random = mulberry32(table.seed + table.moves.length * 31)
  return playMove(table, board.uci(chooseEngineMove(searcher, board, table.level, table.moves, random).move), now, version)!
}

/** A resident offers a draw once in a long, balanced game. */
function shouldOfferDraw(table: ChessTable, seat: number): boolean {
  return !table.offer && table.offers[seat] === 0 && table.moves.length >= 60 && Math.abs(lineOf(table).board.mg) < 80
}

/** A resident accepts a draw in a worse or quiet position. */
function answerDrawOffer(table: ChessTable, seat: number, now: number): Turn<ChessTable> {
  const { mg } = lineOf(table).board
  // Turns the sign for black: with `mg` at 200, seat 1 gets −200, which is below −150, so they
  // accept.
  const ahead = seat === 0 ? mg : -mg
  return ahead < -150 || (table.moves.length > 60 && ahead < 80) ? acceptDraw(table) : declineDraw(table, now)
}

/**
 * Only the fields named here go out, so `seed` and `level`, which shape a resident's choices, stay
 * on the server.
 */
const boardOf = ({ moves, clock, tc, offer: open, offers, verdict }: ChessTable) => ({
  board: { moves, clock, tc, draw_offer: open?.seat ?? null, offers, verdict },
})

export const chess: Rules<ChessTable> = {
  seats: () => [0, 1],
  mixes: true,
  path: 'chess',
  turnMs: 0,
  // An unknown time control becomes blitz. The seed sets a skill from 2 to 4: seed 7 gives 2 + 7 %
  // 3 = 3.
  startBoard: (_, seed, { now, settings }) => {
    const tc = isTimeControl(settings.tc) ? settings.tc : 'blitz'
    const { start } = TIMES[tc]!
    return {
      tc,
      moves: [],
      clock: [start, start],
      countedAt: now,
      offer: null,
      offers: [0, 0],
      verdict: null,
      movedIn: 0,
      level: 2 + (seed % 3),
      seed,
    }
  },
  seatToPlay: (table) => (table.verdict ? null : seatToMove(table)),
  actions: {
    play: defineAct({ uci: 'text', version: 'number' }, (table: ChessTable, { uci, version: seen }, { seat, now, version }) =>
      // If the same move arrives again through the other channel, the board has already changed.
      seat === seatToMove(table) && seen >= table.movedIn ? playMove(table, uci, now, version) : null,
    ),
    draw: defineAct({ answer: 'text' }, (table: ChessTable, { answer }, { seat, now }) => {
      if (answer === 'offer') return offerDraw(table, seat, now)
      if (!table.offer || table.offer.seat === seat) return null
      return answer === 'accept' ? acceptDraw(table) : declineDraw(table, now)
    }),
    abort: defineAct({}, (table: ChessTable, _, { seat }) =>
      table.moves.length <= seat ? { board: endGame(table, '*', 'aborted'), step: null } : null,
    ),
    leave: defineAct({}, (table: ChessTable, _, { seat }) => ({ board: endGame(table, winFor(1 - seat), 'resign'), step: null })),
  },
  replyFields: (action, [row]) => (action === 'play' ? { row } : {}),
  spoken: ['play', 'draw', 'abort', 'leave'],
  away: { away: 'flag', 'out?': 'flag' },
  // Residents move through `nextEvent`, at their own pace, so nothing happens here.
  playBotMove: (table) => ({ board: table, step: null }),
  anytime: {
    deadline,
    // Returns the earliest event that is due, or null. It needs a table without a verdict, and a
    // caller that repeats the call with the new table until null comes back or the game ends, as
    // one stretch of time can hold several events.
    nextEvent(table, now, { isBot, version }) {
      const seat = seatToMove(table)
      const other = table.offer ? 1 - table.offer.seat : seat
      const answersAt = table.offer && isBot(other) ? table.offer.at + ANSWER_MS : Number.POSITIVE_INFINITY
      const movesAt = isBot(seat) ? table.countedAt + paceOf(table) : Number.POSITIVE_INFINITY
      const endsAt = deadline(table)!
      const at = Math.min(answersAt, movesAt, endsAt)
      if (at > now) return null
      // Events carry the time at which they were due, not `now`, so a late call charges the clocks
      // as if it had been on time.
      if (at === answersAt) return { ...answerDrawOffer(table, other, at), seat: other, at }
      // An offer doesn't replace the move. It sets `countedAt` to this moment, so the move follows
      // after another full pace, and the raised count in `offers` prevents a second offer.
      if (at === movesAt)
        return { ...((shouldOfferDraw(table, seat) && offerDraw(table, seat, at)) || botMove(table, at, version)), seat, at }
      return { board: endByTime(table), step: null, seat, at }
    },
    event: 'chess.move',
    eventData: ({ offer: open, verdict, countedAt }, row, { version, deadline_at, presence }) => ({
      version,
      row,
      deadline_at,
      presence,
      verdict,
      draw_offer: open?.seat ?? null,
      turn_at: countedAt,
    }),
  },
  // The winner's seat comes first, and an aborted game has no places. A draw gives the same order
  // as a win for white, so `isDrawn` has to tell them apart.
  finalPlaces: ({ verdict }) => (verdict?.result === '*' ? [] : verdict?.result === '0-1' ? [1, 0] : [0, 1]),
  isDrawn: ({ verdict }) => verdict?.result === '1/2-1/2',
  matchView: (table, pays): Sent<ChessMatch, GameMatch> => ({ ...boardOf(table), coins_now: pays }),
  changesView: boardOf,
}
