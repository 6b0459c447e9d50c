import { useIsMe } from '#/account/ownIdentity'
import { rankStandings } from '#/core/rules/cups'
import { useCompetitions } from '../competitionsStore'
import type { Cup, CupEntry, CupRow } from './cup'
import { cupBoard } from './cupBoard'

/**
 * A cup's sorted rows, without players who haven't played, and the user's rank; 0 without one. `isRead`: the server's standings have
 * loaded.
 */
export function useCupBoard(cup: Cup, entry: CupEntry | undefined, at: number): { rows: CupRow[]; rank: number; isRead: boolean } {
  const boards = useCompetitions(({ cupBoards }) => cupBoards)
  const isMe = useIsMe()
  const rows = rankStandings(cupBoard(cup, at, entry, boards).filter(({ matches }) => matches > 0))
  const rank = rows.findIndex(({ userId }) => isMe(userId)) + 1
  return { rows, rank, isRead: cup.id in boards }
}
