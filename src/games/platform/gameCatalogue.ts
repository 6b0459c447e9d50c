import { GAME_SHELVES, type GameDescription, type GameShelf, type Listing, type Range } from './game'
import { GAMES, type GameId, gameOf } from './games'

export { GAME_SHELVES, type GameId, type GameShelf }

export interface CatalogueGame extends Omit<Listing, 'screenshots'> {
  id: GameId
  seats: number
}

const listed = GAMES.filter((game) => game.listing !== null)

/** The games shown to users, in display order. */
export const GAME_CATALOGUE: readonly CatalogueGame[] = listed.map(({ id, seats, listing }) => {
  const { screenshots: _, ...shown } = listing
  return { id, seats, ...shown }
})

export const gameById = (id: string | null | undefined): CatalogueGame | null => {
  const known = gameOf(id)
  return GAME_CATALOGUE.find((game) => game.id === known?.id) ?? null
}

export const isKnownGame = (id: string | null | undefined): id is GameId => GAME_CATALOGUE.some((game) => game.id === id)
export const hasGameArt = (id: string | null | undefined): boolean => gameById(id) !== null
export const seatsFor = (id: string): number => gameOf(id)?.seats ?? 2

const mapListedGames = <Value>(read: (game: GameDescription & { listing: Listing }) => Value) =>
  Object.fromEntries(listed.map((game) => [game.id, read(game)])) as Record<GameId, Value>

export const GAME_TINTS = mapListedGames(({ listing }) => listing.tint)
export const GAME_NAME_KEYS = mapListedGames(({ name }) => name)
export const GAME_SHORT_KEYS = mapListedGames(({ short }) => short)
export const GAME_WHAT_KEYS = mapListedGames(({ what }) => what)

/** The text key for a game's name within a sentence of a conversation, which may be about any game. */
export const chatGameNameKey = (id: string) => gameOf(id)?.name ?? 'game.one'

/** The picture of a game: large for a tile, small for a row. */
export function gameArtUrl(id: string | null | undefined, size: 'lg' | 'sm' = 'lg'): string | undefined {
  const game = gameById(id)
  return game ? `/game/art/${game.art}${size === 'sm' ? '-icon' : ''}.webp` : undefined
}

/** A picture of two opponents that suits any game. */
export const HUB_VS_ART = '/game/art/vs.webp'

/** The first game in the hub's row. */
export const HUB_LEAD_GAME: GameId = 'football'
/** The hub's tiles besides the games, in display order. */
export const HUB_TILES = ['shop', 'missions', 'wheel', 'ranking'] as const
export const CHALLENGE_CHIP_ART = '/toys/chest-gold.webp'

/** The server's data about one game. */
export interface CatalogueRow {
  id: string
  seats?: number | null
  minutes?: Range | null
  players?: number | null
  rating?: { avg: number; count: number } | null
  live?: number | null
  review_coins?: number | null
}

export interface GameEntry {
  id: GameId
  seats: number
  minutes: Range
  players: number | null
  rating: { avg: number; count: number } | null
  /** How many people are playing at the moment. */
  live: number | null
  isNew: boolean
}

/** The games, with the server's numbers instead of the built-in ones. */
export const catalogueEntries = (rows: readonly CatalogueRow[] | null): GameEntry[] =>
  GAME_CATALOGUE.map(({ id, seats, minutes, isNew }) => {
    const row = rows?.find((game) => game.id === id)
    return {
      id,
      seats: row?.seats ?? seats,
      minutes: row?.minutes ?? minutes,
      players: row?.players ?? null,
      rating: row?.rating ?? null,
      live: row?.live ?? null,
      isNew,
    }
  })

/** New games first, then those with the most players at the moment. */
export const featuredGames = (entries: readonly GameEntry[]): GameEntry[] =>
  [...entries].sort((a, b) => Number(b.isNew) - Number(a.isNew) || (b.live ?? 0) - (a.live ?? 0)).slice(0, 3)
