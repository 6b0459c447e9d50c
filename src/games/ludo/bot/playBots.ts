import { hasSession } from '#/core/session/tokens'
import { onVisibilityChange } from '#/lib/foreground'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { type LudoEvent, type LudoResult, moveLudoPawn, rollLudo } from '../rules/ludoRules'
import { isLast, isLudoOver, type LudoState, ludoSeatToMove } from '../rules/ludoState'
import { createLudoSeat, type LudoSeat } from '../table/createLudoSeat'
import { LUDO_TIMING, type LudoTableHandle } from '../table/ludoTable'
import { pickHousePawn } from './pickHousePawn'

const BOT_ROLL_MS = 1100
export const BOT_TURN_S = 15
/** Seconds per turn while the built-in opponent plays for the user. */
export const AUTOPLAY_TURN_S = 3

/** Delay between the last move and the end screen. */
const END_MS = 900

const isPaused = () => document.hidden || useSheetQueue.getState().isCovered

interface BotGameAudience {
  /** A built-in player reacts to an event with an emoji. */
  showReaction: (seat: number, reaction: string) => unknown
  onGameOver: () => unknown
}

export interface LudoBotGame extends LudoSeat {
  /** Whether the user was in last place at any time. */
  wasLast: () => boolean
}

/** Plays every seat but the user's, and the user's too while they are away. Pauses while the page is hidden or covered by a sheet. */
export function playBots(table: LudoTableHandle, audience: BotGameAudience): LudoBotGame {
  const { store, runAfter } = table
  const { getState: get, setState: set } = store
  let wasLast = false
  let cancelNextStep = () => {}

  function applyAction(action: (game: LudoState) => LudoResult): void {
    const before = get().game
    const result = action(before)
    if (result.state === before) return
    // The first capture earns one coin, the second two, and so on. Accounts earn nothing, because the server keeps their balance and
    // doesn't know this game.
    const rest = table.showResult(result, ({ seat }, kills) => (seat === get().me && !hasSession() ? kills : 0))
    wasLast ||= isLast(result.state, get().me)
    for (const event of result.events) reactToEvent(event, rest)
    if (isLudoOver(result.state)) runAfter(rest + END_MS, audience.onGameOver)
    scheduleNextStep(rest)
  }

  function reactToEvent(event: LudoEvent, rest: number): void {
    const { game, me, watching } = get()
    const isBot = (seat: number) => watching || seat !== me
    const sendReaction = (ms: number, seat: number | undefined, reaction: string) =>
      seat !== undefined && isBot(seat) && runAfter(rest + ms, () => audience.showReaction(seat, reaction))
    if (event.t === 'capture') sendReaction(520, event.victim, 'rage')
    else if (event.t === 'burn') sendReaction(420, event.seat, 'laugh')
    else if (event.t === 'home') {
      const others = game.seats.filter((seat) => seat !== event.seat && seat !== me)
      sendReaction(640, others[game.rng % others.length], 'hand')
    }
  }

  const roll = () => applyAction(rollLudo)
  const move = (pawn: number) => applyAction((game) => moveLudoPawn(game, pawn))
  function playStep(): void {
    const { game } = get()
    const pawn = pickHousePawn(game)
    if (game.dice === null) roll()
    else if (pawn !== null) move(pawn)
  }

  /** The user has finished, so the remaining places are decided at once, without showing the moves. */
  function playToEnd(): void {
    let { game } = get()
    while (!isLudoOver(game)) game = game.dice === null ? rollLudo(game).state : moveLudoPawn(game, pickHousePawn(game)!).state
    table.replaceState({ game })
    audience.onGameOver()
  }

  /** `rest`: how long the last move is still being shown, in ms. */
  function scheduleNextStep(rest = 0): void {
    cancelNextStep()
    const { game, me, watching, autoplay } = get()
    if (isPaused() || isLudoOver(game)) return
    if (!watching && game.ranking.includes(me)) {
      cancelNextStep = runAfter(rest + END_MS, playToEnd)
      return
    }
    if (watching || ludoSeatToMove(game) !== me) {
      cancelNextStep = runAfter(game.dice === null ? BOT_ROLL_MS : LUDO_TIMING.moveMs, playStep)
      return
    }
    cancelNextStep = runAfter((autoplay ? AUTOPLAY_TURN_S : BOT_TURN_S) * 1000, () => {
      set({ autoplay: true })
      playStep()
    })
  }

  const seat = createLudoSeat(table, { roll, move, onReturn: () => scheduleNextStep() })
  function pauseOrResume(): void {
    // The turn begins again, and so do its clocks.
    if (!isPaused()) set(({ jump }) => ({ jump: jump + 1 }))
    scheduleNextStep()
  }
  const stops = [
    onVisibilityChange(pauseOrResume),
    useSheetQueue.subscribe(({ isCovered }, before) => isCovered !== before.isCovered && pauseOrResume()),
  ]
  scheduleNextStep()
  return {
    ...seat,
    wasLast: () => wasLast,
    leaveSeat: () => {
      seat.leaveSeat()
      cancelNextStep()
      for (const stop of stops) stop()
    },
  }
}
