/*
 * Runs an online football match, in which two sides take turns at shooting a disc. Each shot is
 * simulated at once and in full; `turnAt` then keeps the next turn from starting until the players
 * have seen it. Shots and leaving come in through `actions`, while `nextEvent` supplies what time
 * brings: a resident's shot, a missed turn or the final whistle. All of these return a new table
 * and a step with the visible state after it. A `turn` of null marks a finished match, and from
 * then on there is no deadline and no further event.
 */
import { footballMatchPoints } from '#/core/rules/cups'
import { normalizeMinutes } from '#/games/football/footballStore'
import { normalizeKit } from '#/games/football/kit'
import { FOOTBALL_CATALOGUE, type FootballKit } from '#/games/football/kitCatalogue'
import type { FootballGameMatch, FootballPlayer, FootballResultRow } from '#/games/football/match/footballWire'
import { pickBotShot, type Shot } from '#/games/football/practice/pickBotShot'
import {
  applyShotLocally,
  type FootballState,
  MAX_MISSES,
  newFootballState,
  otherSide,
  sideOfSeat,
} from '#/games/football/rules/footballState'
import { FORMATIONS, type Formation, normalizeFormation } from '#/games/football/rules/formations'
import { impulseToVector } from '#/games/football/rules/impulse'
import { FRAME_SIZE } from '#/games/football/rules/simulateShot'
import { PHYSICS } from '#/games/football/rules/stepWorld'
import { BALL, type FootballSide } from '#/games/football/rules/world'
import type { GameMatch, MatchOutcome, MatchPlayer } from '#/games/platform/match/gameMatch'
import { mulberry32 } from '#/lib/mulberry32'
import { Failure } from '../route'
import { defineAct } from './defineAct'
import type { Rules, Sent, Turn } from './rules'

const TURN_MS = 12_000
/** Time for both players to see their opponent first. */
const BEGINS_AFTER_MS = 4500
const FRAME_MS = 1000 / 120
/** How long a goal is celebrated before the next turn begins. */
const GOAL_MS = 3200
const COINS_PER_GOAL = 5

export interface FootballTable {
  state: FootballState
  kits: Record<FootballSide, FootballKit>
  startedAt: number
  endsAt: number
  /** Start of the turn. Until then, the last shot is still being shown. */
  turnAt: number
  /** The side that left the match. */
  left: FootballSide | null
  seed: number
}

const visibleState = ({ engine, formations, ...state }: FootballState) => state
const finishState = (state: FootballState): FootballState => ({ ...state, turn: null, phase: 'finished' })
/**
 * Every step has the same basic fields, with null where they don't apply; `more` overrides them.
 */
const createStep = (kind: string, state: FootballState, more: object = {}) => ({
  kind,
  disc: null,
  ix: null,
  iy: null,
  goal: null,
  ...more,
  after: visibleState(state),
})

function playShot(table: FootballTable, side: FootballSide, { disc, ix, iy }: Shot, at: number): Turn<FootballTable> {
  const { state, turn, goal } = applyShotLocally(table.state, side, disc, ix, iy)
  // `frames` is one flat list, with `FRAME_SIZE` numbers per frame. A shot of 240 frames takes 240
  // × 1000 / 120 = 2000 ms, and 5200 ms with a goal.
  const turnAt = at + (turn.frames.length / FRAME_SIZE) * FRAME_MS + (goal ? GOAL_MS : 0)
  // A shot that was under way when the time ran out still counts.
  const shown = turnAt >= table.endsAt ? finishState(state) : state
  return { board: { ...table, state: shown, turnAt }, step: createStep('shot', shown, { disc, ix, iy, goal }) }
}

function forfeitMatch(table: FootballTable, side: FootballSide): Turn<FootballTable> {
  const state = finishState(table.state)
  return { board: { ...table, state, left: side }, step: createStep('forfeit', state) }
}

function missTurn(table: FootballTable, side: FootballSide, at: number): Turn<FootballTable> {
  const { state } = table
  const counted: FootballState = {
    ...state,
    timeouts: { ...state.timeouts, [side]: state.timeouts[side] + 1 },
    misses: { ...state.misses, [side]: state.misses[side] + 1 },
    turns: state.turns + 1,
    turn: otherSide(side),
  }
  if (counted.misses[side] >= MAX_MISSES) return forfeitMatch({ ...table, state: counted }, side)
  // The next turn starts when the missed one ran out, even if the server noticed later.
  return { board: { ...table, state: counted, turnAt: at }, step: createStep('timeout', counted) }
}

