import { LUDO_HOME_LANES, LUDO_RING, LUDO_SAFE_SQUARES, LUDO_START, type LudoCell, ludoYardSlots } from '../rules/ludoGrid'
import { seatColor } from '../rules/ludoSeats'

const YARDS = [[0, 0], [9, 0], [9, 9], [0, 9]] // biome-ignore format: one line
const PETALS = ['6,6 6,9 7.5,7.5', '6,6 9,6 7.5,7.5', '9,6 9,9 7.5,7.5', '6,9 9,9 7.5,7.5']
const STAR = 'M0-.32.09-.1.32-.1.13.05.2.28 0 .14-.2.28-.13.05-.32-.1-.09-.1Z'

const renderTile = ([column, row]: LudoCell, fill: string) => (
  <rect key={`${column},${row}`} x={column + 0.03} y={row + 0.03} width=".94" height=".94" rx=".12" fill={fill} />
)

/** The drawn board, which is visible at once, and stays if the image is unavailable. */
export function LudoTiles() {
  return (
    <svg viewBox="0 0 15 15" aria-hidden="true" className="absolute size-full">
      {LUDO_RING.map((cell, square) => renderTile(cell, LUDO_START.includes(square) ? seatColor(LUDO_START.indexOf(square)) : '#fbeed6'))}
      {LUDO_HOME_LANES.flatMap((lane, seat) => lane.map((cell) => renderTile(cell, seatColor(seat))))}
      {LUDO_SAFE_SQUARES.map((square) => {
        const [column, row] = LUDO_RING[square]!
        const fill = LUDO_START.includes(square) ? '#fff6e4' : '#c99a45'
        return <path key={square} d={STAR} transform={`translate(${column + 0.5} ${row + 0.5})`} fill={fill} />
      })}
      {YARDS.map(([column, row], seat) => (
        <g key={seatColor(seat)}>
          <rect x={column! + 0.06} y={row! + 0.06} width="5.88" height="5.88" rx=".5" fill={seatColor(seat)} />
          <rect x={column! + 0.65} y={row! + 0.65} width="4.7" height="4.7" rx=".36" fill="#000" opacity=".2" />
          {ludoYardSlots(seat).map(([u, v]) => (
            <circle key={`${u},${v}`} cx={u * 15} cy={v * 15} r=".58" fill="none" stroke="#fff3dc" strokeWidth=".16" />
          ))}
          <polygon points={PETALS[seat]} fill={seatColor(seat)} />
        </g>
      ))}
    </svg>
  )
}
