import { hasSession } from '#/core/session/tokens'
import type { Person } from '#/people/person'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useWalletStore } from '#/rewards/walletStore'
import type { YahtzeeBox } from '../rules/yahtzeeScore'
import { duelPrize, maskRival, newYahtzeePlayer, newYahtzeeSeat, placeFor, ROUNDS, throwFor, type YahtzeeSeat } from '../rules/yahtzeeSeat'
import { newYahtzeeView, YahtzeeTable } from '../table/yahtzeeTable'
import { botMove } from './botMove'

interface BotPlayer {
  person: Person
  /** From 0 to 1. */
  skill: number
}

const FIRST_MS = 2600

/** A game on this phone only: practice, or a duel with a built-in player who gets the same dice and never waits. */
export class OfflineYahtzeeTable extends YahtzeeTable {
  readonly #seed: number
  readonly #house: BotPlayer | null
  #mine = newYahtzeeSeat(null)
  #theirs: YahtzeeSeat | null
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(opponent: BotPlayer | null, seed = Math.floor(Math.random() * 2 ** 32)) {
    super(newYahtzeeView(opponent && newYahtzeePlayer(opponent.person)))
    this.#seed = seed
    this.#house = opponent
    this.#theirs = opponent && newYahtzeeSeat(opponent.person)
    if (opponent) this.#houseLater(FIRST_MS)
  }

  async roll(held: readonly boolean[]): Promise<readonly number[] | null> {
    const seat = throwFor(this.#mine, this.#seed, held)
    if (!seat) return null
    this.#mine = seat
    this.#publish()
    return seat.dice
  }

  async score(box: YahtzeeBox): Promise<boolean> {
    const seat = placeFor(this.#mine, box)
    if (!seat) return false
    this.#mine = seat
    this.#publish()
    return true
  }

  async leave(): Promise<boolean> {
    this.dispose()
    return true
  }

  dispose(): void {
    clearTimeout(this.#timer)
    // The user's full card counts even if they leave, so the opponent finishes at once.
    let isOpen = this.#mine.player.round >= ROUNDS
    while (isOpen) isOpen = this.#houseStep() !== null
  }

  #houseLater(ms: number): void {
    this.#timer = setTimeout(() => {
      const pause = this.#houseStep()
      if (pause !== null) this.#houseLater(pause)
    }, ms)
  }

  /** Makes the opponent's next move. Returns the pause after it in ms; null if there is none left. */
  #houseStep(): number | null {
    const seat = this.#theirs
    if (!seat || seat.player.round >= ROUNDS) return null
    const move = botMove(seat, this.#house!.skill, Math.random)
    const next = 'box' in move ? placeFor(seat, move.box) : throwFor(seat, this.#seed, move.held)
    if (!next) return null
    this.#theirs = next
    this.#publish()
    return 'box' in move ? 1600 + 2600 * Math.random() : 1100 + 2000 * Math.random()
  }

  #publish(): void {
    const { player: me, dice, held } = this.#mine
    const { me: seen, version } = this.get()
    const opponent = this.#theirs?.player ?? null
    const shown = Math.min(me.round, opponent?.round ?? ROUNDS)
    const done = shown === ROUNDS
    const prize = done && opponent ? duelPrize(me, opponent) : null
    // With an account, the server manages the coins and doesn't know this game.
    const result = prize && { ...prize, ...(hasSession() && { coins: 0, xp: 0 }), void: false }
    if (result) {
      useWalletStore.getState().addCoins(result.coins)
      useProgressStore.getState().addXp(result.xp)
    }
    this.set({
      // The same object while the user does nothing, so that the card doesn't render again at every move of the opponent.
      me: seen.dice === dice && seen.log === me.log ? seen : { ...me, dice, held },
      opponent: opponent && (done ? opponent : maskRival(opponent, shown)),
      shown,
      state: done ? 'done' : 'playing',
      result,
      version: version + 1,
    })
  }
}
