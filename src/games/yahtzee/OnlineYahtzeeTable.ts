import { haptic } from '#/core/device/haptics'
import { isChannelSubscribed, isRealtimeConnected, onChannelReady } from '#/core/realtime/socket'
import { noteOpened } from '#/games/platform/hub/rooms'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { onMatchSettled } from '#/games/platform/match/matchEvents'
import { keepPresent } from '#/games/platform/match/presence'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from '#/games/platform/match/transport'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { fetchYahtzeeMatch, leaveYahtzeeMatch, onYahtzeeEvent, type YahtzeeEvent, yahtzeeRoll, yahtzeeScore } from './yahtzeeCalls'
import { viewOf } from './yahtzeeMatch'
import type { YahtzeeBox } from './yahtzeeScore'
import { YahtzeeTable } from './yahtzeeTable'

const POLL_MS = 4000

const seatIn = (match: GameMatch) => numberOf(fieldsOf(match.me).seat) ?? 0

/** A game that the server keeps: it throws the dice and knows the rules, and every word of it is the new state. */
export class OnlineYahtzeeTable extends YahtzeeTable {
  readonly #id: number
  readonly #seat: number
  #wire: GameMatch
  #disposed = false
  readonly #endings: (() => void)[]
  /** The deed that was last sent, and its key. */
  #sent = { deed: '', key: '' }

  constructor(match: GameMatch) {
    super(viewOf(match, seatIn(match), false, 0))
    this.#id = match.id
    this.#seat = seatIn(match)
    this.#wire = match
    noteOpened(match.id)
    watchMatchChannel(match.id)
    const timer = setInterval(() => this.#poll(), POLL_MS)
    this.#endings = [
      onYahtzeeEvent(match.id, (event) => this.#hear(event)),
      onMatchSettled((id) => id === match.id && void this.#refresh()),
      onChannelReady(() => void this.#refresh(), matchChannel(match.id)),
      keepPresent(match.id),
      () => clearInterval(timer),
      () => unwatchMatchChannel(match.id),
    ]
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
      this.#take(await leaveYahtzeeMatch(this.#id))
      return true
    } catch {
      void this.#refresh(true)
      return false
    }
  }

  dispose(): void {
    this.#disposed = true
    for (const end of this.#endings.splice(0)) end()
  }

  /** One at a time. Until the state moves on, the same deed keeps its key: a throw whose answer was lost is not made twice. */
  async #act(deed: string, send: (key: string) => Promise<GameMatch>): Promise<GameMatch | null> {
    if (this.get().busy) return null
    this.set({ busy: true })
    if (this.#sent.deed !== deed) this.#sent = { deed, key: newId() }
    try {
      const match = await send(this.#sent.key)
      this.#take(match, false)
      return match
    } catch {
      this.set({ busy: false })
      void this.#refresh(true)
      return null
    }
  }

  #take(match: GameMatch, busy = this.get().busy): void {
    if (this.#disposed) return
    const { me, version } = this.get()
    const view = viewOf(match, this.#seat, busy, version + 1)
    // The same record while I do nothing: the card isn't drawn again at every move of the rival.
    this.set({ ...view, me: JSON.stringify(view.me) === JSON.stringify(me) ? me : view.me })
    this.#wire = match
  }

  #hear({ what, seat, version, match }: YahtzeeEvent): void {
    if (version < this.#wire.version) return
    // What only I may see comes with my own calls.
    this.#take({ ...match, me: this.#wire.me })
    if (what === 'lapsed' && seat === this.#seat) void this.#refresh()
  }

  async #refresh(quiet = false): Promise<void> {
    try {
      const match = await fetchYahtzeeMatch(this.#id)
      if (match.version >= this.#wire.version || match.state !== this.#wire.state) this.#take(match)
    } catch {
      if (!quiet && !this.#disposed) haptic('warning')
    }
  }

  #poll(): void {
    const live = isRealtimeConnected() && isChannelSubscribed(matchChannel(this.#id))
    if (this.get().state === 'playing' && !live) void this.#refresh(true)
  }
}
