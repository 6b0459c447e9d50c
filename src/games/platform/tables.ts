import { amongSamples, orSamples } from '#/core/net/withoutAccount'
import type { Person } from '#/people/person'
import { type CatalogueGame, GAME_CATALOGUE, seatsFor } from './gameCatalogue'
import type { SampleGames } from './sampleGames'

/** A table that waits for players, or where they play. */
export interface GameRoom {
  id: string
  game: string
  players: Person[]
  /** The person has opened it. */
  mine?: boolean
  playing?: boolean
  matchId?: number
  live?: {
    startedAt: number
    pawns: number
    /** How many pawns each player has brought home, by their id. */
    home: Record<number, number>
  }
}

export type Pip = 'hit' | 'wrong' | 'open'

/** A match of the person that isn't over. */
export interface ActiveMatch {
  id: string
  opponent: Person
  game: string
  expiresAt: number
  /** The person's answers in a quiz, one a question. */
  pips?: readonly Pip[]
  myTurn?: boolean
}

export const freeSeats = ({ game, players }: Pick<GameRoom, 'game' | 'players'>): number => Math.max(0, seatsFor(game) - players.length)
export const isRoomFull = (room: Pick<GameRoom, 'game' | 'players'>): boolean => freeSeats(room) === 0

// What screens show: the hub's own lists where it holds some. Samples stand in only while there is no account to have any.

export const gameRooms = (held: readonly GameRoom[] | null, samples: SampleGames) => orSamples(held, () => samples.rooms)
export const activeMatches = (held: readonly ActiveMatch[] | null, samples: SampleGames) => orSamples(held, () => samples.matches)
export const nearbyPlayers = (held: readonly Person[] | null, samples: SampleGames) =>
  orSamples(amongSamples() ? null : held, () => samples.nearby)

/** So many matches the hub shows at once. */
export const SHOWN_MATCHES = 3

/** A turn's end is followed by news of the server: until they come, a match isn't gone. */
const NEWS_MS = 3000

/** The matches whose time isn't up, the most urgent first. */
export const stillRunning = (matches: readonly ActiveMatch[], now: number): ActiveMatch[] =>
  matches.filter(({ expiresAt }) => expiresAt + NEWS_MS > now).sort((a, b) => a.expiresAt - b.expiresAt)

/** The person's own tables come first. */
export const ownFirst = (tables: readonly GameRoom[]): GameRoom[] =>
  [...tables].sort((a, b) => Number(b.mine ?? false) - Number(a.mine ?? false))

/** What is there now, where it was before: lists don't move under a finger. Who is new takes a place that has become free, or the end. */
export function inTheirPlaces<Row extends { id: string }>(before: readonly Row[], now: readonly Row[]): Row[] {
  const rows = new Map(now.map((row) => [row.id, row]))
  const places = before.map(({ id }) => rows.get(id))
  for (const { id } of before) rows.delete(id)
  const newcomers = [...rows.values()]
  return [...places.map((row) => row ?? newcomers.shift()), ...newcomers].filter((row) => row !== undefined)
}

/** The first three of all tables, with one where they play, if there is any. Those that are `shown` stay as long as they are there. */
export function firstTables(tables: readonly GameRoom[], shown: readonly GameRoom[] = []): GameRoom[] {
  const staying = tables.filter(({ id }) => shown.some((table) => table.id === id))
  if (staying.length && !tables.some((table) => table.mine && !staying.includes(table))) {
    const others = tables.filter((table) => !staying.includes(table))
    return inTheirPlaces(shown, [...staying, ...firstTables(others)].slice(0, 3))
  }
  const first = tables.slice(0, 3)
  const live = first.length === 3 && !first.some(({ playing }) => playing) && tables.slice(3).find(({ playing }) => playing)
  return live ? [...first.slice(0, 2), live] : first
}

/** The catalogue with how many play each game now: with an account only what the server counts. */
export const gameCatalogue = (counts: Readonly<Record<string, number>> | null): readonly CatalogueGame[] =>
  amongSamples() ? GAME_CATALOGUE : GAME_CATALOGUE.map((game) => ({ ...game, players: counts?.[game.id] || null }))
