/*
 * Draws arrows between squares as a layer over the board. `centerOf` supplies the centres as
 * fractions of the board, which are multiplied by 100 to fit the view box, so nothing here depends
 * on the board's orientation.
 */
import type { CenterOf } from './ChessBoard'

export interface BoardArrow {
  /** Squares in the numbering of `rules/squares.ts`. */
  from: number
  to: number
  tone: 'hint' | 'better' | 'threat'
}

/** In percent of the board's width. */
const WIDTH = 2.4
const SHORTER = 3.5
const HEAD = 3.2 * WIDTH

export const BoardArrows = ({ arrows, centerOf }: { arrows: readonly BoardArrow[]; centerOf: CenterOf }) => (
  <svg viewBox="0 0 100 100" aria-hidden="true" className="chess-over">
    {arrows.map((arrow) => (
      <Arrow key={`${arrow.from}-${arrow.to}-${arrow.tone}`} {...arrow} centerOf={centerOf} />
    ))}
  </svg>
)

function Arrow({ from, to, tone, centerOf }: BoardArrow & { centerOf: CenterOf }) {
  const start = centerOf(from)
  const end = centerOf(to)
  const [dx, dy] = [(end.x - start.x) * 100, (end.y - start.y) * 100]
  // The middle of the head lies at this distance. For centres 25 apart it is 21.5: the line ends
  // at 17.66, where the head begins, and the tip reaches 25.34.
  const shaft = Math.hypot(dx, dy) - SHORTER
  return (
    // Drawn along the x axis, then rotated.
    <g
      className={`chess-arrow is-${tone}`}
      transform={`translate(${start.x * 100} ${start.y * 100}) rotate(${(Math.atan2(dy, dx) * 180) / Math.PI})`}
    >
      <path d={`M0 0H${shaft - HEAD / 2}`} stroke="currentColor" strokeWidth={WIDTH} strokeLinecap="round" />
      <path d={`M${shaft - HEAD / 2} ${-HEAD / 2}l${HEAD} ${HEAD / 2}l${-HEAD} ${HEAD / 2}Z`} fill="currentColor" />
    </g>
  )
}
