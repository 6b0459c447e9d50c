import { hasSession } from '#/core/session/tokens'
import { HOUR } from '#/lib/time'
import type { Person } from '#/people/person'
import { type CatalogueGame, GAME_CATALOGUE, seatsFor } from './gameCatalogue'

/** A table that waits for players or has a running match. */
export interface GameRoom {
  id: string
  game: string
  players: Person[]
  /** Whether the user sits there. */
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

/** A match of the user that isn't over. */
export interface ActiveMatch {
  id: string
  opponent: Person
  game: string
  expiresAt: number
  /** The user's answers in a quiz, one per question. */
  pips?: readonly Pip[]
  myTurn?: boolean
}

export const freeSeats = ({ game, players }: Pick<GameRoom, 'game' | 'players'>): number => Math.max(0, seatsFor(game) - players.length)
export const isRoomFull = (room: Pick<GameRoom, 'game' | 'players'>): boolean => freeSeats(room) === 0

/** The number of matches that the hub shows. */
export const SHOWN_MATCHES = 3

/** After the end of a turn, the server's news may take this long to arrive. Until then the match stays in the list. */
const NEWS_MS = 3000

/** The matches that still have time left, the most urgent first. Those in which the opponent has hours to move come last. */
export function stillRunning(matches: readonly ActiveMatch[], now: number): ActiveMatch[] {
  const waits = ({ myTurn, expiresAt }: ActiveMatch) => Number(myTurn === false && expiresAt > now + HOUR)
  return matches.filter(({ expiresAt }) => expiresAt + NEWS_MS > now).sort((a, b) => waits(a) - waits(b) || a.expiresAt - b.expiresAt)
}

/** Puts the user's own tables first. */
export const ownFirst = (tables: readonly GameRoom[]): GameRoom[] =>
  [...tables].sort((a, b) => Number(b.mine ?? false) - Number(a.mine ?? false))

/** Keeps rows in their places, so that the list doesn't move while the user is about to tap. New rows take free places or go to the end. */
export function keepRowPositions<Row extends { id: string }>(before: readonly Row[], now: readonly Row[]): Row[] {
  const rows = new Map(now.map((row) => [row.id, row]))
  const places = before.map(({ id }) => rows.get(id))
  for (const { id } of before) rows.delete(id)
  const newcomers = [...rows.values()]
  return [...places.map((row) => row ?? newcomers.shift()), ...newcomers].filter((row) => row !== undefined)
}

/** The first three tables, one of them with a running match if there is any. Tables in `shown` stay as long as they exist. */
export function firstTables(tables: readonly GameRoom[], shown: readonly GameRoom[] = []): GameRoom[] {
  const staying = tables.filter(({ id }) => shown.some((table) => table.id === id))
  if (staying.length && !tables.some((table) => table.mine && !staying.includes(table))) {
    const others = tables.filter((table) => !staying.includes(table))
    return keepRowPositions(shown, [...staying, ...firstTables(others)].slice(0, 3))
  }
  const first = tables.slice(0, 3)
  const live = first.length === 3 && !first.some(({ playing }) => playing) && tables.slice(3).find(({ playing }) => playing)
  return live ? [...first.slice(0, 2), live] : first
}

/** The catalogue with the number of people playing each game. With an account, only the server's numbers count. */
export const gameCatalogue = (counts: Readonly<Record<string, number>> | null): readonly CatalogueGame[] =>
  hasSession() ? GAME_CATALOGUE.map((game) => ({ ...game, players: counts?.[game.id] || null })) : GAME_CATALOGUE
