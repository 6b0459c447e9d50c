import { syncCup } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'

/** Who plays in a cup, as far as its board tells. */
export async function cupPlayers(id: string): Promise<number[]> {
  await syncCup(id)
  return (useCompetitions.getState().cupBoards[id] ?? []).map(({ userId }) => userId)
}
