import { expect, test } from 'vitest'
import { standInForTests } from '../../dev/server/standInForTests'
import { syncRanking } from './competitionApi'
import { useCompetitions } from './competitionsStore'
import { syncCompetitions } from './syncCompetitions'

const server = standInForTests()

test('a leaderboard reports the changes since it was last read, and none between two weeks', async () => {
  await server.signIn()
  const read = async (key: string, ids: number[], ask: () => Promise<boolean>) => {
    const data = ids.map((id, k) => ({ user: { id, name: `P${id}` }, wins: 9 - k, played: 9 }))
    server.standIn.trouble({ on: 'GET /rankings/:game', status: 200, body: { key, data, me: { rank: null } } })
    await ask()
    const { rankings, boardNews } = useCompetitions.getState()
    return [rankings['quiz:week']?.key, boardNews['quiz:week']?.map(({ kind, person }) => `${kind} ${person.id}`)]
  }
  const syncQuizRanking = () => syncRanking('quiz', 'week')
  expect(await read('w1', [1, 2], syncQuizRanking)).toEqual(['w1', []])
  expect(await read('w1', [2, 1], syncQuizRanking)).toEqual(['w1', ['lead 2']])
  // A leaderboard that was shown is refreshed with the account.
  expect(await read('w2', [1, 2], syncCompetitions)).toEqual(['w2', []])
})
