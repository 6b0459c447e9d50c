import { type FollowedMatch, followMatch, type MatchWire } from '#/games/platform/match/followMatch'
import { type GameMatch, type MatchStep, ownSeat } from '#/games/platform/match/gameMatch'
import { newId } from '#/lib/newId'
import { fetchYahtzeeMatch, leaveYahtzeeMatch, onYahtzeeEvent, yahtzeeRoll, yahtzeeScore } from './yahtzeeCalls'
import { viewOf } from './yahtzeeMatch'
import type { YahtzeeBox } from './yahtzeeScore'
import { YahtzeeTable } from './yahtzeeTable'

/** A game that the server keeps: it throws the dice and knows the rules, and every word of it is the new state. */
export class OnlineYahtzeeTable extends YahtzeeTable {
  readonly #id: number
  /** Null: the person only looks on. */
  readonly #seat: number | null
  #wire: GameMatch
  readonly #followed: FollowedMatch
  /** The deed that was last sent, and its key. */
  #sent = { deed: '', key: '' }

  constructor(match: GameMatch, watch: boolean) {
    const seat = ownSeat(match, watch)
    super(viewOf(match, seat, false, 0))
    this.#id = match.id
    this.#seat = seat
    this.#wire = match
    const wire: MatchWire<MatchStep> = {
      read: fetchYahtzeeMatch,
      listen: (id, hear) =>
        onYahtzeeEvent(id, ({ what, seat, version, match: told }) => {
          // What only I may see comes with my own calls.
          hear({ match: { ...told, version, me: this.#wire.me } })
          if (what === 'lapsed' && seat === this.#seat) void this.#followed.resync()
        }),
    }
    this.#followed = followMatch(
      match.id,
      {
        adopt: (read) => this.#take(read),
        hear: ({ result }) => result && !this.#wire.result && this.#take({ ...this.#wire, result, state: result.void ? 'void' : 'done' }),
        fail: () => {},
      },
      { wire, watch, held: match, quiet: 'away' },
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

  async leave(): Promise<boolean> {
    try {
      await this.#followed.take(await leaveYahtzeeMatch(this.#id))
      return true
    } catch {
      void this.#followed.resync()
      return false
    }
  }

  dispose(): void {
    this.#followed.stop()
  }

  /** One at a time. Until the state moves on, the same deed keeps its key: a throw whose answer was lost is not made twice. */
  async #act(deed: string, send: (key: string) => Promise<GameMatch>): Promise<GameMatch | null> {
    if (this.get().busy) return null
    this.set({ busy: true })
    if (this.#sent.deed !== deed) this.#sent = { deed, key: newId() }
    let match: GameMatch | null = null
    await this.#followed.act(async () => {
      match = await send(this.#sent.key)
      return { match }
    })
    // Whoever waits for it finds it on the table.
    if (match) await this.#followed.take(match)
    this.set({ busy: false })
    return match
  }

  #take(match: GameMatch): void {
    const { me, version, busy } = this.get()
    const view = viewOf(match, this.#seat, busy, version + 1)
    // The same record while I do nothing: the card isn't drawn again at every move of the rival.
    this.set({ ...view, me: JSON.stringify(view.me) === JSON.stringify(me) ? me : view.me })
    this.#wire = match
  }
}
