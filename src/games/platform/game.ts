import type { TextKey } from '#/core/i18n/translate'
import type { InviteLinkGame } from '#/core/rules/gameLinks'

/** The shelves of the catalogue, in display order. There are no group games yet. */
export const GAME_SHELVES = ['quick', 'board', 'group'] as const
export type GameShelf = (typeof GAME_SHELVES)[number]

export type Range = readonly [least: number, most: number]

/** The tab where games without their own screens are played. */
export const HUB = '/game'

/** How the catalogue shows a game. */
export interface Listing {
  /** The file name of its pictures: `public/game/art/chess.webp` and `chess-icon.webp`. Both kinds of ludo share theirs. */
  art: string
  /** The files in `remote/game/screens`. `scripts/screenshots.mjs` takes them. */
  screenshots: readonly string[]
  /** A CSS colour that follows the theme. */
  tint: string
  /** How long a match usually takes. */
  minutes: Range
  /** The number of players to show without a server. */
  players: number | null
  shelf: GameShelf
  isNew: boolean
}

/** One of the game's screens or the hub, optionally with a query. */
type Place<Path extends string> = Path | typeof HUB | `${Path | typeof HUB}?${string}`

/**
 * Everything that the app knows about a game. The compiler reports what is missing elsewhere (a screen for each address, a stall, texts).
 * It is loaded at startup, so it contains only plain data and types.
 */
export interface GameDescription<Path extends string = string> {
  /** The server's name for the game. */
  id: string
  /** The first part of its own API paths: `/games/ludo/matches/7/roll`. */
  calls: string
  name: TextKey
  /** A short name for narrow places. */
  short: TextKey
  /** A description in one sentence. */
  what: TextKey
  seats: number
  /** Null if the catalogue doesn't list the game. */
  listing: Listing | null

  /**
   * Its full screens, each with the place where "back" leads if a link opened the screen. Their code is named in `app/routes.tsx`.
   */
  screens: Readonly<Record<Path, string>>
  /** Where its matches are played. All its screens are below this path and hide the tab bar, unless it is the hub. */
  home: Path | typeof HUB
  /** Where the user finds opponents. */
  lobby: Place<Path>
  /** Starts a game against any available opponent with one tap. Cup games start here too. */
  quick: Place<Path>
  /** Where the hub starts the game, if not with `quick`. */
  fromHub?: Place<Path>
  /** Where players wait at a table; null for games without tables. */
  table: Place<Path> | null
  /** Where the user invites a friend to their own table. */
  friend: Place<Path> | null
  /** Whether matches can be watched. */
  watched: boolean

  /** Its name in links and conversations. Null: an invitation to it is shown as a plain link. */
  linkName: InviteLinkGame | null
  /** The league for which its matches count. Both kinds of ludo share one. */
  league: 'quiz' | 'monch' | null
  /** Whether this phone runs cups of the game for users without an account. */
  guestCups: boolean
  /** Its stall in the market. */
  stall: 'ludo' | 'football' | null
}

/** Describes a game. Its addresses must be among its screens. */
export const describeGame = <const Game extends GameDescription<keyof Game['screens'] & string>>(game: Game): Game => game
