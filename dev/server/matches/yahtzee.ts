/*
 * Runs a two-seat Yahtzee match in which both players go through their rounds at the same time,
 * each against their own deadline. Throws and filled boxes, whether made by a person, the computer
 * or a lapsed deadline, pass through applyChange, which renews the deadline and schedules the
 * computer's next move. Steps driven by time come from nextEvent, one per call, so a caller
 * repeats it until it returns null. Boards are replaced rather than altered.
 */
import type { GameMatch, MatchOutcome, MatchPlayer } from '#/games/platform/match/gameMatch'
import { bestBox } from '#/games/yahtzee/advice/yahtzeeAdvice'
import { botMove } from '#/games/yahtzee/bot/botMove'
import type { YahtzeeGameMatch, YahtzeeMatchPlayer, YahtzeeResultRow } from '#/games/yahtzee/online/yahtzeeWire'
import { YAHTZEE_BOXES } from '#/games/yahtzee/rules/yahtzeeScore'
import { duelPrize, maskRival, newYahtzeeSeat, placeFor, ROUNDS, throwFor, type YahtzeeSeat } from '#/games/yahtzee/rules/yahtzeeSeat'
import { mulberry32 } from '#/lib/mulberry32'
import { Failure } from '../route'
import { defineAct } from './defineAct'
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
/**
 * Number of rounds that may be shown to the rival: seats in rounds 4 and 2 give 2, and a finished
 * match opens everything.
 */
const shownOf = (board: YahtzeeBoard) => (isDone(board) ? ROUNDS : Math.min(...board.seats.map(({ player }) => player.round)))

/** The board after a throw or a filled box; null when that isn't allowed. */
function applyChange(board: YahtzeeBoard, seat: number, changed: YahtzeeSeat | null, at: number, what: string): Turn<YahtzeeBoard> | null {
  if (!changed) return null
  const { round } = changed.player
  // Filling a box raises the round, while a throw leaves it. Only a new round gets a fresh
  // deadline, so throwing again never buys time.
  const begins = round > board.seats[seat]!.player.round
  const endsAt = round >= ROUNDS ? null : begins ? at + ROUND_MS : changed.player.endsAt
  const player = { ...changed.player, endsAt }
  // Seeded from the position, so the same board gives the same pause. Adding the seat keeps the
  // two seats from sharing one seed in equal positions.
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
  // A late or repeated request for an earlier round must not be spent on the current one.
  if (round !== own.player.round) throw new Failure(409, 'stale_round')
  return own
}

/** The computer's action in a seat. */
function playBotStep(board: YahtzeeBoard, seat: number, at: number): Turn<YahtzeeBoard> | null {
  const own = board.seats[seat]!
  const move = botMove(own, BOT_SKILL, mulberry32(board.seed + at))
  return 'box' in move
    ? applyChange(board, seat, placeFor(own, move.box), at, 'scored')
    : applyChange(board, seat, throwFor(own, board.seed, move.held), at, 'rolled')
}

/** Fills the best box for a player whose time ran out, after a throw if there was none. */
function playTimedOut(board: YahtzeeBoard, seat: number, at: number): Turn<YahtzeeBoard> | null {
  const own = board.seats[seat]!
  // Without dice, a first throw is made with nothing held, because a box can only be filled from
  // dice.
  const thrown = own.dice ? own : throwFor(own, board.seed, [])!
  return applyChange(board, seat, placeFor(thrown, bestBox(thrown.player.card, thrown.dice!), true), at, 'lapsed')
}

/**
 * Dice are left out here: ownView adds them for their owner, and playerView sends only how many
 * are held.
 */
