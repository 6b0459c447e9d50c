import { createStore, type StoreApi } from 'zustand'
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { playSfx } from '#/core/sound/sfx'
import { useHistoryStore } from '#/games/platform/historyStore'
import type { PresenceBySeat } from '#/games/platform/match/gameMatch'
import { grantRewards } from '#/rewards/grantRewards'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { LUDO_HOME } from '../rules/ludoGrid'
import { isLudoBlocked, type LudoEvent, type LudoResult, movablePawns, needsSix } from '../rules/ludoRules'
import { isLudoOver, type LudoState, ludoSeatToMove } from '../rules/ludoState'
import { STEP_MS, stepsOf } from './ludoMotion'

export const LUDO_TIMING = {
  /** Duration of a throw: the user's own, and that of other players. */
  throwMs: 900,
  otherThrowMs: 560,
  /** The die always falls for at least this time, even if its value arrives late. */
  leastFallMs: 420,
  /** Delay before the only movable pawn moves by itself, and before a built-in opponent moves. */
  moveMs: 620,
  sayMs: 1500,
  payMs: 1300,
}

const PER_SEAT = [0, 1, 2, 3]

export interface LudoTable {
  game: LudoState
  /** The user's seat, from whose side the board is shown. */
  me: number
  watching: boolean
  /** Captures and the coins earned for them in this game, by seat number. */
  kills: readonly number[]
  coins: readonly number[]
  /** The last value and the number of throws, by seat number. */
  rolls: readonly { value: number; turn: number }[]
  presence: PresenceBySeat
  /** The seat whose die is rolling. The next turn isn't shown until it lands. */
  throwing: number | null
  /** The last completed throw. `n` is different for each. */
  landed: { seat: number; value: number; n: number } | null
  /** The server hasn't responded to the user's roll or move yet. */
  asking: boolean
  /** Steps of other players are being shown. */
  replaying: boolean
  /** The built-in opponent plays for the user, who seems to be away. */
  autoplay: boolean
  /** A message about the latest event. */
  say: { key: TextKey; n: number } | null
  /** The reward for the user's last capture. */
  pay: { coins: number; victim: number; n: number } | null
  /** Changes whenever the board was replaced, so that nothing is animated. */
  jump: number
  /** End of the turn in server time. Null for a local game. */
  deadlineAt: number | null
  /** The match has a result, perhaps because the others have left before anybody was home. */
  ended: boolean
}

export interface LudoTableHandle {
  store: StoreApi<LudoTable>
  /** Applies a result. Its effects follow when the pawn or die has come to rest, after the returned number of ms. */
  showResult: (result: LudoResult, bounty: (event: Capture, kills: number) => number) => number
  /** All captures so far, including those that haven't been shown yet. */
  kills: () => readonly number[]
  /** Replaces the whole state with the server's, without animations. */
  replaceState: (table: Partial<LudoTable>) => void
  throwDie: (seat: number) => void
  /** Lands the die without a value, because the server has refused the roll. */
  dropDie: () => void
  showMessage: (key: TextKey, ms?: number) => void
  runAfter: (ms: number, run: () => unknown) => () => void
  close: () => void
}
type Capture = Extract<LudoEvent, { t: 'capture' }>

const addAtSeat = (list: readonly number[], seat: number, by: number) => list.map((value, at) => (at === seat ? value + by : value))

/** The initial dice of a board. */
const rollsOf = (game: LudoState): LudoTable['rolls'] =>
  PER_SEAT.map((seat) => ({ value: (seat === ludoSeatToMove(game) && game.dice) || 1, turn: 0 }))

