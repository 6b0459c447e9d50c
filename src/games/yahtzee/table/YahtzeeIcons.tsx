import { Crown, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import type { TextKey } from '#/core/i18n/translate'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import { faceOf, YAHTZEE_BOXES, type YahtzeeBox } from '../rules/yahtzeeScore'

export const BOX_KEYS = Object.fromEntries(YAHTZEE_BOXES.map((box) => [box, `yz.box.${box}`])) as Record<YahtzeeBox, TextKey>

/** The positions of the pips on each face: x and y in turn. */
// biome-ignore format: a face a line
const DIE_PIPS: Record<number, readonly number[]> = {
  1: [10, 10],
  2: [6, 6, 14, 14],
  3: [5.5, 5.5, 10, 10, 14.5, 14.5],
  4: [6, 6, 14, 6, 6, 14, 14, 14],
  5: [5.5, 5.5, 14.5, 5.5, 10, 10, 5.5, 14.5, 14.5, 14.5],
  6: [6, 5, 14, 5, 6, 10, 14, 10, 6, 15, 14, 15],
}
const pipsOf = (n: number) => {
  const at = DIE_PIPS[n] ?? []
  return at.flatMap((x, k) => (k % 2 ? [] : [{ x, y: at[k + 1]! }]))
}

interface DrawingProps {
  size?: number
  /** The label for screen readers. Without one the drawing is decoration. */
  name?: string
  children: ReactNode
}

const Drawing = ({ size = 20, name, children }: DrawingProps) => (
  // biome-ignore lint/a11y/noSvgWithoutTitle: `pictureName` names it
  <svg {...pictureName(name)} viewBox="0 0 20 20" width={size} height={size} fill="currentColor" className="shrink-0">
    {children}
  </svg>
)

/** A die in the text colour. */
export const DieFace = ({ n, size, name }: { n: number; size?: number; name?: string }) => (
  <Drawing size={size} name={name}>
    <rect
      x={0.75}
      y={0.75}
      width={18.5}
      height={18.5}
      rx={5}
      fill="var(--kv-surface)"
      stroke="currentColor"
      strokeOpacity={0.35}
      strokeWidth={1.5}
    />
    {pipsOf(n).map(({ x, y }) => (
      <circle key={`${x} ${y}`} cx={x} cy={y} r={n === 1 ? 2.6 : 1.9} />
    ))}
  </Drawing>
)

/** Stones in rows. `rows` has the number in each row. */
const OfAKindIcon = ({ rows }: { rows: readonly number[] }) => (
  <Drawing>
    {rows.flatMap((count, row) =>
      Array.from({ length: count }, (_, k) => {
        const x = 10 - (6.5 * count - 1.5) / 2 + 6.5 * k
        const y = rows.length === 1 ? 7.5 : 3.5 + 7.5 * row
        return <rect key={`${x} ${y}`} x={x} y={y} width={5} height={5} rx={1.4} />
      }),
    )}
  </Drawing>
)

/** A staircase with `n` steps. */
const RunIcon = ({ n }: { n: number }) => (
  <Drawing>
    {Array.from({ length: n }, (_, k) => {
      const height = 4 + (12 * k) / (n - 1)
      return <rect key={height} x={2 + (16 * k) / n} y={18 - height} width={16 / n - 1} height={height} rx={1} />
    })}
  </Drawing>
)

const LOWER_ICONS: Partial<Record<YahtzeeBox, ReactNode>> = {
  three: <OfAKindIcon rows={[3]} />,
  four: <OfAKindIcon rows={[2, 2]} />,
  house: <OfAKindIcon rows={[3, 2]} />,
  small: <RunIcon n={4} />,
  large: <RunIcon n={5} />,
  yahtzee: <Crown aria-hidden="true" size={20} className="shrink-0" />,
  chance: <Sparkles aria-hidden="true" size={20} className="shrink-0" />,
}

export const BoxIcon = ({ box }: { box: YahtzeeBox }) => LOWER_ICONS[box] ?? <DieFace n={faceOf(box)} />

const ROUND = 2 * Math.PI * 8

/** A probability from 0 to 1, as a ring. */
export const OddsRing = ({ p, size }: { p: number; size?: number }) => (
  <Drawing size={size}>
    <circle cx={10} cy={10} r={8} fill="none" stroke="currentColor" strokeWidth={3} strokeOpacity={0.18} />
    <circle
      cx={10}
      cy={10}
      r={8}
      fill="none"
      stroke="currentColor"
      strokeWidth={3}
      strokeLinecap="round"
      strokeDasharray={`${Math.max(0.02, p) * ROUND} ${ROUND}`}
      transform="rotate(-90 10 10)"
    />
  </Drawing>
)