function blowWhistle(table: FootballTable): Turn<FootballTable> {
  const state = finishState(table.state)
  return { board: { ...table, state }, step: createStep('end', state) }
}

/** Parses a shot of a request; null if it isn't possible. */
function readShot({ disc, ix, iy }: Shot): Shot | null {
  if (![disc, ix, iy].every(Number.isInteger)) return null
  const shot = { disc, ix, iy }
  const { x, y } = impulseToVector(shot.ix, shot.iy)
  const speed = Math.hypot(x, y)
  // Discs are numbered 0 to 4 within a side. A shot needs some speed, but not more than the
  // physics allows.
  return shot.disc >= 0 && shot.disc < 5 && speed > 0 && speed <= PHYSICS.maxImpulse ? shot : null
}

/** Rates the ball's position after a shot: goals first, then closeness to the opponent's goal. */
function rateShot(table: FootballTable, side: FootballSide, { disc, ix, iy }: Shot): number {
  const { state, goal } = applyShotLocally(table.state, side, disc, ix, iy)
  if (goal) return goal === side ? 10 : -10
  const [x, y] = state.bodies[BALL]!
  // Side a plays towards greater x, side b towards 0. For a, a ball at 1.2, 0.7 is worth 1.2 − 0.2
  // / 2 = 1.1, well below the 10 of a goal.
  return (side === 'a' ? x : 1.6 - x) - Math.abs(y - 0.5) / 2
}

/** A resident compares a few shots and takes the best, so they see most chances but not all. */
function chooseBotShot(table: FootballTable, side: FootballSide): Shot {
  const random = mulberry32(table.seed + table.state.turns * 31)
  // Three to seven shots, the same number for the whole match: seed 7 gives 3 + 7 % 5 = 5.
  const shots = Array.from({ length: 3 + (table.seed % 5) }, () => pickBotShot(table.state.bodies, side, 'fair', random)!)
  const worths = shots.map((shot) => rateShot(table, side, shot))
  return shots[worths.indexOf(Math.max(...worths))]!
}

/**
 * Between 1.2 and 3.8 seconds into the turn, well within its 12. The random number depends on the
 * seed and the turn count alone, so each call for the same turn gives the same time.
 */
const botShootsAt = ({ seed, state, turnAt }: FootballTable) => turnAt + 1200 + mulberry32(seed + state.turns)() * 2600

const pickFrom = <T>(list: readonly T[], random: () => number): T => list[Math.floor(random() * list.length)]!

/** A resident's colours and formation. */
function botSettings(seed: number): Record<string, unknown> {
  const random = mulberry32(seed)
  const formation = pickFrom(Object.keys(FORMATIONS), random)
  return { formation, club: pickFrom(FOOTBALL_CATALOGUE.club, random), disc: pickFrom(FOOTBALL_CATALOGUE.disc, random) }
}

/**
 * A turn that would outlast the match ends with it: `turnAt` 100,000 and `endsAt` 105,000 give
 * 105,000 instead of 112,000. Null when the match is over.
 */
const deadline = ({ state, turnAt, endsAt }: FootballTable): number | null =>
  state.turn && Math.max(turnAt, Math.min(turnAt + TURN_MS, endsAt))

