import { useSyncExternalStore } from 'react'
import type { YahtzeeBox } from './yahtzeeScore'
import { NO_HOLDS, newYahtzeePlayer, type YahtzeeOutcome, type YahtzeePlayer } from './yahtzeeSeat'

export interface YahtzeeResult {
  /** Null when the server says nothing of this player. */
  outcome: YahtzeeOutcome | null
  coins: number
  xp: number
  /** It counts for nobody. */
  void: boolean
}

/** All that a screen shows of a game. */
export interface YahtzeeView {
  kind: 'duel' | 'practice'
  /** A match on the server. */
  live: boolean
  /** The person has no seat here: `me` is the first player, and the result is theirs. */
  watching: boolean
  matchId: number | null
  state: 'playing' | 'done'
  /** `held`: as the dice were last thrown. */
  me: YahtzeePlayer & { dice: readonly number[] | null; held: readonly boolean[] }
  rival: YahtzeePlayer | null
  /** So many rounds of the rival may be seen. */
  shown: number
  /** The server is being asked. */
  busy: boolean
  /** Of a duel that is over. */
  result: YahtzeeResult | null
  /** One more with every change. */
  version: number
}

/** A game as its screen holds it, wherever the dice fall: a view that can be followed, and what the player may do. */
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

  /** The dice after the throw; null when there was none. */
  abstract roll(held: readonly boolean[]): Promise<readonly number[] | null>
  /** Whether the dice were written into the box. */
  abstract score(box: YahtzeeBox): Promise<boolean>
  /** Gives the game up. False: the server couldn't be told. */
  abstract leave(): Promise<boolean>
  /** Nobody looks at it any more. */
  abstract dispose(): void
}

export const useYahtzeeView = (table: YahtzeeTable): YahtzeeView => useSyncExternalStore(table.subscribe, table.get)

/** A table at which nothing has happened yet. */
export const newYahtzeeView = (rival: YahtzeePlayer | null): YahtzeeView => ({
  kind: rival ? 'duel' : 'practice',
  live: false,
  watching: false,
  matchId: null,
  state: 'playing',
  me: { ...newYahtzeePlayer(null), dice: null, held: NO_HOLDS },
  rival,
  shown: 0,
  busy: false,
  result: null,
  version: 0,
})
