import { clamp } from '#/lib/clamp'

/** The time for judging the results of a closed cup. */
export const JUDGING_MS = 7_200_000

/** Gems for the ranks from `from` to `to`, both included. */
export interface PrizeBand {
  from: number
  to: number
  gems: number
}

export type CupStatus = 'upcoming' | 'open' | 'judging' | 'done'

export function cupStatus({ startsAt, endsAt }: { startsAt: number; endsAt: number }, at: number): CupStatus {
  if (at < startsAt) return 'upcoming'
  if (at < endsAt) return 'open'
  return at < endsAt + JUDGING_MS ? 'judging' : 'done'
}

interface Prizes {
  bands: readonly PrizeBand[]
}
export const prizeFor = ({ bands }: Prizes, rank: number): number => bands.find(({ from, to }) => from <= rank && rank <= to)?.gems ?? 0
/** The last rank with a prize; 0 if there are no prizes. */
export const lastPaid = ({ bands }: Prizes): number => Math.max(0, ...bands.map(({ to }) => to))

// Points of one game

export const POINTS_CORRECT = 100
/** The maximum bonus for the speed of a correct answer. */
export const POINTS_SPEED = 50
export const POINTS_WIN = 100
/** If the app is hidden for longer than this during a question, the answer doesn't count. In ms. */
export const AWAY_MS = 800

export function questionPoints(correct: boolean, ms: number, limitMs: number, away: boolean): number {
  if (!correct || away) return 0
  const left = Math.max(0, limitMs - Math.max(0, ms))
  return POINTS_CORRECT + Math.round((POINTS_SPEED * left) / limitMs)
}

const sumPoints = (points: readonly number[]) => points.reduce((total, more) => total + more, 0)

export const matchPoints = (answers: readonly number[], won: boolean): number => sumPoints(answers) + (won ? POINTS_WIN : 0)
export const maxMatchPoints = (questions: number): number => questions * (POINTS_CORRECT + POINTS_SPEED) + POINTS_WIN

export const LUDO_POINTS_WIN = 200
export const LUDO_POINTS_HOME = 15
export const LUDO_PAWNS = 4

/** The first place gets all points of a win, the last one none. Each pawn that reached home adds more. */
export function ludoMatchPoints(place: number, seats: number, pawnsHome: number): number {
  const share = seats > 1 ? Math.max(0, seats - Math.max(1, place)) / (seats - 1) : 0
  return Math.round(LUDO_POINTS_WIN * share) + LUDO_POINTS_HOME * clamp(pawnsHome, 0, LUDO_PAWNS)
}
export const maxLudoMatchPoints = (): number => LUDO_POINTS_WIN + LUDO_PAWNS * LUDO_POINTS_HOME

export const FOOTBALL_POINTS_WIN = 200
export const FOOTBALL_POINTS_DRAW = 80
export const FOOTBALL_POINTS_GOAL = 15
/** Further goals add no points. */
export const FOOTBALL_GOAL_CAP = 5
export const footballMatchPoints = (outcome: 'win' | 'draw' | 'lose', goals: number): number =>
  ({ win: FOOTBALL_POINTS_WIN, draw: FOOTBALL_POINTS_DRAW, lose: 0 })[outcome] + Math.min(FOOTBALL_GOAL_CAP, goals) * FOOTBALL_POINTS_GOAL
export const maxFootballMatchPoints = (): number => footballMatchPoints('win', FOOTBALL_GOAL_CAP)

export function maxPointsOf(game: string, questions: number): number {
  if (game === 'quiz') return maxMatchPoints(questions)
  return game === 'football' ? maxFootballMatchPoints() : maxLudoMatchPoints()
}

// An entry and its place

/** The player was away, an answer came too fast, or the device is an emulator. */
export type CupFlag = 'away' | 'fast' | 'device'
interface CupMatches {
  matches: readonly { points: number; flags: readonly CupFlag[] }[]
}

/** The sum of the best games. */
export const cupScore = (points: readonly number[], counted: number): number =>
  sumPoints([...points].sort((a, b) => b - a).slice(0, counted))
export const entryScore = ({ matches }: CupMatches, { counted }: { counted: number }): number =>
  cupScore(
    matches.map(({ points }) => points),
    counted,
  )

/** From this number of flags on, a prize is held back for a review. */
export const HOLD_AFTER_FLAGS = 3
/** Being away costs points but isn't suspicious. */
export const entryFlags = ({ matches }: CupMatches): number =>
  matches.flatMap(({ flags }) => flags).filter((flag) => flag !== 'away').length

/** Nobody can read a question faster than this. */
export const MIN_READ_MS = 350
export const isFast = (ms: readonly number[], correct: readonly boolean[]): boolean =>
  ms.some((time, i) => correct[i] === true && time < MIN_READ_MS)

/** Sorts a cup by points, then by fewer games, then by the earlier entry. */
export const rankStandings = <Row extends { points: number; matches: number; at: number }>(rows: readonly Row[]): Row[] =>
  [...rows].sort((a, b) => b.points - a.points || a.matches - b.matches || a.at - b.at)
