import { type CupFlag, maxPointsOf, type PrizeBand } from '#/core/rules/cups'
import { fieldsOf, itemsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Person } from '#/people/person'
import { parseUser } from '../parseUser'

/** A timed competition in one game. Entering costs coins, and prizes are gems. */
export interface Cup {
  id: string
  /** `quiz`, `monch2` or `football`. */
  game: string
  kind: 'evening' | 'weekly'
  startsAt: number
  endsAt: number
  entryCoins: number
  bands: PrizeBand[]
  /** How many matches a player may play, and how many of the best count. */
  maxMatches: number
  counted: number
  entrants: number
  /** User ids of the first three. */
  top3: number[]
}

/** One of the user's matches in a cup. */
export interface CupMatch {
  id: string
  at: number
  won: boolean
  points: number
  flags: CupFlag[]
  /** Correct answers in a quiz. */
  correct?: number
  place?: number
  seats?: number
  pawnsHome?: number
  goals?: number
  against?: number
}

export const ENTRY_STATES = ['active', 'judging', 'paid', 'held', 'closed'] as const

/** The user's entry in a cup. */
export interface CupEntry {
  cupId: string
  joinedAt: number
  /** In playing order. */
  matches: CupMatch[]
  state: (typeof ENTRY_STATES)[number]
  rank?: number
  /** In gems. */
  prize?: number
  /** Why the prize is under review. */
  holdReason?: 'fast' | 'device'
}

/** Number of questions in a quiz match. */
export const CUP_QUESTIONS = 6

/**
 * How many more matches a player may play. None with the highest possible score: it can't rise, and of players with equal scores, the one
 * with fewer matches ranks first.
 */
export function cupMatchesLeft({ game, counted, maxMatches }: Cup, { matches }: Pick<CupEntry, 'matches'>): number {
  const highest = maxPointsOf(game, CUP_QUESTIONS)
  const best = matches.filter(({ points }) => points === highest).length
  return counted > 0 && best >= counted ? 0 : Math.max(0, maxMatches - matches.length)
}

export interface CupRow {
  /** −1 for the user's own row in a cup that exists only on the phone. */
  userId: number
  person: Person | null
  points: number
  matches: number
  /** Decides between otherwise equal rows. */
  at: number
}

function bandOf(value: unknown): PrizeBand[] {
  const { from, to, gems } = fieldsOf(value)
  const [first, last] = [numberOf(from), numberOf(to)]
  return first === null || last === null ? [] : [{ from: first, to: last, gems: numberOf(gems) ?? 0 }]
}

/** Null if the value isn't a cup. */
export function cupFromWire(value: unknown): Cup | null {
  const cup = fieldsOf(value)
  const [startsAt, endsAt] = [numberOf(cup.starts_at), numberOf(cup.ends_at)]
  if ((!textOf(cup.id) && numberOf(cup.id) === null) || startsAt === null || endsAt === null) return null
  return {
    id: String(cup.id),
    game: textOf(cup.game) ?? 'quiz',
    kind: cup.kind === 'evening' ? 'evening' : 'weekly',
    startsAt,
    endsAt,
    entryCoins: numberOf(cup.entry_coins) ?? 0,
    bands: optionalList(cup.bands, 'object').flatMap(bandOf),
    maxMatches: numberOf(cup.max_matches) ?? 0,
    counted: numberOf(cup.counted) ?? 0,
    entrants: numberOf(cup.entrants) ?? 0,
    top3: optionalList<number>(cup.top3, 'number'),
  }
}

const NUMBERS = { correct: 'correct', place: 'place', seats: 'seats', pawnsHome: 'pawns_home', goals: 'goals', against: 'against' }

function matchFromWire(value: unknown): CupMatch {
  const match = fieldsOf(value)
  const numbers = Object.entries(NUMBERS).flatMap(([name, field]) => (numberOf(match[field]) === null ? [] : [[name, match[field]]]))
  return {
    id: String(match.id),
    at: numberOf(match.at) ?? 0,
    won: match.won === true,
    points: numberOf(match.points) ?? 0,
    flags: optionalList<CupFlag>(match.flags, 'string'),
    ...Object.fromEntries(numbers),
  }
}

/** Null if there is no entry. */
export function cupEntryFromWire(value: unknown): CupEntry | null {
  const entry = fieldsOf(value)
  if (entry.cup_id == null) return null
  const [rank, prize] = [numberOf(entry.rank), numberOf(entry.prize)]
  return {
    cupId: String(entry.cup_id),
    joinedAt: numberOf(entry.joined_at) ?? 0,
    matches: optionalList(entry.matches, 'object').map(matchFromWire),
    state: ENTRY_STATES.find((state) => state === entry.state) ?? 'active',
    ...(rank !== null && { rank }),
    ...(prize !== null && { prize }),
    ...((entry.hold_reason === 'fast' || entry.hold_reason === 'device') && { holdReason: entry.hold_reason }),
  }
}

/** Rows keep the order of the response, because the server decides between equal points and matches. */
export const cupBoardFromWire = (board: unknown): CupRow[] =>
  itemsOf(board).flatMap((value, at) => {
    const row = fieldsOf(value)
    const person = parseUser(row.user)
    return person ? [{ userId: person.id, person, points: numberOf(row.points) ?? 0, matches: numberOf(row.matches) ?? 0, at }] : []
  })
