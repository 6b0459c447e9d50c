import { createStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { playChant, type TerraceStyle } from '#/core/sound/crowd'
import { playSfx } from '#/core/sound/sfx'
import { useFootballStore } from '../footballStore'
import { normalizeCrowd } from '../kit'
import { endSequence, goalSequence, timedCue } from '../matchSounds'
import { applyShotLocally, type FootballState, type LocalShotResult, newFootballState } from '../rules/footballState'
import type { ShotContact } from '../rules/simulateShot'
import { type FootballSide, type Spot, worldPositions } from '../rules/world'
import type { AimPreview } from '../stage/aim'
import type { PlaybackMark } from '../stage/playback'
import type { Schedule } from '../useSchedule'
import { drillState, drillWon, PRACTICE_DRILLS, shotHint } from './drills'
import { pickBotShot, type Shot } from './pickBotShot'
import { previewShot, type ShotPreview } from './previewShot'

/** The coach's message. `n` distinguishes messages with the same text. */
interface CoachLine {
  head: TextKey
  sub?: TextKey
  n: number
}

export interface PracticeView {
  /** Index of the drill, then the match against the built-in opponent, then the end. */
  step: number | 'match' | 'done'
  state: FootballState
  /** A shot is playing. */
  busy: boolean
  line: CoachLine | null
  /** The user has already pulled a disc in this drill, so the coach stops showing how. */
  tried: boolean
  /** Set when the drill is completed. */
  praise: TextKey | null
  /** Seconds left in the match. */
  seconds: number
}

/** The component that shows the shots. */
interface PracticeStage {
  play: (frames: Float64Array, contacts: readonly ShotContact[], marks: readonly PlaybackMark[]) => Promise<void>
  still: (bodies: readonly Spot[]) => void
  flash: (side: FootballSide) => void
}

const MATCH_SECONDS = 60
const BOT_THINKS_MS = 750

/** Four drills and a minute against the built-in opponent. Everything runs on this phone. */
export class Practice {
  readonly store = createStore<PracticeView>(() => ({
    step: 0,
    state: drillState(PRACTICE_DRILLS[0]!),
    busy: false,
    line: null,
    tried: false,
    praise: null,
    seconds: MATCH_SECONDS,
  }))
  readonly preview = createStore<ShotPreview | null>(() => null)
  #aimed: AimPreview | null = null
  #frame: number | undefined
  /** Increases with every drill and match, so that callbacks of earlier ones are ignored. */
  #round = 0
  #lines = 0
  #misses = 0
  readonly #timers = new Set<ReturnType<typeof setTimeout>>()
  #botTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly stage: () => PracticeStage | null,
    private readonly random: () => number = Math.random,
  ) {}

  get #view(): PracticeView {
    return this.store.getState()
  }
  get #terrace(): TerraceStyle {
    return normalizeCrowd(useFootballStore.getState().kit.crowd)
  }
  /** Whether the user may shoot. */
  get canShoot(): boolean {
    return canShoot(this.#view)
  }

  /** Starts with the first drill. Returns a function that ends the practice. */
  start(): () => void {
    this.#startDrill(0)
    return () => {
      this.#round++
      clearTimeout(this.#botTimer)
      for (const timer of this.#timers) clearTimeout(timer)
      this.#timers.clear()
    }
  }

  skipDrill(): void {
    const { step } = this.#view
    if (typeof step === 'number') this.#startDrill(step + 1)
  }

  markTried(): void {
    this.store.setState({ tried: true })
  }

  /** Previews the current aim, at most once per frame. Null if the user isn't aiming. */
  aimAt(aim: AimPreview | null): void {
    this.#aimed = aim
    if (aim) this.#frame ??= requestAnimationFrame(() => this.#preview())
    else this.preview.setState(null, true)
  }

  #preview(): void {
    this.#frame = undefined
    const { step, state } = this.#view
    const shown = this.#aimed && typeof step === 'number' && this.canShoot
    this.preview.setState(shown ? previewShot(PRACTICE_DRILLS[step]!, state, this.#aimed!) : null, true)
  }

  async shootDisc(disc: number, ix: number, iy: number): Promise<void> {
    if (!this.canShoot) return
    haptic('medium')
    await this.#play('a', { disc, ix, iy })
  }

  readonly #later: Schedule = (run, ms) => {
    const timer = setTimeout(() => {
      this.#timers.delete(timer)
      run()
    }, ms)
    this.#timers.add(timer)
  }
  /** Schedules a callback that is skipped if the drill or match has ended. */
  readonly #laterHere: Schedule = (run, ms) => {
    const round = this.#round
    this.#later(() => round === this.#round && run(), ms)
  }

  /** For changes after which it may be the built-in opponent's turn. */
  #set(change: Partial<PracticeView>): void {
    this.store.setState(change)
    clearTimeout(this.#botTimer)
    const { step, busy, state } = this.#view
    if (step === 'match' && !busy && state.turn === 'b') this.#botTimer = setTimeout(() => this.#botShoots(), BOT_THINKS_MS)
  }

  #say(head: TextKey, sub?: TextKey, ms?: number): CoachLine {
    const line = { head, sub, n: ++this.#lines }
    if (ms) this.#laterHere(() => this.#view.line === line && this.store.setState({ line: null }), ms)
    return line
  }

  #startDrill(step: number): void {
    const drill = PRACTICE_DRILLS[step]
    if (!drill) {
      this.#startMatch()
      return
    }
    this.#round++
    this.#misses = 0
    const line = this.#say(`football.practice.${drill.id}.head`, `football.practice.${drill.id}.sub`)
    this.#begin({ step, state: drillState(drill), line })
  }

  #startMatch(): void {
    this.#round++
    useFootballStore.getState().markPractice()
    const line = this.#say('football.practice.match.head', 'football.practice.match.sub', 3500)
    this.#begin({ step: 'match', state: newFootballState('a'), line })
    playSfx('whistle-kickoff')
    this.#tick()
    this.#laterHere(() => playChant(10), 18_000 + 12_000 * this.random())
  }

  #begin(change: Pick<PracticeView, 'step' | 'state' | 'line'>): void {
    this.#set({ ...change, busy: false, tried: false, praise: null, seconds: MATCH_SECONDS })
    this.stage()?.still(change.state.bodies)
  }

  #tick(): void {
    this.#laterHere(() => {
      // The clock stops while the page is hidden.
      const seconds = this.#view.seconds - (globalThis.document?.hidden ? 0 : 1)
      this.store.setState({ seconds })
      if (seconds > 0) this.#tick()
      else this.#finish()
    }, 1000)
  }

  #finish(): void {
    this.#round++
    const { a, b } = this.#view.state.score
    endSequence(this.#later, a > b ? 'win' : a < b ? 'lose' : 'draw')
    this.#set({ step: 'done', busy: false, line: null })
    useFootballStore.getState().markPractice()
  }

  #botShoots(): void {
    const shot = pickBotShot(this.#view.state.bodies, 'b', 'easy', this.random)
    if (shot) void this.#play('b', shot)
  }

  async #play(side: FootballSide, shot: Shot): Promise<void> {
    const round = this.#round
    const result = applyShotLocally(this.#view.state, side, shot.disc, shot.ix, shot.iy)
    const { frames, contacts } = result.turn
    this.#set({ busy: true })
    playSfx('kick')
    await this.stage()?.play(frames, contacts, timedCue(frames, contacts))
    if (round !== this.#round) return
    const { step } = this.#view
    if (typeof step === 'number') this.#judge(step, shot, result)
    else this.#goOn(side, result)
  }

  #judge(step: number, shot: Shot, { state, turn, goal }: LocalShotResult): void {
    const drill = PRACTICE_DRILLS[step]!
    const head = `football.practice.${drill.id}.head` as const
    const playGoalSound = (cue: 'goal' | 'goal-against') => {
      playSfx('net')
      this.#later(() => playSfx(cue, { terrace: this.#terrace }), 180)
    }
    if (goal === 'b') {
      playGoalSound('goal-against')
      this.#set({ state: drillState(drill), busy: false, line: this.#say(head, 'football.practice.miss.own') })
      return
    }

    const after = worldPositions(turn.world)
    // After a goal, the state contains the kick-off position, which the drill doesn't use.
    const shown: FootballState = { ...state, bodies: goal ? [...drill.bodies] : after }
    if (drillWon(drill, after, goal)) {
      if (drill.win === 'score') playGoalSound('goal')
      else playSfx('correct')
      haptic('success')
      this.stage()?.flash('a')
      this.#set({ state: shown, busy: false, praise: `football.practice.${drill.id}.done` })
      this.#laterHere(() => this.#startDrill(step + 1), 1400)
      return
    }
    this.#misses++
    const hint = shotHint(drill, this.#view.state.bodies, after, shot)
    this.#set({
      state: shown,
      busy: false,
      line: this.#say(head, `football.practice.miss.${hint}`),
      // After two misses, the coach shows the pull again.
      ...(this.#misses > 1 && { tried: false }),
    })
    this.#laterHere(() => this.#set({ state: drillState(drill) }), 900)
  }

  #goOn(side: FootballSide, { state, goal }: LocalShotResult): void {
    const change: Partial<PracticeView> = { state, busy: false }
    if (goal) {
      const isMyGoal = goal === 'a'
      goalSequence(this.#later, isMyGoal ? 'goal' : 'goal-against', this.#terrace, isMyGoal ? 10 : 0)
      haptic(isMyGoal ? 'success' : 'error')
      this.stage()?.flash(goal)
      change.line = this.#say(isMyGoal ? 'football.practice.match.scored' : 'football.practice.match.conceded', undefined, 1800)
    } else if (side === 'b') {
      playSfx('turn')
      haptic('light')
    }
    this.#set(change)
  }
}

export const canShoot = ({ step, busy, state }: PracticeView): boolean => step !== 'done' && !busy && state.turn === 'a'
