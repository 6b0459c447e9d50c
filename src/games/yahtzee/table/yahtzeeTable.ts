import { useSyncExternalStore } from 'react'
import type { YahtzeeBox } from '../rules/yahtzeeScore'
import { NO_HOLDS, newYahtzeePlayer, type YahtzeeOutcome, type YahtzeePlayer } from '../rules/yahtzeeSeat'

export interface YahtzeeResult {
  /** Null if the server has sent no result for this player. */
  outcome: YahtzeeOutcome | null
  coins: number
  xp: number
  /** The game doesn't count. */
  void: boolean
}

/** Everything that a screen shows of a game. */
export interface YahtzeeView {
  kind: 'duel' | 'practice'
  /** Whether the match is on the server. */
  live: boolean
  /** The user is a spectator. `me` is then the first player, and the result is theirs. */
  watching: boolean
  matchId: number | null
  isArranged: boolean
  state: 'playing' | 'done'
  /** `held`: which dice were held in the last throw. */
  me: YahtzeePlayer & { dice: readonly number[] | null; held: readonly boolean[] }
  opponent: YahtzeePlayer | null
  /** How many rounds of the opponent may be shown. */
  shown: number
  /** Whether a request is running. */
  busy: boolean
  /** Only after a duel. */
  result: YahtzeeResult | null
  /** Increases with every change. */
  version: number
}

/** A game as its screen uses it, whether it runs on this phone or on the server: a view with listeners, and the user's actions. */
export abstract class YahtzeeTable {
  #view: YahtzeeView
  readonly #listeners = new Set<() => void>()

  constructor(view: YahtzeeView) {
    this.#view = view
  }

  readonly get = (): YahtzeeView => this.#view

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  protected set(changes: Partial<YahtzeeView>): void {
    this.#view = { ...this.#view, ...changes }
    for (const listener of [...this.#listeners]) listener()
  }

  /** Throws the dice and returns them; null if no throw was made. */
  abstract roll(held: readonly boolean[]): Promise<readonly number[] | null>
  /** Returns whether the dice were written into the box. */
  abstract score(box: YahtzeeBox): Promise<boolean>
  /** Resigns the game. Returns false if the server couldn't be told. */
  abstract leave(): Promise<boolean>
  /** Called when the table is no longer shown. */
  abstract dispose(): void
}

export const useYahtzeeView = (table: YahtzeeTable): YahtzeeView => useSyncExternalStore(table.subscribe, table.get)

/** A table at which nothing has happened yet. */
export const newYahtzeeView = (opponent: YahtzeePlayer | null): YahtzeeView => ({
  kind: opponent ? 'duel' : 'practice',
  live: false,
  watching: false,
  matchId: null,
  isArranged: false,
  state: 'playing',
  me: { ...newYahtzeePlayer(null), dice: null, held: NO_HOLDS },
  opponent,
  shown: 0,
  busy: false,
  result: null,
  version: 0,
})
