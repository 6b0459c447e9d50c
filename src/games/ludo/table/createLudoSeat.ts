import { haptic } from '#/core/device/haptics'
import { movablePawns } from '../rules/ludoRules'
import { canMove, canRoll, findOnlyMove, LUDO_TIMING, type LudoTable, type LudoTableHandle, turnKeyOf } from './ludoTable'

/** Decides the outcome of the user's rolls and moves: this phone or the server. */
interface LudoReferee {
  roll: () => unknown
  move: (pawn: number) => unknown
  /** Called when autoplay ends and the user plays again. */
  onReturn?: () => unknown
}

/** The user's actions at the table. */
export interface LudoSeat {
  roll: () => void
  move: (pawn: number) => void
  /** Ends autoplay if it is on. */
  endAutoplay: () => void
  leaveSeat: () => void
}

export function createLudoSeat({ store, throwDie, runAfter }: LudoTableHandle, referee: LudoReferee): LudoSeat {
  const { getState: get, setState: set } = store

  function endAutoplay(): void {
    if (!get().autoplay) return
    set({ autoplay: false })
    referee.onReturn?.()
  }

  function movePawn(pawn: number): void {
    if (!canMove(get()) || !movablePawns(get().game).includes(pawn)) return
    haptic('light')
    referee.move(pawn)
  }

  // The only possible move is made without a tap.
  let choice: string | null = null
  let cancelOnlyMove = () => {}
  function scheduleOnlyMove(table: LudoTable): void {
    const next = canMove(table) ? `${table.jump} ${turnKeyOf(table)}` : null
    if (next === choice) return
    choice = next
    cancelOnlyMove()
    const pawn = next === null ? null : findOnlyMove(table.game)
    if (pawn !== null) cancelOnlyMove = runAfter(LUDO_TIMING.moveMs, () => movePawn(pawn))
  }
  const unsubscribe = store.subscribe(scheduleOnlyMove)
  scheduleOnlyMove(get())

  return {
    roll: () => {
      if (!canRoll(get())) return
      endAutoplay()
      throwDie(get().me)
      referee.roll()
    },
    move: (pawn) => {
      endAutoplay()
      movePawn(pawn)
    },
    endAutoplay,
    leaveSeat: () => {
      unsubscribe()
      cancelOnlyMove()
    },
  }
}
