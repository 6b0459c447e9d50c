/*
 * Runs a whole game locally, with an optional built-in opponent on a timer. The user's calls and
 * the opponent's steps each replace a seat with the next one and then publish a new view. The two
 * sides don't wait for each other, so the view is tied to the round that both have reached. The
 * opponent's chain of timers starts in the constructor and ends at the last round or on `dispose`.
 */
import type { Person } from '#/people/person'
import { houseMove } from './houseMove'
import type { YahtzeeBox } from './yahtzeeScore'
import { duelPrize, maskRival, newYahtzeePlayer, newYahtzeeSeat, placeFor, ROUNDS, throwFor, type YahtzeeSeat } from './yahtzeeSeat'
import { newYahtzeeView, YahtzeeTable } from './yahtzeeTable'

interface HousePlayer {
  person: Person
  /** From 0 to 1. */
  skill: number
}

const FIRST_MS = 2600

/** A game on this phone only: practice, or a duel with a built-in player who gets the same dice and never waits. */
export class OfflineYahtzeeTable extends YahtzeeTable {
  readonly #seed: number
  readonly #house: HousePlayer | null
  #mine = newYahtzeeSeat(null)
  #theirs: YahtzeeSeat | null
  #timer: ReturnType<typeof setTimeout> | undefined
  /**
   * Needed besides `clearTimeout`: if `dispose` runs while a step is publishing, that step still
   * sets its next timer afterwards, and this flag stops it.
   */
  #disposed = false

  constructor(rival: HousePlayer | null, seed = Math.floor(Math.random() * 2 ** 32)) {
    super(newYahtzeeView(rival && newYahtzeePlayer(rival.person)))
    this.#seed = seed
    this.#house = rival
    this.#theirs = rival && newYahtzeeSeat(rival.person)
    if (rival) this.#houseLater(FIRST_MS)
  }

  async roll(held: readonly boolean[]): Promise<readonly number[] | null> {
    // `throwFor` gives null when the throw isn't possible. The seat then stays as it was and
    // nothing is published.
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
    this.#disposed = true
    clearTimeout(this.#timer)
  }

  #houseLater(ms: number): void {
    this.#timer = setTimeout(() => this.#houseStep(), ms)
  }

  /**
   * One throw or one placement, after which it schedules itself again. Any early return ends the
   * chain, because no new timer is set.
   */
  #houseStep(): void {
    const seat = this.#theirs
    if (this.#disposed || !seat || seat.player.round >= ROUNDS) return
    // `#house` and `#theirs` come from the same constructor argument, so a seat here means that
    // there is a house player too.
    const move = houseMove(seat, this.#house!.skill, Math.random)
    const next = 'box' in move ? placeFor(seat, move.box) : throwFor(seat, this.#seed, move.held)
    if (!next) return
    this.#theirs = next
    this.#publish()
    // The pause after filling a box is 1.6 to 4.2 seconds, and after a throw 1.1 to 3.1 seconds.
    this.#houseLater('box' in move ? 1600 + 2600 * Math.random() : 1100 + 2000 * Math.random())
  }

  #publish(): void {
    const { player: me, dice, held } = this.#mine
    const { me: seen, version } = this.get()
    const rival = this.#theirs?.player ?? null
    // The lower of the two rounds: with the user at 4 and the rival at 6, it is 4, and the rival
    // is masked with that number. In practice `ROUNDS` takes the rival's place, so the user's own
    // round decides. The game is thus done only when both sides have finished.
    const shown = Math.min(me.round, rival?.round ?? ROUNDS)
    const done = shown === ROUNDS
    this.set({
      // The same object while the user does nothing, so that the card doesn't render again at every move of the opponent.
      me: seen.dice === dice && seen.log === me.log ? seen : { ...me, dice, held },
      rival: rival && (done ? rival : maskRival(rival, shown)),
      shown,
      state: done ? 'done' : 'playing',
      result: done && rival ? { ...duelPrize(me, rival), void: false } : null,
      version: version + 1,
    })
  }
}
