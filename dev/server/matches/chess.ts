import { chooseEngineMove } from '#/games/chess/engine/chooseEngineMove'
import { Searcher } from '#/games/chess/engine/searcher'
import type { ChessMatch } from '#/games/chess/online/chessApi'
import { START_FEN } from '#/games/chess/rules/board'
import { GameLine } from '#/games/chess/rules/gameLine'
import { BLACK, WHITE } from '#/games/chess/rules/pieces'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { mulberry32 } from '#/lib/mulberry32'
import { act } from './act'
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

const toMove = ({ moves }: ChessTable): number => moves.length % 2
const isOpening = ({ moves }: ChessTable): boolean => moves.length < 2
const lineOf = ({ moves }: ChessTable): GameLine => new GameLine(START_FEN, moves)
const winFor = (seat: number): '1-0' | '0-1' => (seat === 0 ? '1-0' : '0-1')
const end = (table: ChessTable, result: Verdict['result'], reason: string): ChessTable => ({
  ...table,
  offer: null,
  verdict: { result, reason },
})

function deadline(table: ChessTable): number | null {
  if (table.verdict) return null
  const left = isOpening(table) && table.tc !== 'daily' ? FIRST_MOVE_MS : table.clock[toMove(table)]!
  return table.countedAt + left
}

/** The clocks as of now. */
function count(table: ChessTable, now: number): ChessTable {
  if (isOpening(table)) return table
  const clock: [number, number] = [...table.clock]
  clock[toMove(table)]! -= now - table.countedAt
  return { ...table, clock, countedAt: now }
}

function move(table: ChessTable, uci: string, now: number, version: number): Turn<ChessTable> | null {
  const seat = toMove(table)
  const line = lineOf(table)
  const san = line.play(uci)
  if (san === null) return null
  const { clock } = count(table, now)
  const { start, bonus } = TIMES[table.tc]!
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
    board: judged.over ? end(moved, judged.result, judged.reason) : moved,
    step: { kind: 'move', uci, san, clock: moved.clock },
  }
}

function offer(table: ChessTable, seat: number, now: number): Turn<ChessTable> | null {
  if (table.offer?.seat === seat) return { board: table, step: null }
  if (table.offer) return accept(table)
  if (isOpening(table) || table.offers[seat]! >= MAX_OFFERS) return null
  const counted = count(table, now)
  const offers: [number, number] = [...table.offers]
  offers[seat]!++
  return { board: { ...counted, offers, offer: { seat, at: now } }, step: { kind: 'offer', clock: counted.clock } }
}

const accept = (table: ChessTable): Turn<ChessTable> => ({ board: end(table, '1/2-1/2', 'agreed'), step: null })

function decline(table: ChessTable, now: number): Turn<ChessTable> {
  const counted = count(table, now)
  return { board: { ...counted, offer: null }, step: { kind: 'decline', clock: counted.clock } }
}

/** The time of the side to move is up. */
function runOut(table: ChessTable): ChessTable {
  if (isOpening(table)) return end(table, '*', 'aborted')
  const other = 1 - toMove(table)
  if (table.tc === 'daily') return end(table, winFor(other), 'timeout')
  const canMate = lineOf(table).board.canMate(other === 0 ? WHITE : BLACK)
  return canMate ? end(table, winFor(other), 'flag') : end(table, '1/2-1/2', 'flag_material')
}

/** How long a resident thinks: less in a known opening, and never until their time runs out. */
function paceOf(table: ChessTable): number {
  const [least, most] = { bullet: [600, 2200], blitz: [1500, 7000], rapid: [2500, 14_000], daily: [20_000, 90_000] }[table.tc]!
  const random = mulberry32(table.seed + table.moves.length)()
  const pace = least! + (most! - least!) * random ** 2
  return Math.min(table.moves.length < 8 ? pace / 2 : pace, table.clock[toMove(table)]! / 12)
}

let searcher: Searcher | undefined

