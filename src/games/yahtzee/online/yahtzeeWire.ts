import { type GameMatch, isArranged, type MatchOutcome, type MatchPlayer } from '#/games/platform/match/gameMatch'
import { type Fields, fieldsOf, itemsOf, listOf, mapOf, numberOf, optionalList } from '#/lib/readFields'
import { toPersonCached } from '#/people/toPersonCached'
import { YAHTZEE_BOXES, type YahtzeeBox, type YahtzeeCard } from '../rules/yahtzeeScore'
import { NO_HOLDS, newYahtzeePlayer, type YahtzeeOutcome, type YahtzeePlayer, type YahtzeeRound } from '../rules/yahtzeeSeat'
import type { YahtzeeResult, YahtzeeView } from '../table/yahtzeeTable'

/** A player's game in the server's format. The user's own also has the dice. */
interface StandingWire {
  round?: unknown
  rolls?: unknown
  card?: unknown
  yb?: unknown
  total?: unknown
  log?: unknown
  ends_at?: unknown
}

export interface YahtzeeMatchPlayer extends MatchPlayer, StandingWire {
  /** The number of held dice. */
  held?: unknown
  forfeit?: boolean
}

export interface YahtzeeGameMatch extends GameMatch {
  players: YahtzeeMatchPlayer[]
  /** How many rounds both have completed. */
  shown?: unknown
}

export interface YahtzeeResultRow extends MatchOutcome {
  seat?: number
  outcome?: YahtzeeOutcome
}

const isBox = (box: unknown): box is YahtzeeBox => (YAHTZEE_BOXES as readonly unknown[]).includes(box)

const diceOf = (value: unknown): number[] | null => {
  const dice = listOf<number>(value, 'number')?.filter((face) => face >= 1 && face <= 6)
  return dice?.length === 5 ? dice : null
}
const holdsOf = (value: unknown): boolean[] => NO_HOLDS.map((_, die) => itemsOf(value)[die] === true)

function cardOf(value: unknown): YahtzeeCard {
  return mapOf(value, (points, box) => (isBox(box) ? numberOf(points) : null))
}

function roundsOf(value: unknown): YahtzeeRound[] {
  return optionalList<Fields>(value, 'object').flatMap((round) => {
    const { r, box, pts, bonus, dice, path, keeps, auto } = round
    if (numberOf(r) === null || !isBox(box)) return []
    return {
      r: numberOf(r)!,
      box,
      pts: numberOf(pts) ?? 0,
      bonus: numberOf(bonus) ?? 0,
      dice: diceOf(dice) ?? [],
      path: itemsOf(path).flatMap((thrown) => [diceOf(thrown)].filter((known) => known !== null)),
      keeps: itemsOf(keeps).map(holdsOf),
      auto: auto === true,
    }
  })
}

/** The fields that a player's record and the private part of a match have in common. */
const standingOf = (fields: StandingWire) => ({
  round: numberOf(fields.round) ?? 0,
  rolls: numberOf(fields.rolls) ?? 0,
  card: cardOf(fields.card),
  yb: numberOf(fields.yb) ?? 0,
  total: numberOf(fields.total) ?? 0,
  log: roundsOf(fields.log),
  endsAt: numberOf(fields.ends_at),
})

const rivalOf = (player: YahtzeeMatchPlayer): YahtzeePlayer => ({
  ...standingOf(player),
  person: toPersonCached(player.user),
  heldCount: numberOf(player.held) ?? 0,
  forfeit: player.forfeit === true,
})

const OUTCOMES: readonly YahtzeeOutcome[] = ['win', 'lose', 'draw']

export function yahtzeeResultOf(result: GameMatch['result'], seat: number): YahtzeeResult | null {
  if (!result) return null
  const ownRow = (result.players as YahtzeeResultRow[]).find((player) => player.seat === seat)
  return {
    outcome: OUTCOMES.find((outcome) => outcome === ownRow?.outcome) ?? null,
    coins: numberOf(ownRow?.coins) ?? 0,
    xp: numberOf(ownRow?.xp) ?? 0,
    void: result.void,
  }
}

/** The match as shown to the player at `seat`. Spectators have no seat: they see the first player in front, and no dice. */
export function viewOf(match: YahtzeeGameMatch, seat: number | null, busy: boolean, version: number): YahtzeeView {
  const near = seat ?? 0
  const nearPlayer = match.players.find((player) => player.seat === near)
  const other = match.players.find((player) => player.seat !== near)
  const me = fieldsOf(seat === null ? null : match.me)
  const held = holdsOf(me.held)
  const over = match.state === 'done' || match.state === 'void'
  return {
    kind: 'duel',
    live: true,
    watching: seat === null,
    matchId: match.id,
    isArranged: isArranged(match),
    state: over ? 'done' : 'playing',
    me: {
      ...newYahtzeePlayer(null),
      ...(seat === null ? nearPlayer && rivalOf(nearPlayer) : standingOf(me)),
      round: numberOf(me.round) ?? numberOf(nearPlayer?.round) ?? 0,
      dice: diceOf(me.dice),
      held,
      heldCount: held.filter(Boolean).length,
      forfeit: nearPlayer?.forfeit === true,
    },
    opponent: other ? rivalOf(other) : null,
    shown: numberOf(match.shown) ?? 0,
    busy,
    result: over ? yahtzeeResultOf(match.result, near) : null,
    version,
  }
}
