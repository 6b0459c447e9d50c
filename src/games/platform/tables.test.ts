import { expect, test } from 'vitest'
import { storeTokens } from '#/core/session/tokens'
import { DAY, HOUR } from '#/lib/time'
import { samplePeople } from '#/people/samplePeople'
import { seatsFor } from './gameCatalogue'
import { sampleGames } from './sampleGames'
import { firstTables, freeSeats, gameCatalogue, isRoomFull, stillRunning } from './tables'

const samples = sampleGames(samplePeople(), 0)
const playersOf = (counts: Record<string, number> | null) =>
  Object.fromEntries(gameCatalogue(counts).map(({ id, players }) => [id, players]))

test('with an account, only the server’s numbers of players are shown', async () => {
  await storeTokens()
  expect(playersOf({ quiz: 5 })).toMatchObject({ quiz: 28_100, chess: null })

  await storeTokens({ token: 'x' })
  expect(playersOf({ quiz: 0, chess: 5 })).toMatchObject({ quiz: null, monch: null, chess: 5 })
})

test('no sample table has more players than seats', () => {
  for (const { id, game, players } of samples.rooms) expect(players.filter(Boolean).length, id).toBeLessThanOrEqual(seatsFor(game))
  const [, , three, duel] = samples.rooms
  expect([freeSeats(three!), freeSeats(duel!), isRoomFull(samples.rooms[4]!)]).toEqual([1, 1, true])
  expect(isRoomFull({ game: 'monch2', players: samplePeople().slice(0, 3) })).toBe(true)
})

test('three tables are shown, one of them with a running match if there is any; matches disappear shortly after their time is up', () => {
  const tables = (playing: string) =>
    ['a', 'b', 'c', 'd', 'e'].map((id) => ({ id, game: 'monch', players: [], playing: playing.includes(id) }))
  const shown = (playing: string) => firstTables(tables(playing)).map(({ id }) => id).join('') // biome-ignore format: one line
  expect([shown('d'), shown('de'), shown('b'), shown('')]).toEqual(['abd', 'abd', 'abc', 'abc'])
  expect(firstTables(tables('d').slice(2))).toHaveLength(3)
  // Visible tables keep their places, whatever happens to the others.
  const seen = firstTables(tables(''))
  expect(firstTables(tables('de'), seen).map(({ id }) => id)).toEqual(['a', 'b', 'c'])
  expect(firstTables(tables('e').slice(1), seen).map(({ id }) => id)).toEqual(['d', 'b', 'c'])

  const left = (now: number) => stillRunning(samples.active, now).map(({ id }) => id)
  expect([left(0), left(222_000), left(230_000)]).toEqual([
    ['m1', 'm2', 'm3', 'm4'],
    ['m1', 'm2', 'm3', 'm4'],
    ['m2', 'm3', 'm4'],
  ])
})

test('matches in which the opponent has hours to move come last, but not those that may need the user in a moment', () => {
  const [first] = samples.active
  const rows = { theirs: [false, 2 * HOUR], mine: [true, DAY], live: [false, 1] } as const
  const matches = Object.entries(rows).map(([id, [myTurn, expiresAt]]) => ({ ...first!, id, myTurn, expiresAt }))
  expect(stillRunning(matches, 0).map(({ id }) => id)).toEqual(['live', 'mine', 'theirs'])
})