function houseMove(table: ChessTable, now: number, version: number): Turn<ChessTable> {
  searcher ??= new Searcher(12)
  const { board } = lineOf(table)
  const random = mulberry32(table.seed + table.moves.length * 31)
  return move(table, board.uci(chooseEngineMove(searcher, board, table.level, table.moves, random).move), now, version)!
}

/** A resident offers a draw once in a long, balanced game. */
function isDull(table: ChessTable, seat: number): boolean {
  return !table.offer && table.offers[seat] === 0 && table.moves.length >= 60 && Math.abs(lineOf(table).board.mg) < 80
}

/** A resident accepts a draw in a worse or quiet position. */
function houseAnswer(table: ChessTable, seat: number, now: number): Turn<ChessTable> {
  const { mg } = lineOf(table).board
  const ahead = seat === 0 ? mg : -mg
  return ahead < -150 || (table.moves.length > 60 && ahead < 80) ? accept(table) : decline(table, now)
}

const boardOf = ({ moves, clock, tc, offer: open, offers, verdict }: ChessTable) => ({
  board: { moves, clock, tc, draw_offer: open?.seat ?? null, offers, verdict },
})

export const chess: Rules<ChessTable> = {
  seats: () => [0, 1],
  mixes: true,
  path: 'chess',
  turnMs: 0,
  begin: (_, seed, { now, settings }) => {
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
  turn: (table) => (table.verdict ? null : toMove(table)),
  actions: {
    play: act({ uci: 'text', version: 'number' }, (table: ChessTable, { uci, version: seen }, { seat, now, version }) =>
      // If the same move arrives again through the other channel, the board has already changed.
      seat === toMove(table) && seen >= table.movedIn ? move(table, uci, now, version) : null,
    ),
    draw: act({ answer: 'text' }, (table: ChessTable, { answer }, { seat, now }) => {
      if (answer === 'offer') return offer(table, seat, now)
      if (!table.offer || table.offer.seat === seat) return null
      return answer === 'accept' ? accept(table) : decline(table, now)
    }),
    abort: act({}, (table: ChessTable, _, { seat }) =>
      table.moves.length <= seat ? { board: end(table, '*', 'aborted'), step: null } : null,
    ),
    leave: act({}, (table: ChessTable, _, { seat }) => ({ board: end(table, winFor(1 - seat), 'resign'), step: null })),
  },
  reply: (action, [row]) => (action === 'play' ? { row } : {}),
  spoken: ['play', 'draw', 'abort', 'leave'],
  away: { away: 'flag', 'out?': 'flag' },
  play: (table) => ({ board: table, step: null }),
  anytime: {
    deadline,
    pass(table, now, { isBot, version }) {
      const seat = toMove(table)
      const other = table.offer ? 1 - table.offer.seat : seat
      const answersAt = table.offer && isBot(other) ? table.offer.at + ANSWER_MS : Number.POSITIVE_INFINITY
      const movesAt = isBot(seat) ? table.countedAt + paceOf(table) : Number.POSITIVE_INFINITY
      const endsAt = deadline(table)!
      const at = Math.min(answersAt, movesAt, endsAt)
      if (at > now) return null
      if (at === answersAt) return { ...houseAnswer(table, other, at), seat: other, at }
      if (at === movesAt) return { ...((isDull(table, seat) && offer(table, seat, at)) || houseMove(table, at, version)), seat, at }
      return { board: runOut(table), step: null, seat, at }
    },
    event: 'chess.move',
    news: ({ offer: open, verdict, countedAt }, row, { version, deadline_at, presence }) => ({
      version,
      row,
      deadline_at,
      presence,
      verdict,
      draw_offer: open?.seat ?? null,
      turn_at: countedAt,
    }),
  },
  places: ({ verdict }) => (verdict?.result === '*' ? [] : verdict?.result === '0-1' ? [1, 0] : [0, 1]),
  isDrawn: ({ verdict }) => verdict?.result === '1/2-1/2',
  view: (table): Sent<ChessMatch, GameMatch> => ({ ...boardOf(table), coins_now: true }),
  since: boardOf,
}
