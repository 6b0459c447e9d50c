import { chess } from '../chess/game'
import { football } from '../football/game'
import { monch, monch2 } from '../ludo/game'
import { nard } from '../nard/game'
import { quiz } from '../quiz/game'
import { yahtzee } from '../yahtzee/game'
import { type GameDescription, HUB, type Listing } from './game'

/** Every game of the app, in the order in which they are listed. All other lists of games are made from this one. */
export const GAMES = [quiz, monch, monch2, football, chess, yahtzee, nard] as const

type Game = (typeof GAMES)[number]
/** Every game, also those that the catalogue doesn't list. */
export type AnyGameId = Game['id']
type Listed = Extract<Game, { listing: Listing }>
/** The games of the catalogue. */
export type GameId = Listed['id']
/** Those of which this phone holds cups by itself. */
export type GuestCupGame = Extract<Game, { guestCups: true }>['id']
/** The addresses of all games' screens. */
export type GameScreenPath = { [Each in Game as Each['id']]: keyof Each['screens'] }[AnyGameId]

const byId: ReadonlyMap<string, GameDescription> = new Map([
  ...GAMES.map((game) => [game.linkName ?? game.id, game] as const),
  ...GAMES.map((game) => [game.id, game] as const),
])

/** What is known of a game, by the server's name for it or by that of a link. Null: this version doesn't know it. */
export const gameOf = (id: string | null | undefined): GameDescription | null => byId.get(id ?? '') ?? null

/** The one name under which a game is known here, whatever a link or a conversation calls it. What this version doesn't know keeps its own. */
export const gameIdOf = (name: string): string => gameOf(name)?.id ?? name

/** The first parts of the addresses under which games have their screens. */
export const GAME_HOMES: readonly string[] = [...new Set(GAMES.map(({ home }) => home))].filter((home) => home !== HUB)

/** Every game's screens, with the place that "back" leads to. */
export const GAME_SCREENS = Object.assign({}, ...GAMES.map(({ screens }) => screens)) as Readonly<Record<GameScreenPath, string>>
