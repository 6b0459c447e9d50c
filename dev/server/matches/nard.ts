/*
 * Runs nard matches on the server by turning player actions, timeouts and computer turns into a
 * new table plus a step of events. Player actions other than leaving pass the checks in
 * defineNardAct, while nextEvent acts for the computer and for players who are out of time. Both
 * paths call the rule functions and hand the result to applyResult, which carries the match on to
 * the next decision, restarts its clock and moves the dice seed on.
 */
import { botShouldDouble, botTakes, type NardLevel, nardBotMove } from '#/games/nard/bot/nardBot'
import { type NardSide, otherNardSide } from '#/games/nard/rules/nardBoard'
import {
  canDouble,
  NardError,
  type NardEvent,
  type NardResult,
  type NardState,
  nardCommit,
  nardDouble,
  nardDrop,
  nardNextGame,
  nardOpening,
  nardResign,
  nardRoll,
  nardTake,
  newNardMatch,
} from '#/games/nard/rules/nardMatch'
import type { NardStep } from '#/games/nard/rules/nardMoves'
import { bumpNardStat, type NardStats, noNardStats } from '#/games/nard/rules/nardStats'
import { clamp } from '#/lib/clamp'
import { mulberry32 } from '#/lib/mulberry32'
import type { Taken, Takes } from '../fields'
import { Failure } from '../route'
import { type Act, defineAct } from './defineAct'
import type { Rules, Turn } from './rules'

const TURN_MS = 60_000

interface NardTable {
  nard: NardState
  stats: NardStats
  /** When the current decision began, and how long the computer waits before it decides. */
  since: number
  lookMs: number
  /** Seed of the next dice. */
  seed: number
}

type Told = NardEvent | { t: 'next' }

/** The side that has to decide. */
const sideToDecide = ({ phase, turn, offer }: NardState): NardSide => (phase === 'cube' && offer !== null ? otherNardSide(offer) : turn)

/** How long players watch each event. */
const WATCHED_MS: Partial<Record<Told['t'], number>> = { opening: 1900, roll: 900, blocked: 1400, next: 3500 }

function countStats(stats: NardStats, events: readonly Told[]): NardStats {
  let counted = stats
  for (const event of events) {
    if (event.t === 'roll' && event.dice[0] === event.dice[1]) counted = bumpNardStat(counted, 'doubles', event.side)
    if (event.t === 'step' && event.step.hit) counted = bumpNardStat(counted, 'hits', event.side)
  }
  // A turn counts once however many steps it has. A roll alone doesn't count, so rolling and then
  // playing in two actions still makes one turn.
  const turn = events.find(({ t }) => t === 'step' || t === 'blocked')
  return turn && 'side' in turn ? bumpNardStat(counted, 'turns', turn.side) : counted
}

/** The table after an action, up to the next decision. The next game begins by itself. */
function applyResult(table: NardTable, action: string, done: (rollDie: () => number) => NardResult, now: number): Turn<NardTable> {
  // The same seed gives the same dice, so each result stores seed + 1 for the next action.
  const random = mulberry32(table.seed)
  const rollDie = () => 1 + Math.floor(random() * 6)
  let { state, events } = done(rollDie)
  const told: Told[] = [...events]
  // Nobody decides anything in these two phases, so they are passed here. If the opening throw
  // leaves the phase at 'opening', the loop throws again; 'over' ends it.
  while (state.phase === 'gameover' || state.phase === 'opening') {
    if (state.phase === 'gameover') {
      state = nardNextGame(state)
      told.push({ t: 'next' })
    }
    ;({ state, events } = nardOpening(state, rollDie(), rollDie()))
    told.push(...events)
  }
  // Gives players time to watch before the computer acts. After a dropped double, 'next' and one
  // 'opening' make 3500 + 1900 = 5400, so lookMs falls between 6500 and 8400. Events without an
  // entry add nothing.
  const watched = told.reduce((ms, { t }) => ms + (WATCHED_MS[t] ?? 0), 0)
  const board = {
    nard: state,
    stats: countStats(table.stats, told),
    since: now,
    lookMs: 1100 + watched + random() * 1900,
    seed: table.seed + 1,
  }
  return { board, step: { action, events: told } }
}

/** Throws and moves like the bot; also for a player whose time ran out. */
const playBotMove = (state: NardState, level: NardLevel) => nardCommit(state, nardBotMove(state.board, state.turn, state.dice, level))

/**
 * Never offers a double. A player who still has to roll gets the roll and the move in one result,
 * so their absence costs one timeout instead of two.
 */
function playTimedOut(state: NardState, die: () => number): NardResult {
  if (state.phase === 'cube')
    return botTakes(state.board, sideToDecide(state)) ? nardTake(state, sideToDecide(state)) : nardDrop(state, sideToDecide(state))
  if (state.phase === 'move') return playBotMove(state, 'normal')
  const rolled = nardRoll(state, die(), die())
  if (rolled.state.phase !== 'move') return rolled
  const moved = playBotMove(rolled.state, 'normal')
  return { state: moved.state, events: [...rolled.events, ...moved.events] }
}

