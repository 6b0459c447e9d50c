import { useRef } from 'react'
import { useDigits, useList, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { NARD_BAR, NARD_OFF, type NardSide, nardCount, otherNardSide } from '../rules/nardBoard'
import type { NardStep } from '../rules/nardMoves'
import type { NardView } from './useNardView'

interface NardVoiceProps {
  view: NardView
  /** The user's possible steps. */
  steps: readonly NardStep[]
  onStep: (step: NardStep) => void
  /** Called when a step's button gets the focus, so that the board can highlight it; with null when the button loses it. */
  onAim: (from: number | null) => void
}

const POINTS = Array.from({ length: 24 }, (_, point) => point)

/**
 * Makes the board accessible. The board itself is a picture without keyboard control, so the steps are also visually hidden buttons, and
 * the dice are announced.
 */
export function AccessibleNardBoard({ view: { board, dice, rolling, me, watching, seats }, steps, onStep, onAim }: NardVoiceProps) {
  const t = useT()
  const digits = useDigits()
  const list = useList()
  const group = useRef<HTMLFieldSetElement>(null)
  const nameOf = (side: NardSide) => (side === me && !watching ? t('nard.you') : seats[side].name)
  /** Points are counted from the user's own home. */
  const pointName = (point: number) => (point === NARD_BAR ? t('nard.said.bar') : digits(me === 0 ? point + 1 : 24 - point))

  function describeSide(side: NardSide): string {
    const stands = POINTS.flatMap((point) => {
      // Both sides use the user's numbering.
      const count = side === me ? nardCount(board, me, point) : -nardCount(board, me, point)
      return count > 0 ? [t('nard.said.stands', { n: digits(count), point: digits(point + 1) })] : []
    })
    const onBar = board.bar[side] > 0 && t('nard.said.stands', { n: digits(board.bar[side]), point: t('nard.said.bar') })
    return t('nard.said.side', { name: nameOf(side), stands: list([onBar, ...stands]) })
  }
  function nameStep({ from, to, hit }: NardStep): string {
    if (to === NARD_OFF) return t('nard.said.off', { from: pointName(from) })
    return t(hit ? 'nard.said.hits' : 'nard.said.step', { from: pointName(from), to: pointName(to) })
  }
  return (
    <>
      <p role="status" className="sr-only">
        {dice && !rolling && t('nard.said.dice', { name: nameOf(dice.side), dice: list(dice.values.map(digits)) })}
      </p>
      {/* Stays mounted during the opponent's turn, to hold the focus for the next step. */}
      <fieldset ref={group} tabIndex={-1} aria-label={t('nard.said.steps')} className="sr-only">
        <p>{describeSide(me)}</p>
        <p>{describeSide(otherNardSide(me))}</p>
        {steps.map((step) => (
          <PlainButton
            key={`${step.from} ${step.to} ${step.die}`}
            onFocus={() => onAim(step.from)}
            onBlur={() => onAim(null)}
            onClick={() => {
              group.current!.focus({ preventScroll: true })
              onStep(step)
            }}
          >
            {nameStep(step)}
          </PlainButton>
        ))}
      </fieldset>
    </>
  )
}
