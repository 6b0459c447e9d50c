import type { TextKey } from '#/ui/i18n/translate'
import type { InviteLinkGame } from '#/ui/rules/gameLinks'

/** The shelves of the catalogue, in their order. Games for groups are still to come. */
export const GAME_SHELVES = ['quick', 'board', 'group'] as const
export type GameShelf = (typeof GAME_SHELVES)[number]

export type Range = readonly [least: number, most: number]

/** The tab on which a game without screens of its own is played. */
export const HUB = '/game'

/** How the catalogue shows a game. */
export interface Listing {
  /** The name of its pictures: `public/game/art/chess.webp` and `chess-icon.webp`. The two forms of ludo share theirs. */
  art: string
  /** How many pictures there are of it at play. `scripts/screenshots.mjs` takes them. */
  screenshots: number
  /** A style-sheet colour that follows the theme. */
  tint: string
  /** How long a match usually takes. */
  minutes: Range
  /** Who plays it, as long as there is no server to ask. */
  players: number | null
  shelf: GameShelf
  isNew: boolean
}

/** One of the game's screens, or the hub, with or without a question. */
type Place<Path extends string> = Path | typeof HUB | `${Path | typeof HUB}?${string}`

/**
 * All that the app knows of a game. What it needs elsewhere (a screen for each address, a stall, the texts) is missed by the compiler.
 * It is there from the start, so it holds plain data and types alone.
 */
export interface GameDescription<Path extends string = string> {
  /** What the server calls it. */
  id: string
  /** The first part of its own calls: `/games/ludo/matches/7/roll`. */
  calls: string
  name: TextKey
  /** For narrow places. */
  short: TextKey
  /** What it is, in a sentence. */
  what: TextKey
  seats: number
  /** Null for a game that the catalogue doesn't list. */
  listing: Listing | null

  /** Its full screens, each with the place that "back" leads to for who came by a link. Their code is named in `core/shell/routes.tsx`. */
  screens: Readonly<Record<Path, string>>
  /** Where its matches are played. All its screens stand below; who is there sees no tab bar, unless it is the hub. */
  home: Path | typeof HUB
  /** Where somebody finds opponents. */
  lobby: Place<Path>
  /** One tap to a game against whoever is there. A cup's game begins there too. */
  quick: Place<Path>
  /** Where the hub begins it, if not with `quick`. */
  fromHub?: Place<Path>
  /** Where people wait at a table. Null for a game that has no such place. */
  table: Place<Path> | null
  /** Where a friend is called to a table of one's own. */
  friend: Place<Path> | null
  /** Whether matches can be looked on at. */
  watched: boolean

  /** What links and conversations call it. Null: a link that invites to it is shown as a plain one. */
  linkName: InviteLinkGame | null
  /** The league that its matches count for. Both kinds of ludo share one. */
  league: 'quiz' | 'monch' | null
  /** Whether this phone holds cups of it for people without an account. */
  guestCups: boolean
  /** Its stall in the market. */
  stall: 'ludo' | 'football' | null
}

/** Says what a game is. Its addresses must be among its screens. */
export const describeGame = <const Game extends GameDescription<keyof Game['screens'] & string>>(game: Game): Game => game
