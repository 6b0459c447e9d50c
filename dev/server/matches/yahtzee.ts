import type { GameMatch, MatchOutcome, MatchPlayer } from '#/games/platform/match/gameMatch'
import { botMove } from '#/games/yahtzee/botMove'
import { bestBox } from '#/games/yahtzee/yahtzeeAdvice'
import type { YahtzeeGameMatch, YahtzeeMatchPlayer, YahtzeeResultRow } from '#/games/yahtzee/yahtzeeMatch'
import { YAHTZEE_BOXES } from '#/games/yahtzee/yahtzeeScore'
import { duelPrize, maskRival, newYahtzeeSeat, placeFor, ROUNDS, throwFor, type YahtzeeSeat } from '#/games/yahtzee/yahtzeeSeat'
import { mulberry32 } from '#/lib/mulberry32'
import { Failure } from '../route'
import { act } from './act'
import type { Rules, Sent, Turn } from './rules'

/** Time for a whole round. */
const ROUND_MS = 75_000
const BOT_SKILL = 0.7

interface YahtzeeBoard {
  /** Seed of both players' dice. */
  seed: number
  /** By seat number. */
  seats: YahtzeeSeat[]
  /** When the computer acts next in each of its seats. */
  next: number[]
  /** Seats that gave up. */
  left: number[]
}

const isDone = ({ seats, left }: YahtzeeBoard) => left.length > 0 || seats.every(({ player }) => player.round >= ROUNDS)
const shownOf = (board: YahtzeeBoard) => (isDone(board) ? ROUNDS : Math.min(...board.seats.map(({ player }) => player.round)))

/** The board after a throw or a filled box; null when that isn't allowed. */
function put(board: YahtzeeBoard, seat: number, changed: YahtzeeSeat | null, at: number, what: string): Turn<YahtzeeBoard> | null {
  if (!changed) return null
  const { round } = changed.player
  const begins = round > board.seats[seat]!.player.round
  const endsAt = round >= ROUNDS ? null : begins ? at + ROUND_MS : changed.player.endsAt
  const player = { ...changed.player, endsAt }
  const random = mulberry32(board.seed + round * 31 + player.rolls * 7 + seat)
  return {
    board: {
      ...board,
      seats: board.seats.with(seat, { ...changed, player }),
      // People look at their dice, and longer at the card.
      next: board.next.with(seat, at + (begins ? 2200 : 1500) + random() * 2600),
    },
    step: { action: what },
  }
}

const seatFor = (board: YahtzeeBoard, round: number, seat: number): YahtzeeSeat => {
  const own = board.seats[seat]!
  if (round !== own.player.round) throw new Failure(409, 'stale_round')
  return own
}

/** The computer's action in a seat. */
function houseStep(board: YahtzeeBoard, seat: number, at: number): Turn<YahtzeeBoard> | null {
  const own = board.seats[seat]!
  const move = botMove(own, BOT_SKILL, mulberry32(board.seed + at))
  return 'box' in move
    ? put(board, seat, placeFor(own, move.box), at, 'scored')
    : put(board, seat, throwFor(own, board.seed, move.held), at, 'rolled')
}

/** Fills the best box for a player whose time ran out, after a throw if there was none. */
function lapse(board: YahtzeeBoard, seat: number, at: number): Turn<YahtzeeBoard> | null {
  const own = board.seats[seat]!
  const thrown = own.dice ? own : throwFor(own, board.seed, [])!
  return put(board, seat, placeFor(thrown, bestBox(thrown.player.card, thrown.dice!), true), at, 'lapsed')
}

const wire = ({ round, rolls, card, yb, total, log, endsAt }: YahtzeeSeat['player']) => ({
  round,
  rolls,
  card,
  yb,
  total,
  log,
  ends_at: endsAt,
})

export const yahtzee: Rules<YahtzeeBoard> = {
  seats: () => [0, 1],
  path: 'yahtzee',
  turnMs: ROUND_MS,
  begin: (seats, seed, { now }) => {
    const seat = newYahtzeeSeat(null)
    const ready = { ...seat, player: { ...seat.player, endsAt: now + ROUND_MS } }
    return { seed, seats: seats.map(() => ready), next: seats.map(() => now + 3000), left: [] }
  },
  // Both play at once, so the match waits for the player who is behind.
  turn: (board) => {
    const [first, second] = board.seats.map(({ player }) => player.round) as [number, number]
    return isDone(board) ? null : first <= second ? 0 : 1
  },
  waitsFor: ({ seats }, seat) => seats[seat]!.player.round < ROUNDS,
  actions: {
    roll: act({ round: 'number', held: 'flag[]' }, (board: YahtzeeBoard, { round, held }, { seat, now }) =>
      put(board, seat, throwFor(seatFor(board, round, seat), board.seed, held), now, 'rolled'),
    ),
    score: act({ round: 'number', box: 'text' }, (board: YahtzeeBoard, data, { seat, now }) => {
      const box = YAHTZEE_BOXES.find((one) => one === data.box)
      return box ? put(board, seat, placeFor(seatFor(board, data.round, seat), box), now, 'scored') : null
    }),
    leave: act({}, (board: YahtzeeBoard, _, { seat }) => ({ board: { ...board, left: [...board.left, seat] }, step: { action: 'left' } })),
  },
  spoken: [],
  play: (board) => ({ board, step: null }),
  anytime: {
    deadline: ({ seats }) => Math.min(...seats.map(({ player }) => player.endsAt ?? Number.POSITIVE_INFINITY)),
    pass: (board, now, { isBot }) => {
      const due = board.seats.flatMap(({ player }, seat) =>
        player.round >= ROUNDS ? [] : { seat, at: isBot(seat) ? board.next[seat]! : player.endsAt! },
      )
      const first = due.sort((a, b) => a.at - b.at)[0]
      if (isDone(board) || !first || first.at > now) return null
      const turn = (isBot(first.seat) ? houseStep : lapse)(board, first.seat, first.at)
      return turn && { ...turn, ...first }
    },
    event: 'match.yahtzee',
    news: (_, { seat, action }, { version, card }) => ({ what: action, seat, version, match: card() }),
  },
  places: ({ seats, left }) => {
    const [first, second] = seats.map(({ player }) => player.total) as [number, number]
    return left.includes(0) || (!left.length && second > first) ? [1, 0] : [0, 1]
  },
  isDrawn: ({ seats, left }) => !left.length && seats[0]!.player.total === seats[1]!.player.total,
  pays: ({ seats, left }, seat): Sent<YahtzeeResultRow, MatchOutcome> => {
    const { outcome, coins } = duelPrize(seats[seat]!.player, seats[1 - seat]!.player)
    if (!left.length) return { seat, outcome, coins }
    return left.includes(seat) ? { seat, outcome: 'lose', coins: 0, xp: 0 } : { seat, outcome: 'win', coins: 40 }
  },
  view: (board): Sent<Pick<YahtzeeGameMatch, 'shown'>, GameMatch> => ({ shown: shownOf(board) }),
  player: (board, seat): Sent<YahtzeeMatchPlayer, MatchPlayer> => {
    const player = maskRival(board.seats[seat]!.player, shownOf(board))
    return { ...wire(player), held: player.heldCount, forfeit: board.left.includes(seat) }
  },
  own: ({ seats }, seat) => {
    const { player, dice, held } = seats[seat]!
    return { seat, ...wire(player), dice, held }
  },
}
