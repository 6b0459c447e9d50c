import type { GameShelf } from '#/games/platform/gameCatalogue'
import { normalizeText } from '#/ui/text/normalize'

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

/** A game that is still to come is for a group when three can sit at its table; it is never counted as quick. */
export const upcomingShelf = ({ players }: { players: readonly [least: number, most: number] }): GameShelf =>
  players[1] >= 3 ? 'group' : 'board'

/** Leaves out ideas that nobody may vote on yet, and games that are out. */
export const shownUpcoming = <Game extends { state: string }>(games: readonly Game[]): Game[] =>
  games.filter(({ state }) => state === 'listed' || state === 'next')

/** One spelling for names and queries: «منچ دو‌نفره» is found however its half-space was typed. */
export const normalizeGameSearch = (text: string): string => normalizeText(text.replaceAll('\u200c', ''))
