import { type FollowedMatch, followMatch, type MatchWire } from '#/games/platform/match/followMatch'
import { type GameMatch, type MatchStep, ownSeat } from '#/games/platform/match/gameMatch'
import { newId } from '#/lib/newId'
import type { YahtzeeBox } from '../rules/yahtzeeScore'
import { YahtzeeTable } from '../table/yahtzeeTable'
import { fetchYahtzeeMatch, leaveYahtzeeMatch, onYahtzeeEvent, yahtzeeRoll, yahtzeeScore } from './yahtzeeCalls'
import { viewOf } from './yahtzeeWire'

/** A game on the server, which throws the dice and checks the rules. Every message from it contains the whole new state. */
export class OnlineYahtzeeTable extends YahtzeeTable {
  readonly #id: number
  /** Null for spectators. */
  readonly #seat: number | null
  #wire: GameMatch
  readonly #followed: FollowedMatch
  /** The last action that was sent, and its key. */
  #sent = { action: '', key: '' }

  constructor(match: GameMatch, watch: boolean) {
    const seat = ownSeat(match, watch)
    super(viewOf(match, seat, false, 0))
    this.#id = match.id
    this.#seat = seat
    this.#wire = match
    const wire: MatchWire<MatchStep> = {
      read: fetchYahtzeeMatch,
      listen: (id, listener) =>
        onYahtzeeEvent(id, ({ what, seat, version, match: serverMatch }) => {
          const isKnown = what !== 'lapsed' && (this.get().busy || version <= this.#wire.version)
          // The user's private data comes only with their own requests. They may also play on another phone.
          listener({ match: { ...serverMatch, version, me: this.#wire.me } })
          if (seat === this.#seat && !isKnown) void this.#followed.resync()
        }),
    }
    this.#followed = followMatch(
      match.id,
      {
        showMatch: (read) => this.#take(read),
        onUpdate: ({ result }) =>
          result && !this.#wire.result && this.#take({ ...this.#wire, result, state: result.void ? 'void' : 'done' }),
        onUnavailable: () => {},
      },
      { wire, watch, knownMatch: match, quiet: 'away' },
    )
  }

  async roll(held: readonly boolean[]): Promise<readonly number[] | null> {
    const { round, rolls } = this.get().me
    const match = await this.#act(`roll ${round} ${rolls}`, (key) => yahtzeeRoll(this.#id, round, held, key))
    return match && viewOf(match, this.#seat, false, 0).me.dice
  }

  async score(box: YahtzeeBox): Promise<boolean> {
    const { round } = this.get().me
    return (await this.#act(`score ${round}`, (key) => yahtzeeScore(this.#id, round, box, key))) !== null
  }

  leave(): Promise<boolean> {
    return this.#followed.resign(leaveYahtzeeMatch(this.#id))
  }

  dispose(): void {
    this.#followed.stop()
  }

  /**
   * One action at a time. Until the state changes, the same action keeps its key, so that a throw whose response was lost isn't made twice.
   */
  async #act(action: string, send: (key: string) => Promise<GameMatch>): Promise<GameMatch | null> {
    if (this.get().busy) return null
    this.set({ busy: true })
    if (this.#sent.action !== action) this.#sent = { action, key: newId() }
    let match: GameMatch | null = null
    await this.#followed.performAction(async () => {
      match = await send(this.#sent.key)
      return { match }
    })
    // Applied before this resolves, so that the caller finds the new state at the table.
    if (match) await this.#followed.applyMatch(match)
    this.set({ busy: false })
    return match
  }

  #take(match: GameMatch): void {
    const { me, version, busy } = this.get()
    const view = viewOf(match, this.#seat, busy, version + 1)
    // The same object while the user does nothing, so that the card doesn't render again at every move of the opponent.
    this.set({ ...view, me: JSON.stringify(view.me) === JSON.stringify(me) ? me : view.me })
    this.#wire = match
  }
}
