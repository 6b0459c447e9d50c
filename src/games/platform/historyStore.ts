import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { listed, maybe, number, oneOf, pair, record, shaped, text } from '#/lib/shapes'
import { DAY } from '#/lib/time'
import { type GameHistoryRow, useGamesHub } from './hub/hubStore'

const MOST = 50

/** The line of a game that the server knows. */
export const serverRowId = (match: unknown): string => `s${match}`

interface HistoryState {
  /** Newest first. */
  entries: GameHistoryRow[]
  /** `match`: the server's, by whose id it is one line with the server's. */
  record: (game: Omit<GameHistoryRow, 'id'>, match?: number) => void
}

const row = record({
  id: text,
  game: text,
  at: number,
  outcome: oneOf(['win', 'lose', 'draw']),
  place: maybe(number),
  seats: maybe(number),
  mine: maybe(number),
  theirs: maybe(number),
  opponent: pair,
  photo: text,
  fallback: text,
  coins: number,
  xp: number,
})

/** The games that ended on this phone, of an account or of none. */
export const useHistoryStore = create<HistoryState>()(
  kept(
    (set) => ({
      entries: [],
      record: (game, match) =>
        set(({ entries }) => {
          const id = match === undefined ? `${game.at}-${entries.length}` : serverRowId(match)
          return { entries: [{ ...game, id }, ...entries.filter((one) => one.id !== id)].slice(0, MOST) }
        }),
    }),
    { name: 'kv.history', version: 1, read: shaped({ entries: listed(row) }) },
  ),
)

/** The server's list of games, and before it those of this phone that it doesn't know yet. */
export function mergeHistory(local: readonly GameHistoryRow[], server: readonly GameHistoryRow[] | null): readonly GameHistoryRow[] {
  if (!server) return local
  const newest = server[0]?.at ?? 0
  const known = new Set(server.map(({ id }) => id))
  return [...local.filter(({ id, at }) => at > newest && !known.has(id)), ...server]
}

/** Every game that the person has played of late, newest first. */
export const useGameHistory = (): readonly GameHistoryRow[] =>
  mergeHistory(
    useHistoryStore(({ entries }) => entries),
    useGamesHub(({ history }) => history),
  )

export const weekWins = (history: readonly GameHistoryRow[], now: number): number =>
  history.filter(({ at, outcome }) => outcome === 'win' && now - at <= 7 * DAY).length
