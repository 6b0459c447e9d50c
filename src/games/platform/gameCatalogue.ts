/** The shelves of the catalogue, in their order. Games for groups are still to come. */
export const GAME_SHELVES = ['quick', 'board', 'group'] as const
export type GameShelf = (typeof GAME_SHELVES)[number]

type Range = readonly [least: number, most: number]

/** All that the app knows of its games by itself, in the order in which they are listed. */
const GAMES = [
  { id: 'quiz', art: 'quiz', tint: '#7C3AED', seats: 2, minutes: [1, 2], players: 28_100, shelf: 'quick', isNew: false },
  { id: 'monch', art: 'monch', tint: 'var(--kv-warning)', seats: 4, minutes: [10, 20], players: 33_500, shelf: 'board', isNew: false },
  { id: 'monch2', art: 'monch', tint: 'var(--kv-warning)', seats: 2, minutes: [5, 10], players: 12_400, shelf: 'quick', isNew: false },
  {
    id: 'football',
    art: 'football',
    tint: 'var(--kv-pitch, #2f9c52)',
    seats: 2,
    minutes: [2, 3],
    players: null,
    shelf: 'quick',
    isNew: true,
  },
  { id: 'chess', art: 'chess', tint: 'var(--ch-dark, #7b5bb8)', seats: 2, minutes: [5, 20], players: null, shelf: 'board', isNew: true },
  { id: 'yahtzee', art: 'yahtzee', tint: 'var(--kv-diamond)', seats: 2, minutes: [4, 6], players: null, shelf: 'quick', isNew: true },
] as const

export type GameId = (typeof GAMES)[number]['id']

export interface CatalogueGame {
  id: GameId
  /** Its pictures: the two forms of ludo share theirs. */
  art: string
  /** A style-sheet colour that follows the theme. */
  tint: string
  seats: number
  /** How long a match usually takes. */
  minutes: Range
  /** Who plays it, as long as there is no server to ask. */
  players: number | null
  shelf: GameShelf
  isNew: boolean
}

export const GAME_CATALOGUE: readonly CatalogueGame[] = GAMES

/** Links and messages call the game of four by its English name. */
const idOf = (id: string | null | undefined) => (id === 'ludo' ? 'monch' : id)
export const gameById = (id: string | null | undefined): CatalogueGame | null => GAME_CATALOGUE.find((game) => game.id === idOf(id)) ?? null

export const isKnownGame = (id: string | null | undefined): id is GameId => GAME_CATALOGUE.some((game) => game.id === id)
export const hasGameArt = (id: string | null | undefined): boolean => gameById(id) !== null
export const seatsFor = (id: string): number => gameById(id)?.seats ?? 2

const column = <Value>(read: (game: CatalogueGame) => Value) =>
  Object.fromEntries(GAME_CATALOGUE.map((game) => [game.id, read(game)])) as Record<GameId, Value>

export const GAME_TINTS = column(({ tint }) => tint)
export const GAME_NAME_KEYS = column(({ id }) => `game.${id}` as const)
export const GAME_SHORT_KEYS = column(({ id }) => `game.${id}.short` as const)
export const GAME_WHAT_KEYS = column(({ id }) => `game.${id}.what` as const)

/** The name of a game inside a sentence of a conversation, where any game may turn up. */
export const chatGameNameKey = (id: string) => {
  const game = gameById(id)
  return game ? GAME_NAME_KEYS[game.id] : 'game.one'
}

/** The toys of a game: the large picture of its tile, or the small one of a line. */
export function gameArtUrl(id: string | null | undefined, size: 'lg' | 'sm' = 'lg'): string | undefined {
  const game = gameById(id)
  return game ? `/game/art/${game.art}${size === 'sm' ? '-icon' : ''}.webp` : undefined
}

/** The hub's row of games begins with this one. */
export const HUB_LEAD_GAME: GameId = 'football'
/** Where the hub leads to besides the games, in the order of its tiles. */
export const HUB_TILES = ['shop', 'missions', 'wheel', 'ranking'] as const
export const CHALLENGE_CHIP_ART = '/toys/chest-gold.webp'

/** What the server tells of one game. */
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
  /** How many are playing right now. */
  live: number | null
  isNew: boolean
}

/** The games with the server's figures laid over the built-in ones. */
export const catalogueEntries = (rows: readonly CatalogueRow[] | null): GameEntry[] =>
  GAME_CATALOGUE.map(({ id, seats, minutes, isNew }) => {
    const row = rows?.find((one) => one.id === id)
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

/** New games first, then those that most people play right now. */
export const featuredGames = (entries: readonly GameEntry[]): GameEntry[] =>
  [...entries].sort((a, b) => Number(b.isNew) - Number(a.isNew) || (b.live ?? 0) - (a.live ?? 0)).slice(0, 3)