export const football: Rules<FootballTable> = {
  seats: () => [0, 1],
  mixes: true,
  path: 'football',
  turnMs: TURN_MS,
  startBoard(_, seed, { now, settings, players = [] }) {
    // Residents get settings drawn from the seed, with the seat added so that each side has its
    // own draw. A player who isn't listed becomes `{}`, which is left to the normalizing
    // functions.
    const [a = {}, b = {}] = players.map((player, seat) => (player.isBot ? botSettings(seed + seat) : player.settings))
    const formations: Record<FootballSide, Formation> = { a: normalizeFormation(a.formation), b: normalizeFormation(b.formation) }
    const startedAt = now + BEGINS_AFTER_MS
    return {
      state: newFootballState('a', formations),
      kits: { a: normalizeKit(a), b: normalizeKit(b) },
      startedAt,
      endsAt: startedAt + normalizeMinutes(settings.minutes) * 60_000,
      turnAt: startedAt,
      left: null,
      seed,
    }
  },
  seatToPlay: ({ state }) => (state.turn === null ? null : state.turn === 'a' ? 0 : 1),
  actions: {
    shot: defineAct(
      { disc: 'number', ix: 'number', iy: 'number', version: 'number' },
      (table: FootballTable, data, { seat, now, version }) => {
        // The shot arrived again through the other channel, or was aimed at other positions.
        if (data.version !== version) throw new Failure(409, 'stale_turn')
        const side = sideOfSeat(seat)
        // The version was compared first, so a shot that arrives twice is refused as stale and not
        // as out of turn.
        if (table.state.turn !== side) throw new Failure(409, 'not_your_turn')
        const shot = readShot(data)
        return shot && playShot(table, side, shot, now)
      },
    ),
    leave: defineAct({}, (table: FootballTable, _, { seat }) => forfeitMatch(table, sideOfSeat(seat))),
  },
  replyFields: (action, [turn]) => (action === 'shot' ? { turn } : {}),
  spoken: ['shot', 'leave'],
  away: { away: 'flag', 'out?': 'flag' },
  // Residents shoot through `nextEvent`, so there is nothing to do here.
  playBotMove: (table) => ({ board: table, step: null }),
  anytime: {
    deadline,
    // Returns at most one event, dated to the moment when it was due. Callers apply it and ask
    // again until null, so a long gap is filled with shots or misses in their order.
    nextEvent(table, now, { isBot }) {
      const side = table.state.turn
      if (!side) return null
      const seat = side === 'a' ? 0 : 1
      const endsAt = Math.max(table.endsAt, table.turnAt)
      const shootsAt = isBot(seat) ? botShootsAt(table) : table.turnAt + TURN_MS
      const at = Math.min(endsAt, shootsAt)
      if (at > now) return null
      // If both fall on the same moment, the whistle wins and the shot isn't taken.
      if (at === endsAt) return { ...blowWhistle(table), seat, at }
      return { ...(isBot(seat) ? playShot(table, side, chooseBotShot(table, side), at) : missTurn(table, side, at)), seat, at }
    },
    event: 'football.turn',
    eventData: ({ endsAt }, turn, { version, deadline_at, presence }) => ({ turn, version, deadline_at, ends_at: endsAt, presence }),
  },
  // Leaving outweighs the score: if a leaves at 3–0, b still comes first. A draw gives the same
  // order as a win for a, and `isDrawn` tells them apart.
  finalPlaces: ({ state: { score }, left }) => (left === 'a' || (!left && score.b > score.a) ? [1, 0] : [0, 1]),
  isDrawn: ({ state: { score }, left }) => !left && score.a === score.b,
  achievements: ({ state }, seat) => ({ 'football.goal': state.score[sideOfSeat(seat)] }),
  resultFields({ state: { score }, left }, seat): Sent<FootballResultRow, MatchOutcome> & { points: number } {
    const side = sideOfSeat(seat)
    const other = otherSide(side)
    const forfeit = left === side
    const lead = left ? (forfeit ? -1 : 1) : score[side] - score[other]
    const outcome = lead > 0 ? 'win' : lead < 0 ? 'lose' : 'draw'
    // At least 2 coins unless the player left: no goal pays 2, three goals pay 15.
    const coins = forfeit ? 0 : Math.max(2, score[side] * COINS_PER_GOAL)
    const points = forfeit ? 0 : footballMatchPoints(outcome, score[side])
    // `xp` is present only after a forfeit, as spreading `false` adds nothing.
    return { outcome, forfeit, bot: false, coins, points, ...(forfeit && { xp: 0 }) }
  },
  changesView: ({ endsAt }) => ({ ends_at: endsAt }),
  matchView: ({ state, startedAt, endsAt }, pays): Sent<FootballGameMatch, GameMatch> => ({
    pitch: state,
    started_at: startedAt,
    ends_at: endsAt,
    coin_per_goal: pays ? COINS_PER_GOAL : 0,
  }),
  playerView: ({ kits }, seat): Sent<FootballPlayer, MatchPlayer> => ({ side: sideOfSeat(seat), kit: kits[sideOfSeat(seat)] }),
}
