import { NARD_OFF } from '../rules/nardBoard'
import { type NardMoveRule, type NardStep, nardMoveRule, nardNextSteps } from '../rules/nardMoves'
import type { NardPlace } from './nardGeometry'
import type { NardDice } from './nardTable'
import type { NardView } from './useNardView'

/** The user's possible actions at the moment. */
export interface NardChoices {
  canMove: boolean
  canRoll: boolean
  steps: readonly NardStep[]
  /** All dice that have to be played have been played. */
  complete: boolean
}

const NOTHING: NardMoveRule = { total: 0, forced: null }

export function nardChoices({ state, me, watching, busy, board, dice, played }: NardView): NardChoices {
  const { phase, turn } = state
  const plays = !watching && !busy
  const canMove = phase === 'move' && turn === me && plays
  const rule = canMove ? nardMoveRule(state.board, me, state.dice) : NOTHING
  return {
    canMove,
    canRoll: plays && (phase === 'opening' || (phase === 'roll' && turn === me)),
    steps: canMove && dice ? nardNextSteps(board, me, dice.left, played.length, rule) : [],
    complete: canMove && played.length === rule.total,
  }
}

/** The step between two places. If two dice fit, the smaller one is used. */
export function stepBetween(steps: readonly NardStep[], from: number, place: NardPlace): NardStep | undefined {
  const to = place === 'tray' ? NARD_OFF : place
  return steps.filter((step) => step.from === from && step.to === to).sort((a, b) => a.die - b.die)[0]
}

export const targetsFrom = (steps: readonly NardStep[], from: number | null): number[] => [
  ...new Set(steps.filter((step) => step.from === from).map(({ to }) => to)),
]

type NardTap = { do: 'step'; step: NardStep } | { do: 'select'; from: number } | { do: 'clear' }

/** Converts a tap to an action. This is a step as soon as source and target are known. */
export function readNardTap(steps: readonly NardStep[], selected: number | null, place: NardPlace): NardTap {
  const wanted = selected === null ? undefined : stepBetween(steps, selected, place)
  if (wanted) return { do: 'step', step: wanted }
  if (place === 'tray') return { do: 'clear' }
  const [target, ...others] = targetsFrom(steps, place)
  if (target === undefined) return { do: 'clear' }
  if (others.length) return { do: 'select', from: place }
  return { do: 'step', step: stepBetween(steps, place, target)! }
}

/** Whether the first or second die has been played. Each die of a double represents two of its four steps. */
export function dieSpent({ values, left }: Pick<NardDice, 'values' | 'left'>, index: number): boolean {
  if (values[0] === values[1]) return left.length <= (index === 0 ? 0 : 2)
  return !left.includes(values[index]!)
}