/**
 * Takes one decision per call: after a roll that allows a move, the move waits for the next call
 * and its own lookMs.
 */
function playBotTurn(state: NardState, die: () => number): NardResult {
  if (state.phase === 'move') return playBotMove(state, 'hard')
  if (state.phase === 'cube') return playTimedOut(state, die)
  const doubles = canDouble(state, state.turn) && botShouldDouble(state.board, state.turn)
  return doubles ? nardDouble(state, state.turn) : nardRoll(state, die(), die())
}

function defineNardAct<const T extends Takes>(
  action: string,
  takes: T,
  run: (state: NardState, data: Taken<T>, seat: NardSide, die: () => number) => NardResult,
): Act<NardTable> {
  return defineAct({ ...takes, version: 'number' }, (table, data, { seat, now, version }) => {
    // Checked before the seat, so an action sent for an earlier position is reported as stale even
    // if the turn has passed on since.
    if (data.version !== version) throw new Failure(409, 'stale_turn')
    if (sideToDecide(table.nard) !== seat) throw new Failure(409, 'not_your_turn')
    try {
      return applyResult(table, action, (die) => run(table.nard, data as unknown as Taken<T>, seat, die), now)
    } catch (error) {
      // Broken game rules become a 422 with the rule's code; other errors pass through unchanged.
      throw error instanceof NardError ? new Failure(422, error.code) : error
    }
  })
}

const STEP = { from: 'number', to: 'number', die: 'number' } as const

const CUBE = { double: nardDouble, take: nardTake, drop: nardDrop }
/**
 * Object.hasOwn rather than `in`, which would also accept inherited names such as 'toString'.
 */
const isCubeDeed = (what: string): what is keyof typeof CUBE => Object.hasOwn(CUBE, what)

export const nard: Rules<NardTable> = {
  seats: () => [0, 1],
  mixes: true,
  path: 'nard',
  turnMs: TURN_MS,
  startBoard: (_, seed, { now, settings }) => {
    // A missing, unreadable or zero length becomes 3; others are rounded and kept within 1 to 7,
    // so 12 gives 7 and -2 gives 1.
    const target = clamp(Math.round(Number(settings.to)) || 3, 1, 7)
    return { nard: newNardMatch(target), stats: noNardStats(), since: now, lookMs: 0, seed }
  },
  seatToPlay: ({ nard: state }) => (state.phase === 'over' ? null : sideToDecide(state)),
  actions: {
    roll: defineNardAct('roll', {}, (state, _, __, die) => nardRoll(state, die(), die())),
    play: defineNardAct('play', { steps: [STEP] }, (state, { steps }) => nardCommit(state, steps as NardStep[])),
    cube: defineNardAct('cube', { what: 'text' }, (state, { what }, seat) => {
      if (!isCubeDeed(what)) throw new Failure(422, 'unknown')
      return CUBE[what](state, seat)
    }),
    leave: defineAct({}, (table: NardTable, _, { seat, now }) =>
      applyResult(table, 'leave', () => nardResign(table.nard, seat === 1 ? 1 : 0), now),
    ),
  },
  spoken: ['leave'],
  away: { away: 'flag' },
  // Changes nothing, because the computer's turns come from nextEvent, which can make them wait.
  playBotMove: (table) => ({ board: table, step: null }),
  anytime: {
    deadline: ({ nard: { phase }, since }) => (phase === 'over' ? null : since + TURN_MS),
    nextEvent(table, now, { isBot }) {
      const { nard: state, since, lookMs } = table
      const seat = sideToDecide(state)
      // The opening needs no decision, so it is due at once and dated to the start of the table.
      if (state.phase === 'opening') return { ...applyResult(table, 'open', () => ({ state, events: [] }), since), seat: 0, at: since }
      const house = isBot(seat)
      const at = since + (house ? lookMs : TURN_MS)
      if (at > now) return null
      // Passes at instead of now, so the next decision starts when this one was due. If both
      // players are away from 0 and now is 150000, turns fall at 60000 and 120000, and the next
      // one isn't due until 180000.
      const turn = applyResult(table, house ? 'house' : 'auto', (die) => (house ? playBotTurn : playTimedOut)(state, die), at)
      return { ...turn, seat, at }
    },
    event: 'nard.turn',
    eventData: ({ nard: state }, row, { version, deadline_at, presence }) => ({ version, row, state, deadline_at, presence }),
  },
  finalPlaces: ({ nard: { match } }) => (match.score[0] > match.score[1] ? [0, 1] : [1, 0]),
  resultFields: () => ({ coins: 0 }),
  // Leaves out the seed, from which the next dice could be worked out.
  matchView: ({ nard: state, stats }) => ({ nard: state, stats }),
  ownView: (_, seat) => ({ seat }),
}
