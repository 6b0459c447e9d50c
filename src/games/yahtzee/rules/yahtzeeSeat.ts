import type { Person } from '#/people/person'
import { sharedDie } from './sharedDie'
import {
  allowedBoxes,
  applyScore,
  cardBefore,
  cardTotals,
  type ScoredRound,
  YAHTZEE_BOXES,
  type YahtzeeBox,
  type YahtzeeCard,
} from './yahtzeeScore'

export const ROUNDS = YAHTZEE_BOXES.length
export const THROWS = 3
export const NO_HOLDS: readonly boolean[] = [false, false, false, false, false]

/** A completed round. */
export interface YahtzeeRound extends ScoredRound {
  /** The dice that were written into the box. */
  dice: number[]
  /** The dice after each throw. `keeps`: which of them were held in that throw. */
  path: number[][]
  keeps: boolean[][]
  /** The time ran out, and the server chose the box. */
  auto: boolean
}

/** The public state of a player. */
export interface YahtzeePlayer {
  /** Null for the user of this phone. */
  person: Person | null
  /** The number of completed rounds, which is also the index of the current one. */
  round: number
  /** The throws made in the current round. */
  rolls: number
  /** How many dice were held at the last throw. */
  heldCount: number
  card: YahtzeeCard
  /** Extra yahtzees. */
  yb: number
  total: number
  log: YahtzeeRound[]
  /** When the current round ends, in ms since 1970. */
  endsAt: number | null
  /** Whether the player has left the match. */
  forfeit: boolean
}

export const newYahtzeePlayer = (person: Person | null): YahtzeePlayer => ({
  person,
  round: 0,
  rolls: 0,
  heldCount: 0,
  card: {},
  yb: 0,
  total: 0,
  log: [],
  endsAt: null,
  forfeit: false,
})

/** A player with their private data: the current dice, and the throws that led to them. */
export interface YahtzeeSeat {
  player: YahtzeePlayer
  /** Null before a round's first throw. */
  dice: number[] | null
  held: readonly boolean[]
  path: number[][]
  keeps: boolean[][]
}

export const newYahtzeeSeat = (person: Person | null): YahtzeeSeat => ({
  player: newYahtzeePlayer(person),
  dice: null,
  held: NO_HOLDS,
  path: [],
  keeps: [],
})

/** Returns the seat after a throw; null if no throw is possible. The first throw of a round holds nothing. */
export function throwFor(seat: YahtzeeSeat, seed: number, held: readonly boolean[]): YahtzeeSeat | null {
  const { player, dice } = seat
  const { round, rolls } = player
  if (round >= ROUNDS || rolls >= THROWS) return null
  const holds = NO_HOLDS.map((_, die) => dice !== null && held[die] === true)
  if (holds.every(Boolean)) return null
  const thrown = holds.map((hold, die) => (hold ? dice![die]! : sharedDie(seed, round, rolls, die)))
  return {
    player: { ...player, rolls: rolls + 1, heldCount: holds.filter(Boolean).length },
    dice: thrown,
    held: holds,
    path: [...seat.path, thrown],
    keeps: [...seat.keeps, holds],
  }
}

/** Returns the seat after its dice were written into a box; null if the box doesn't accept them. */
export function placeFor({ player, dice, path, keeps }: YahtzeeSeat, box: YahtzeeBox, auto = false): YahtzeeSeat | null {
  if (!dice || !allowedBoxes(player.card, dice).includes(box)) return null
  const { card, yb, points, bonus } = applyScore(player.card, player.yb, box, dice)
  const { total } = cardTotals(card, yb)
  const entry: YahtzeeRound = { r: player.round, box, pts: points, bonus, dice, path, keeps, auto }
  return {
    ...newYahtzeeSeat(null),
    player: { ...player, card, yb, total, log: [...player.log, entry], round: player.round + 1, rolls: 0, heldCount: 0 },
  }
}

/** The player as the opponent may see them: with boxes and points only of rounds that both have completed. */
export function maskRival(player: YahtzeePlayer, shown: number): YahtzeePlayer {
  const { card, yb } = cardBefore(player.log, shown)
  return { ...player, log: player.log.filter(({ r }) => r < shown), card, yb, total: cardTotals(card, yb).total }
}

/** How many yahtzees are paid. A scratched box doesn't count. */
export const yahtzeesOf = ({ card, yb }: Pick<YahtzeePlayer, 'card' | 'yb'>): number => (card.yahtzee === 50 ? 1 : 0) + yb

export type YahtzeeOutcome = 'win' | 'lose' | 'draw'

const PRIZES = { win: { coins: 40, xp: 60 }, draw: { coins: 15, xp: 30 }, lose: { coins: 5, xp: 15 } } as const
const COINS_PER_YAHTZEE = 20

/** The outcome of a duel for a player, with the reward. */
export function duelPrize(me: YahtzeePlayer, opponent: YahtzeePlayer): { outcome: YahtzeeOutcome; coins: number; xp: number } {
  const outcome = me.total > opponent.total ? 'win' : me.total < opponent.total ? 'lose' : 'draw'
  const { coins, xp } = PRIZES[outcome]
  return { outcome, coins: coins + COINS_PER_YAHTZEE * yahtzeesOf(me), xp }
}
