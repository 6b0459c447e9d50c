import { useIsMe } from '#/account/ownIdentity'
import { rankStandings } from '#/core/rules/cups'
import { useHasSession } from '#/core/session/tokens'
import { useCompetitions } from '../competitionsStore'
import type { Cup, CupEntry, CupRow } from './cup'
import { ownCupRow } from './cupActions'
import { cupBoard } from './cupBoard'

/**
 * A cup's sorted rows, without players who haven't played, and the user's rank; 0 without one. `isRead`: the server's standings have
 * loaded.
 */
export function useCupBoard(cup: Cup, entry: CupEntry | undefined, at: number): { rows: CupRow[]; rank: number; isRead: boolean } {
  const boards = useCompetitions(({ cupBoards }) => cupBoards)
  const hasAccount = useHasSession()
  const isMe = useIsMe()
  const board = cupBoard(cup, at, boards)
  const all = entry && !hasAccount ? [...board, ownCupRow(entry, cup)] : board
  const rows = rankStandings(all.filter(({ matches }) => matches > 0))
  const rank = rows.findIndex(({ userId }) => (hasAccount ? isMe(userId) : userId === -1)) + 1
  return { rows, rank, isRead: !hasAccount || cup.id in boards }
}
