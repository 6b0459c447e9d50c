import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isReadOnlyLink } from '#/core/links/isReadOnlyLink'
import { normalizeGameSearch, upcomingShelf } from '#/games/tab/gameShelves'
import {
  catalogueEntries,
  chatGameNameKey,
  featuredGames,
  GAME_CATALOGUE,
  type GameId,
  gameArtUrl,
  hasGameArt,
  seatsFor,
} from './gameCatalogue'
import { friendPath, lobbyPath, matchPath, quickStart, roomPath, seekPath } from './gamePaths'
import { GAMES } from './games'
import { splitCountdown } from './splitCountdown'

test('the server’s numbers replace the built-in ones, and zero is a valid number', () => {
  const none = catalogueEntries(null)
  expect(none.map(({ id }) => id)).toEqual(GAME_CATALOGUE.map(({ id }) => id))
  expect(none.find(({ id }) => id === 'quiz')).toEqual({
    id: 'quiz',
    seats: 2,
    minutes: [1, 2],
    players: null,
    rating: null,
    live: null,
    isNew: false,
  })

  const catalogue = catalogueEntries([
    { id: 'chess', players: 0, live: 3 },
    { id: 'nard', live: 99 },
  ])
  expect(catalogue).toHaveLength(none.length)
  expect(catalogue.find(({ id }) => id === 'chess')).toMatchObject({ id: 'chess', players: 0, live: 3, seats: 2 })

  const entry = (id: GameId, isNew: boolean, live: number | null) => ({ ...none[0]!, id, isNew, live })
  const entries = [entry('quiz', false, 9), entry('chess', true, 1), entry('football', true, 3), entry('yahtzee', false, null)]
  expect(featuredGames(entries).map(({ id }) => id)).toEqual(['football', 'chess', 'quiz'])
})

test('every game has its pictures, ludo is known by both of its names, and games outside the catalogue have no picture', () => {
  for (const { id } of GAME_CATALOGUE)
    for (const size of ['lg', 'sm'] as const) expect(existsSync(`public${gameArtUrl(id, size)}`), `${id} ${size}`).toBe(true)
  expect([gameArtUrl('ludo'), seatsFor('ludo'), chatGameNameKey('ludo')]).toEqual([gameArtUrl('monch'), 4, 'game.monch'])
  expect([gameArtUrl('nard'), hasGameArt('nard'), chatGameNameKey('nard')]).toEqual([undefined, false, 'game.nard'])
})

test.each([
  [matchPath('quiz', 7, true), '/game?match=7'],
  [matchPath('football', 7), '/football?match=7'],
  [matchPath('chess', 7, true), '/chess?match=7&watch=1'],
  [matchPath('nard', 7), '/nard?match=7'],
  [matchPath('monch2', 7), '/ludo?match=7'],
  [roomPath('football', 7), '/football/lobby?room=7'],
  [roomPath('yahtzee', 'a&b'), '/yahtzee?room=a%26b'],
  [roomPath('monch2', 7), '/ludo/lobby?room=7&seats=2'],
  [roomPath('monch', 7), '/ludo/lobby?room=7'],
  [roomPath('nard', 7), '/nard/lobby'],
  [seekPath('monch2'), '/ludo/lobby?again=1&seats=2'],
  [seekPath('football', 5), '/football/lobby?again=1&cup=5'],
])('%s', (path, wanted) => expect(path).toBe(wanted))

test('no link starts a game without the user’s confirmation', () => {
  const beginnings = GAMES.flatMap(({ id }) => [seekPath(id), friendPath(id) ?? []].flat())
  expect(beginnings.filter(isReadOnlyLink)).toEqual([])
})

test('quick start opens each game; an unknown game opens its page, which asks for an update', () => {
  const paths: string[] = []
  for (const game of ['quiz', 'monch2', 'yahtzee', 'sudoku']) quickStart(game, (path) => paths.push(path))
  expect(paths).toEqual(['/game?quick=1', '/ludo/lobby?seats=2', '/yahtzee?play=1', '/games/sudoku'])
  expect([matchPath('sudoku', 7), roomPath('sudoku', 7), lobbyPath('sudoku')]).toEqual(Array(3).fill('/games/sudoku'))
})

test('the list contains every game that has a description', () => {
  const described = readdirSync('src/games').filter((room) => room !== 'platform' && existsSync(`src/games/${room}/game.ts`))
  const list = readFileSync('src/games/platform/games.ts', 'utf8')
  expect(described.filter((room) => !list.includes(`'../${room}/game'`))).toEqual([])
})

test.each([
  [3_600_000, 1, 0, 'hm', false],
  [3_599_999, 59, 59, 'ms', false],
  [500, 0, 0, 'ms', false],
  [-5, 0, 0, 'ms', true],
])('%i ms left', (ms, big, small, unit, over) => expect(splitCountdown(ms)).toEqual({ big, small, unit, over }))

test('the search finds a game’s name from any keyboard, and an upcoming game’s shelf depends on its maximum number of players', () => {
  expect(normalizeGameSearch(' تختة‌نرد ')).toBe(normalizeGameSearch('تخته‌نرد'))
  expect(normalizeGameSearch('كوييز')).toBe('کوییز')
  expect([upcomingShelf({ players: [2, 3] }), upcomingShelf({ players: [1, 2] })]).toEqual(['group', 'board'])
})
