import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { type GameHistoryRow, useGamesHub } from './hub/hubStore'

const MOST = 50

interface HistoryState {
  /** Newest first. */
  entries: GameHistoryRow[]
  record: (game: Omit<GameHistoryRow, 'id'>) => void
}

/** The games that ended on this phone, of an account or of none. */
export const useHistoryStore = create<HistoryState>()(
  kept(
    (set) => ({
      entries: [],
      record: (game) => set(({ entries }) => ({ entries: [{ ...game, id: `${game.at}-${entries.length}` }, ...entries].slice(0, MOST) })),
    }),
    { name: 'kv.history', version: 1, whose: 'guest' },
  ),
)

/** The server's list of games, and before it those of this phone that it doesn't know yet. */
export function mergeHistory(local: readonly GameHistoryRow[], server: readonly GameHistoryRow[] | null): readonly GameHistoryRow[] {
  if (!server) return local
  const newest = server[0]?.at ?? 0
  return [...local.filter(({ at }) => at > newest), ...server]
}

/** Every game that the person has played of late, newest first. */
export const useGameHistory = (): readonly GameHistoryRow[] =>
  mergeHistory(
    useHistoryStore(({ entries }) => entries),
    useGamesHub(({ history }) => history),
  )

const WEEK_MS = 7 * 86_400_000

export const weekWins = (history: readonly GameHistoryRow[], now: number): number =>
  history.filter(({ at, outcome }) => outcome === 'win' && now - at <= WEEK_MS).length
