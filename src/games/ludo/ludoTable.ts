import { createStore, type StoreApi } from 'zustand'
import { haptic } from '#/core/device/haptics'
import type { PresenceBySeat } from '#/games/platform/match/gameMatch'
import { useWalletStore } from '#/rewards/walletStore'
import type { TextKey } from '#/ui/i18n/translate'
import { playSfx } from '#/ui/sound/sfx'
import { LUDO_HOME } from './ludoGrid'
import { STEP_MS, stepsOf } from './ludoMotion'
import { type LudoEvent, type LudoResult, movablePawns } from './ludoRules'
import { isLudoOver, type LudoState, ludoSeatToMove } from './ludoState'

export const LUDO_TIMING = {
  /** A die in the air: the person's own, and anybody else's. */
  throwMs: 900,
  otherThrowMs: 560,
  /** A value that came late is still seen to fall. */
  leastFallMs: 420,
  /** Until the only pawn that can move goes by itself, and until the house moves. */
  moveMs: 620,
  sayMs: 1500,
  payMs: 1300,
}

const PER_SEAT = [0, 1, 2, 3]

export interface LudoTable {
  game: LudoState
  /** The seat from which the person looks at the board. */
  me: number
  watching: boolean
  /** By seat number: how many pawns each has taken, and what that has earned in this game. */
  kills: readonly number[]
  coins: readonly number[]
  /** By seat number: what each threw last, and how often they have thrown. */
  rolls: readonly { value: number; turn: number }[]
  presence: PresenceBySeat
  /** The seat whose die is in the air: until it lands, nobody sees whose turn comes next. */
  throwing: number | null
  /** The last throw that has come to rest. `n`: another number for each. */
  landed: { seat: number; value: number; n: number } | null
  /** The server was asked for the person's roll or move. */
  asking: boolean
  /** Steps that others have made are being shown. */
  replaying: boolean
  /** The house plays for the person, who seems to be away. */
  autoplay: boolean
  /** What has just happened, in words. */
  say: { key: TextKey; n: number } | null
  /** What the person's last capture has earned. */
  pay: { coins: number; victim: number; n: number } | null
  /** Another number whenever the board was replaced: then nothing walks. */
  jump: number
  /** When the turn ends, by the server's clock. Null where there is no server. */
  deadlineAt: number | null
}

export interface LudoTableHandle {
  store: StoreApi<LudoTable>
  /** Takes a result over, and tells of it when pawn or die have come to rest: after the ms that it gives. */
  show: (result: LudoResult, bounty: (event: Capture, kills: number) => number) => number
  /** The captures so far, also those that are still to be seen. */
  kills: () => readonly number[]
  /** Replaces everything: a board from the server, which nothing leads to. */
  replace: (table: Partial<LudoTable>) => void
  throwDie: (seat: number) => void
  /** The die comes down without a value: the server has refused. */
  dropDie: () => void
  say: (key: TextKey, ms?: number) => void
  later: (ms: number, run: () => unknown) => () => void
  close: () => void
}
export type Capture = Extract<LudoEvent, { t: 'capture' }>

const add = (list: readonly number[], seat: number, by: number) => list.map((value, at) => (at === seat ? value + by : value))

/** What the dice show on a board that nobody has seen yet. */
const rollsOf = (game: LudoState): LudoTable['rolls'] =>
  PER_SEAT.map((seat) => ({ value: (seat === ludoSeatToMove(game) && game.dice) || 1, turn: 0 }))