const wirePlayer = ({ round, rolls, card, yb, total, log, endsAt }: YahtzeeSeat['player']) => ({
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
  startBoard: (seats, seed, { now }) => {
    const seat = newYahtzeeSeat(null)
    // Both seats start from this one object, so a change must replace a seat and never write into
    // it.
    const ready = { ...seat, player: { ...seat.player, endsAt: now + ROUND_MS } }
    return { seed, seats: seats.map(() => ready), next: seats.map(() => now + 3000), left: [] }
  },
  // Both play at once, so the match waits for the player who is behind.
  seatToPlay: (board) => {
    const [first, second] = board.seats.map(({ player }) => player.round) as [number, number]
    // Equal rounds name seat 0; rounds 3 and 2 name seat 1.
    return isDone(board) ? null : first <= second ? 0 : 1
  },
  waitsFor: ({ seats }, seat) => seats[seat]!.player.round < ROUNDS,
  actions: {
    roll: defineAct({ round: 'number', held: 'flag[]' }, (board: YahtzeeBoard, { round, held }, { seat, now }) =>
      applyChange(board, seat, throwFor(seatFor(board, round, seat), board.seed, held), now, 'rolled'),
    ),
    score: defineAct({ round: 'number', box: 'text' }, (board: YahtzeeBoard, data, { seat, now }) => {
      // An unknown box name ends in null before the round is even compared.
      const box = YAHTZEE_BOXES.find((name) => name === data.box)
      return box ? applyChange(board, seat, placeFor(seatFor(board, data.round, seat), box), now, 'scored') : null
    }),
    leave: defineAct({}, (board: YahtzeeBoard, _, { seat }) => ({
      board: { ...board, left: [...board.left, seat] },
      step: { action: 'left' },
    })),
  },
  spoken: [],
  // Computer moves come from nextEvent, so this hook leaves the board alone.
  playBotMove: (board) => ({ board, step: null }),
  anytime: {
    // A finished player has no deadline and counts as infinity, which leaves the minimum to the
    // one still playing.
    deadline: ({ seats }) => Math.min(...seats.map(({ player }) => player.endsAt ?? Number.POSITIVE_INFINITY)),
    nextEvent: (board, now, { isBot }) => {
      // Finished seats drop out through the empty array. Computer seats are due at their planned
      // move, people at their deadline.
      const due = board.seats.flatMap(({ player }, seat) =>
        player.round >= ROUNDS ? [] : { seat, at: isBot(seat) ? board.next[seat]! : player.endsAt! },
      )
      const first = due.sort((a, b) => a.at - b.at)[0]
      if (isDone(board) || !first || first.at > now) return null
      // The step is played at its due time, not at now. A deadline at 75 seconds that is noticed
      // at 90 still starts a round ending at 150.
      const turn = (isBot(first.seat) ? playBotStep : playTimedOut)(board, first.seat, first.at)
      return turn && { ...turn, ...first }
    },
    event: 'match.yahtzee',
    eventData: (_, { seat, action }, { version, card }) => ({ what: action, seat, version, match: card() }),
  },
  finalPlaces: ({ seats, left }) => {
    const [first, second] = seats.map(({ player }) => player.total) as [number, number]
    // A seat that left comes last whatever the totals. Equal totals give seat order, and isDrawn
    // tells that case apart.
    return left.includes(0) || (!left.length && second > first) ? [1, 0] : [0, 1]
  },
  isDrawn: ({ seats, left }) => !left.length && seats[0]!.player.total === seats[1]!.player.total,
  resultFields: ({ seats, left }, seat): Sent<YahtzeeResultRow, MatchOutcome> => {
    const { outcome, coins } = duelPrize(seats[seat]!.player, seats[1 - seat]!.player)
    if (!left.length) return { seat, outcome, coins }
    // Leaving replaces the prize computed from the scores with fixed amounts.
    return left.includes(seat) ? { seat, outcome: 'lose', coins: 0, xp: 0 } : { seat, outcome: 'win', coins: 40 }
  },
  matchView: (board): Sent<Pick<YahtzeeGameMatch, 'shown'>, GameMatch> => ({ shown: shownOf(board) }),
  playerView: (board, seat): Sent<YahtzeeMatchPlayer, MatchPlayer> => {
    // The mask applies whoever is looking; the owner's full state travels through ownView.
    const player = maskRival(board.seats[seat]!.player, shownOf(board))
    return { ...wirePlayer(player), held: player.heldCount, forfeit: board.left.includes(seat) }
  },
  ownView: ({ seats }, seat) => {
    const { player, dice, held } = seats[seat]!
    return { seat, ...wirePlayer(player), dice, held }
  },
}
