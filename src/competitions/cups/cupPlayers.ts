import { syncCup } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'

/** Ids of a cup's players, as far as its standings list them. */
export async function cupPlayers(id: string): Promise<number[]> {
  await syncCup(id)
  return (useCompetitions.getState().cupBoards[id] ?? []).map(({ userId }) => userId)
}
