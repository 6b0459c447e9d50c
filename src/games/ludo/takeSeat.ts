import { haptic } from '#/core/device/haptics'
import { movablePawns } from './ludoRules'
import { canMove, canRoll, LUDO_TIMING, type LudoTable, type LudoTableHandle, onlyPawn, turnKeyOf } from './ludoTable'

/** Decides the outcome of the user's rolls and moves: this phone or the server. */
interface LudoReferee {
  roll: () => unknown
  move: (pawn: number) => unknown
  /** Called when autoplay ends and the user plays again. */
  back?: () => unknown
}

/** The user's actions at the table. */
export interface LudoSeat {
  roll: () => void
  move: (pawn: number) => void
  /** Ends autoplay if it is on. */
  back: () => void
  leave: () => void
}

export function takeSeat({ store, throwDie, later }: LudoTableHandle, referee: LudoReferee): LudoSeat {
  const { getState: get, setState: set } = store

  function back(): void {
    if (!get().autoplay) return
    set({ autoplay: false })
    referee.back?.()
  }

  function move(pawn: number): void {
    if (!canMove(get()) || !movablePawns(get().game).includes(pawn)) return
    haptic('light')
    referee.move(pawn)
  }

  // The only possible move is made without a tap.
  let choice: string | null = null
  let stay = () => {}
  function goByItself(table: LudoTable): void {
    const next = canMove(table) ? `${table.jump} ${turnKeyOf(table)}` : null
    if (next === choice) return
    choice = next
    stay()
    const pawn = next === null ? null : onlyPawn(table.game)
    if (pawn !== null) stay = later(LUDO_TIMING.moveMs, () => move(pawn))
  }
  const unsubscribe = store.subscribe(goByItself)
  goByItself(get())

  return {
    roll: () => {
      if (!canRoll(get())) return
      back()
      throwDie(get().me)
      referee.roll()
    },
    move: (pawn) => {
      back()
      move(pawn)
    },
    back,
    leave: () => {
      unsubscribe()
      stay()
    },
  }
}