/** The table as a screen shows it, with its sounds and touches. Who decides what happens there comes in as a referee. */
export function openLudoTable(begin: Pick<LudoTable, 'game' | 'me' | 'watching'> & { kills?: readonly number[] }): LudoTableHandle {
  const { game, me, watching } = begin
  const zeros = PER_SEAT.map(() => 0)
  let kills: readonly number[] = begin.kills ?? zeros
  const store = createStore<LudoTable>()(() => ({
    game,
    me,
    watching,
    kills,
    coins: zeros,
    rolls: rollsOf(game),
    presence: {},
    throwing: null,
    landed: null,
    asking: false,
    replaying: false,
    autoplay: false,
    say: null,
    pay: null,
    jump: 0,
    deadlineAt: null,
  }))
  const { getState: get, setState: set } = store
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let thrownAt = 0
  let stopThrow = () => {}
  let stopSay = () => {}
  let notes = 0

  function later(ms: number, run: () => unknown): () => void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
    return () => {
      clearTimeout(timer)
      timers.delete(timer)
    }
  }

  function say(key: TextKey, ms = LUDO_TIMING.sayMs): void {
    stopSay()
    set({ say: { key, n: ++notes } })
    stopSay = later(ms, () => set({ say: null }))
  }

  const isMine = (seat: number) => seat === get().me && !get().watching

  const roll = (seat: number, change: (roll: LudoTable['rolls'][number]) => LudoTable['rolls'][number]) =>
    set(({ rolls }) => ({ rolls: rolls.map((one, at) => (at === seat ? change(one) : one)) }))

  function throwDie(seat: number): void {
    stopThrow()
    thrownAt = performance.now()
    playSfx('dice-roll', { seat })
    haptic(isMine(seat) ? 'medium' : 'select')
    roll(seat, ({ value, turn }) => ({ value, turn: turn + 1 }))
    set({ throwing: seat })
  }

  function landDie(seat: number): void {
    set(({ rolls }) => ({ throwing: null, landed: { seat, value: rolls[seat]!.value, n: ++notes } }))
    playSfx('dice-land', { seat })
    if (isMine(seat)) haptic('select')
  }

  /** Shows the value, and gives how long the die is still in the air. */
  function catchDie(seat: number, value: number): number {
    if (get().throwing !== seat) throwDie(seat)
    stopThrow()
    roll(seat, ({ turn }) => ({ value, turn }))
    const whole = isMine(seat) ? LUDO_TIMING.throwMs : LUDO_TIMING.otherThrowMs
    const left = Math.max(whole - (performance.now() - thrownAt), LUDO_TIMING.leastFallMs)
    stopThrow = later(left, () => landDie(seat))
    return left
  }

  function showCapture(event: Capture, earned: number): void {
    const { seat, victim } = event
    const [mine, lost] = [isMine(seat), isMine(victim)]
    playSfx(lost ? 'killed' : 'kill', { seat: victim })
    if (!get().watching) haptic('error')
    set(({ coins }) => ({ kills, coins: add(coins, seat, earned) }))
    say(mine ? 'ludo.say.tookOne' : lost ? 'ludo.say.gotTaken' : 'ludo.say.tookOther')
    if (!mine || earned <= 0) return
    playSfx('bounty')
    const n = ++notes
    set({ pay: { coins: earned, victim, n } })
    later(LUDO_TIMING.payMs, () => get().pay?.n === n && set({ pay: null }))
  }

  /** What is heard and read once everything lies still. */
  function tell(event: LudoEvent): void {
    if (event.t === 'home') {
      playSfx('home', { seat: event.seat })
      if (isMine(event.seat)) haptic('success')
      say('ludo.say.home')
    } else if (event.t === 'burn') {
      playSfx('burn')
      say('ludo.say.burn')
    } else if (event.t === 'turn') {
      playSfx('turn', { seat: event.seat })
      if (isMine(event.seat)) haptic('light')
    } else if (event.t === 'finished' && event.place === 1) playSfx('win-match')
  }

  function show({ state, events }: LudoResult, bounty: (event: Capture, kills: number) => number): number {
    let rest = 0
    const steps = stepsOf(events)
    for (const event of events) {
      if (event.t === 'roll') rest = catchDie(event.seat, event.value)
      else if (event.t === 'move') {
        const { seat, from } = event
        rest = steps * STEP_MS
        if (from < 0) playSfx('pawn-spawn', { seat })
        else
          for (let step = 1; step <= steps; step++) later(step * STEP_MS, () => playSfx(step < steps ? 'pawn-step' : 'pawn-land', { seat }))
      } else if (event.t === 'capture') {
        kills = add(kills, event.seat, 1)
        const earned = bounty(event, kills[event.seat]!)
        // At once: who leaves while the pawn walks has earned it all the same.
        if (isMine(event.seat) && earned > 0) useWalletStore.getState().addCoins(earned)
        later(rest, () => showCapture(event, earned))
      } else later(rest, () => tell(event))
    }
    set({ game: state })
    return rest
  }

  return {
    store,
    show,
    throwDie,
    say,
    later,
    kills: () => kills,
    replace: (table) => {
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
      kills = table.kills ?? kills
      set(({ jump }) => ({
        ...(table.game && { rolls: rollsOf(table.game) }),
        throwing: null,
        say: null,
        pay: null,
        replaying: false,
        ...table,
        jump: jump + 1,
      }))
    },
    dropDie: () => {
      stopThrow()
      set({ throwing: null })
    },
    close: () => {
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
    },
  }
}

/** Whose turn the screen shows. */
export const shownSeat = ({ throwing, game }: LudoTable): number => throwing ?? ludoSeatToMove(game)

export const isMyTurn = (table: LudoTable): boolean => !table.watching && !isLudoOver(table.game) && shownSeat(table) === table.me
const isFree = (table: LudoTable) => isMyTurn(table) && table.throwing === null && !table.asking && !table.replaying
export const canRoll = (table: LudoTable): boolean => isFree(table) && table.game.dice === null
export const canMove = (table: LudoTable): boolean => isFree(table) && table.game.dice !== null

/** Changes whenever somebody has done something: every clock of a turn begins anew. */
export const turnKeyOf = ({ game }: LudoTable): string => [ludoSeatToMove(game), game.dice, ...game.progress.flat()].join()

export const pawnsHome = ({ progress }: LudoState, seat: number): number => progress[seat]!.filter((at) => at === LUDO_HOME).length

/** The seat that has taken more pawns than any other. */
export function wantedSeat(kills: readonly number[]): number | null {
  const most = Math.max(...kills)
  return most > 0 && kills.filter((count) => count === most).length === 1 ? kills.indexOf(most) : null
}

/** The one pawn that can move, which then needs no tap. */
export function onlyPawn(game: LudoState): number | null {
  const pawns = movablePawns(game)
  return pawns.length === 1 ? pawns[0]! : null
}
