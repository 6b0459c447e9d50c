import { useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { NARD_IDS, type NardLayout } from './nardLayout'

/** The checkers that have moved in a turn, each with the point where it stood before; -1 for the bar. */
type Moves = ReadonlyMap<number, number>
const NONE: Moves = new Map()

const pointOf = ({ pts }: NardLayout, id: number) => pts.findIndex((ids) => ids.includes(id))

function addMoves(moves: Moves, before: NardLayout, after: NardLayout): Moves {
  const next = new Map(moves)
  for (const id of NARD_IDS) {
    const [from, to] = [pointOf(before, id), pointOf(after, id)]
    // A checker that was hit hasn't moved itself.
    if (from === to || after.bar.some((ids) => ids.includes(id))) continue
    const start = next.get(id) ?? from
    // The step was undone.
    if (start === to) next.delete(id)
    else next.set(id, start)
  }
  return next
}

/**
 * With reduced motion, checkers change places at once, so the moves of the last turn are marked. `turn` changes with every roll. `isNew`:
 * the layout has replaced another one instead of continuing it.
 */
export function useLastMoves(layout: NardLayout, turn: number | undefined, isNew: boolean): Moves {
  const still = usePrefersReducedMotion()
  const [seen, setSeen] = useState({ layout, turn, moves: NONE })
  if (seen.layout !== layout)
    setSeen({ layout, turn, moves: !still || isNew ? NONE : addMoves(seen.turn === turn ? seen.moves : NONE, seen.layout, layout) })
  return seen.moves
}
