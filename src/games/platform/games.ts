import { chess } from '../chess/game'
import { football } from '../football/game'
import { monch, monch2 } from '../ludo/game'
import { nard } from '../nard/game'
import { quiz } from '../quiz/game'
import { yahtzee } from '../yahtzee/game'
import { type GameDescription, HUB, type Listing } from './game'

/** Every game of the app, in display order. All other lists of games are derived from this one. */
export const GAMES = [quiz, monch, monch2, football, chess, yahtzee, nard] as const

type Game = (typeof GAMES)[number]
/** Every game, including those outside the catalogue. */
export type AnyGameId = Game['id']
type Listed = Extract<Game, { listing: Listing }>
/** The games of the catalogue. */
export type GameId = Listed['id']
/** The games whose cups this phone can run by itself. */
export type GuestCupGame = Extract<Game, { guestCups: true }>['id']
/** The paths of all games' screens. */
export type GameScreenPath = { [Each in Game as Each['id']]: keyof Each['screens'] }[AnyGameId]

const byId: ReadonlyMap<string, GameDescription> = new Map([
  ...GAMES.map((game) => [game.linkName ?? game.id, game] as const),
  ...GAMES.map((game) => [game.id, game] as const),
])

/** Finds a game by the server's name or by its name in links. Null if this version doesn't know it. */
export const gameOf = (id: string | null | undefined): GameDescription | null => byId.get(id ?? '') ?? null

/** Converts any name of a game, such as one from a link or conversation, to its id. Unknown names stay unchanged. */
export const gameIdOf = (name: string): string => gameOf(name)?.id ?? name

/** The root paths of all games with their own screens. */
export const GAME_HOMES: readonly string[] = [...new Set(GAMES.map(({ home }) => home))].filter((home) => home !== HUB)

/** The screens of all games, each with the place where "back" leads. */
export const GAME_SCREENS = Object.assign({}, ...GAMES.map(({ screens }) => screens)) as Readonly<Record<GameScreenPath, string>>
