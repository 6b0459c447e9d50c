import { create } from 'zustand'
import { serverWeekStart } from '#/core/clock/serverDay'
import { writtenText } from '#/core/i18n/bilingual'
import { persisted } from '#/core/storage/persistedStore'
import { textOf } from '#/lib/readFields'
import { array, fields, number, object, oneOf, optional, string } from '#/lib/schema'
import { type GameHistoryRow, useGamesHub } from './hub/hubStore'

const MAX_ENTRIES = 50

/** The id of a game's row if the server knows the game. */
export const serverRowId = (match: unknown): string => `s${match}`

interface HistoryState {
  /** Newest first. */
  entries: GameHistoryRow[]
  /** `match`: the server's id, which makes this row and the server's the same one. */
  record: (game: Omit<GameHistoryRow, 'id'>, match?: number) => void
}

/** Earlier versions left out a missing picture. */
const picture = (value: unknown): string => textOf(value) ?? ''

const row = object({
  id: string,
  game: string,
  at: number,
  outcome: oneOf(['win', 'lose', 'draw']),
  place: optional(number),
  seats: optional(number),
  mine: optional(number),
  theirs: optional(number),
  opponent: writtenText,
  who: optional(number),
  photo: picture,
  fallback: picture,
  coins: number,
  xp: number,
})

/** Games of ludo and the quiz that ended on this phone, with or without an account. `useGameHistory` has all games. */
export const useHistoryStore = create<HistoryState>()(
  persisted(
    (set) => ({
      entries: [],
      record: (game, match) =>
        set(({ entries }) => {
          const id = match === undefined ? `${game.at}-${entries.length}` : serverRowId(match)
          return { entries: [{ ...game, id }, ...entries.filter((entry) => entry.id !== id)].slice(0, MAX_ENTRIES) }
        }),
    }),
    { name: 'kv.history', scope: 'user', version: 1, read: fields({ entries: array(row) }) },
  ),
)

/**
 * The server's list of games, with those of this phone that it lacks: games without an account, which it never gets, and games that ended
 * since it was read.
 */
export function mergeHistory(local: readonly GameHistoryRow[], server: readonly GameHistoryRow[] | null): readonly GameHistoryRow[] {
  if (!server) return local
  const newest = server[0]?.at ?? 0
  const known = new Set(server.map(({ id }) => id))
  const localOnly = local.filter(({ id, at }) => !known.has(id) && (at > newest || !id.startsWith(serverRowId(''))))
  return localOnly.length ? [...localOnly, ...server].sort((a, b) => b.at - a.at).slice(0, MAX_ENTRIES) : server
}

/** Whether the history contains all games since a time, because it keeps only the latest ones. */
export const hasAllSince = (history: readonly GameHistoryRow[], time: number): boolean =>
  history.length < MAX_ENTRIES || history.at(-1)!.at < time

/** The user's recent games, newest first. */
export const useGameHistory = (): readonly GameHistoryRow[] =>
  mergeHistory(
    useHistoryStore(({ entries }) => entries),
    useGamesHub(({ history }) => history),
  )

/** The wins since the server's week began. */
export const weekWins = (history: readonly GameHistoryRow[], now: number): number =>
  history.filter(({ at, outcome }) => outcome === 'win' && at >= serverWeekStart(now)).length
