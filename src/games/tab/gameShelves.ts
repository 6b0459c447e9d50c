import { normalizeText } from '#/core/text/normalize'
import type { GameShelf } from '#/games/platform/gameCatalogue'

export const SHELF_LABELS = {
  quick: 'games.shelf.quick',
  board: 'games.shelf.board',
  group: 'games.shelf.group',
} as const satisfies Record<GameShelf, string>

export const SHELF_SUBLABELS = {
  quick: 'games.shelf.quick.sub',
  board: 'games.shelf.board.sub',
  group: 'games.shelf.group.sub',
} as const satisfies Record<GameShelf, string>

/** An upcoming game is a group game if three can play it. None of them counts as quick. */
export const upcomingShelf = ({ players }: { players: readonly [least: number, most: number] }): GameShelf =>
  players[1] >= 3 ? 'group' : 'board'

/** Leaves out ideas that aren't open for votes yet, and games that are already available. */
export const shownUpcoming = <Game extends { state: string }>(games: readonly Game[]): Game[] =>
  games.filter(({ state }) => state === 'listed' || state === 'next')

/** Normalises names and queries, so that «منچ دو‌نفره» is found with or without the zero-width non-joiner. */
export const normalizeGameSearch = (text: string): string => normalizeText(text.replaceAll('\u200c', ''))