/** The state of a table for the screen, with sounds and haptics. The caller decides what happens in the game. */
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
    ended: false,
  }))
  const { getState: get, setState: set } = store
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let thrownAt = 0
  let cancelLanding = () => {}
  let cancelMessageTimer = () => {}
  let notes = 0
  /** Once per match is enough, and only until the user has finished one. */
  let isSixExplained = useHistoryStore.getState().entries.some(({ game: played }) => played === 'monch' || played === 'monch2')

  function runAfter(ms: number, run: () => unknown): () => void {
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

  function showMessage(key: TextKey, ms = LUDO_TIMING.sayMs): void {
    cancelMessageTimer()
    set({ say: { key, n: ++notes } })
    cancelMessageTimer = runAfter(ms, () => set({ say: null }))
  }

  const isMine = (seat: number) => seat === get().me && !get().watching

  const roll = (seat: number, change: (roll: LudoTable['rolls'][number]) => LudoTable['rolls'][number]) =>
    set(({ rolls }) => ({ rolls: rolls.map((before, at) => (at === seat ? change(before) : before)) }))

  function throwDie(seat: number): void {
    cancelLanding()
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

  /** Sets the rolled value, and returns for how many ms the die keeps rolling. */
  function setRolledValue(seat: number, value: number): number {
    if (get().throwing !== seat) throwDie(seat)
    cancelLanding()
    roll(seat, ({ turn }) => ({ value, turn }))
    const whole = isMine(seat) ? LUDO_TIMING.throwMs : LUDO_TIMING.otherThrowMs
    const left = Math.max(whole - (performance.now() - thrownAt), LUDO_TIMING.leastFallMs)
    cancelLanding = runAfter(left, () => landDie(seat))
    return left
  }

  function showCapture(event: Capture, earned: number): void {
    const { seat, victim } = event
    const [captured, lost] = [isMine(seat), isMine(victim)]
    playSfx(lost ? 'killed' : 'kill', { seat: victim })
    if (!get().watching) haptic('error')
    set(({ coins }) => ({ kills, coins: addAtSeat(coins, seat, earned) }))
    showMessage(captured ? 'ludo.say.tookOne' : lost ? 'ludo.say.gotTaken' : 'ludo.say.tookOther')
    if (!captured || earned <= 0) return
    playSfx('bounty')
    const n = ++notes
    set({ pay: { coins: earned, victim, n } })
    runAfter(LUDO_TIMING.payMs, () => get().pay?.n === n && set({ pay: null }))
  }

  /** Plays the sound and shows the message of an event, once everything has come to rest. */
  function announceEvent(event: LudoEvent): void {
    if (event.t === 'home') {
      playSfx('home', { seat: event.seat })
      if (isMine(event.seat)) haptic('success')
      showMessage('ludo.say.home')
    } else if (event.t === 'burn') {
      playSfx('burn')
      showMessage('ludo.say.burn')
    } else if (event.t === 'turn') {
      playSfx('turn', { seat: event.seat })
      if (isMine(event.seat)) haptic('light')
    } else if (event.t === 'finished' && event.place === 1) playSfx('win-match')
  }

  function showResult({ state, events }: LudoResult, bounty: (event: Capture, kills: number) => number): number {
    let rest = 0
    const steps = stepsOf(events)
    for (const event of events) {
      if (event.t === 'roll') {
        rest = setRolledValue(event.seat, event.value)
        if (isMine(event.seat) && isLudoBlocked(get().game, event.value)) runAfter(rest, () => showMessage('game.monch.blocked'))
        else if (isMine(event.seat) && !isSixExplained && needsSix(get().game, event.value)) {
          isSixExplained = true
          runAfter(rest, () => showMessage('ludo.say.needsSix', 2 * LUDO_TIMING.sayMs))
        }
      } else if (event.t === 'move') {
        const { seat, from } = event
        rest = steps * STEP_MS
        if (from < 0) playSfx('pawn-spawn', { seat })
        else
          for (let step = 1; step <= steps; step++)
            runAfter(step * STEP_MS, () => playSfx(step < steps ? 'pawn-step' : 'pawn-land', { seat }))
      } else if (event.t === 'capture') {
        kills = addAtSeat(kills, event.seat, 1)
        const earned = bounty(event, kills[event.seat]!)
        // Paid at once, because the user may leave while the pawn is still moving. An account was paid by the server.
        if (isMine(event.seat) && earned > 0) {
          grantRewards([{ kind: 'coin', amount: earned }])
          void refreshHoldings()
        }
        runAfter(rest, () => showCapture(event, earned))
      } else runAfter(rest, () => announceEvent(event))
    }
    set({ game: state })
    return rest
  }

  return {
    store,
    showResult,
    throwDie,
    showMessage,
    runAfter,
    kills: () => kills,
    replaceState: (table) => {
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
      cancelLanding()
      set({ throwing: null })
    },
    close: () => {
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
    },
  }
}

/** The seat whose turn is shown. */
export const shownSeat = ({ throwing, game }: LudoTable): number => throwing ?? ludoSeatToMove(game)

export const isTableOver = ({ ended, game }: LudoTable): boolean => ended || isLudoOver(game)

export const isMyTurn = (table: LudoTable): boolean => !table.watching && !isTableOver(table) && shownSeat(table) === table.me
const canAct = (table: LudoTable) => isMyTurn(table) && table.throwing === null && !table.asking && !table.replaying
export const canRoll = (table: LudoTable): boolean => canAct(table) && table.game.dice === null
export const canMove = (table: LudoTable): boolean => canAct(table) && table.game.dice !== null

/** Changes with every action, so that the turn's clocks restart. */
export const turnKeyOf = ({ game }: LudoTable): string => [ludoSeatToMove(game), game.dice, ...game.progress.flat()].join()

export const pawnsHome = ({ progress }: LudoState, seat: number): number => progress[seat]!.filter((at) => at === LUDO_HOME).length

/** The seat with the most captures; null if several have the same number. */
export function findTopCapturer(kills: readonly number[]): number | null {
  const most = Math.max(...kills)
  return most > 0 && kills.filter((count) => count === most).length === 1 ? kills.indexOf(most) : null
}

/** The pawn that can move, if there is only one. It then moves without a tap. */
export function findOnlyMove(game: LudoState): number | null {
  const pawns = movablePawns(game)
  return pawns.length === 1 ? pawns[0]! : null
}
