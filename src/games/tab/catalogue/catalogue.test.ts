import { expect, test } from 'vitest'
import { loadTexts } from '#/core/i18n/dictionaries'
import type { Locale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { type CatalogueRow, catalogueEntries, GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { GAMES } from '#/games/platform/games'
import { favoriteGames, findGames, GAME_NAMES, gamesOnShelf, leadingGame } from './catalogue'

const planned = (fa: string, en: string, votes = 0, players: readonly [number, number] = [2, 2]) => ({
  state: 'listed',
  title: { fa, en },
  votes,
  players,
})

test('favourites are sorted by stars if at least two games are rated, otherwise by players', () => {
  const favorites = (...rows: CatalogueRow[]) => {
    const { games, by } = favoriteGames(catalogueEntries(rows))
    return [by, ...games.map(({ id }) => id)]
  }
  const rated = (id: string, avg: number, count: number) => ({ id, players: 5, rating: { avg, count } })
  expect(favorites(rated('quiz', 4.2, 9), rated('chess', 4.8, 3), rated('monch', 4.8, 30), rated('football', 5, 0))).toEqual([
    ...['stars', 'monch', 'chess', 'quiz'],
  ])
  expect(favorites(rated('quiz', 4.2, 9), { id: 'chess', players: 7 }, { id: 'monch', players: 0 })).toEqual(['players', 'chess', 'quiz'])
})

test('new games come first on a shelf; of the games that are open for votes, the one with the most leads', () => {
  const shelf = gamesOnShelf(catalogueEntries([{ id: 'monch', live: 90 }]), 'board')
  expect(shelf.map(({ id }) => id)).toEqual(['chess', 'monch'])
  const [hokm, mafia] = [planned('حکم', 'Hokm'), planned('مافیا', 'Mafia')]
  expect(leadingGame([hokm, mafia])).toMatchObject({ game: { title: hokm.title }, percent: 0 })
  expect(
    leadingGame([
      { ...hokm, votes: 1 },
      { ...mafia, votes: 2 },
      { ...mafia, votes: 9, state: 'next' },
    ]),
  ).toMatchObject({ game: { title: mafia.title }, percent: 67 })
  expect(leadingGame([])).toBeNull()
})

test('the search knows the names of all games', async () => {
  await loadTexts()
  for (const { id, name } of GAMES) expect(GAME_NAMES[id].slice(0, 2)).toEqual([translate('fa', name), translate('en', name)])
})

test.each<[query: string, locale: Locale, games: string[], soon: string[]]>([
  ['monch', 'en', ['monch', 'monch2'], []],
  ['Duels', 'en', GAME_CATALOGUE.filter(({ shelf }) => shelf === 'quick').map(({ id }) => id), []],
  ['mafi', 'fa', [], ['Mafia']],
  ['تختة نرد', 'en', [], ['Backgammon']],
  ['تختهنرد', 'en', [], ['Backgammon']],
  ['كوييز', 'fa', ['quiz'], []],
  ['\u200c', 'en', GAME_CATALOGUE.map(({ id }) => id), ['Backgammon', 'Mafia']],
  ['شطرنج', 'en', ['chess'], []],
  ['ludo', 'fa', ['monch', 'monch2'], []],
  ['لودو', 'fa', ['monch', 'monch2'], []],
  ['sudoku', 'en', [], []],
])('a search for “%s” in %s', async (query, locale, games, soon) => {
  await loadTexts()
  const coming = [planned('تخته‌نرد', 'Backgammon'), planned('مافیا', 'Mafia', 0, [6, 12])]
  const found = findGames(query, catalogueEntries(null), coming, (key) => translate(locale, key))
  expect([found.games.map(({ id }) => id), found.soon.map(({ title }) => title.en)]).toEqual([games, soon])
})
