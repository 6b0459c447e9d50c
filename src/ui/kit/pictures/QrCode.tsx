import { encode } from 'uqr'

/** The white margin that scanners need, in modules. */
const RIM = 4

/** The dark modules as one path, with a rectangle for each run in a row. */
function drawQrPath(text: string): { path: string; box: number } {
  const { data, size } = encode([...new TextEncoder().encode(text)], { ecc: 'M', border: 0 })
  let path = ''
  data.forEach((row, y) => {
    for (let x = 0; x < size; x++) {
      const from = x
      while (row[x]) x++
      if (x > from) path += `M${from + RIM} ${y + RIM}h${x - from}v1H${from + RIM}z`
    }
  })
  return { path, box: size + 2 * RIM }
}

export function QrCode({ value, size = 180, label }: { value: string; size?: number; label: string }) {
  const { path, box } = drawQrPath(value)
  return (
    <svg
      role="img"
      aria-label={label}
      width={size}
      height={size}
      viewBox={`0 0 ${box} ${box}`}
      shapeRendering="crispEdges"
      className="rounded-[14px]"
    >
      <path fill="white" d={`M0 0h${box}v${box}H0z`} />
      <path d={path} />
    </svg>
  )
}
