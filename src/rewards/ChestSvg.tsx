/*
 * Draws a chest in SVG from back to front: shadow, inside with coins if open, body, lid, and the
 * clasp if closed. The open lid is the same shape, turned by 30 degrees around its left hinge, and
 * the view box leaves room for it. Colors come from CSS variables, chosen by the tier's class.
 */
import type { ChestTier } from './toys'
import './ChestSvg.css'

interface ChestProps {
  /**
   * Becomes part of the class name, except that `legendary` uses `chest-violet`.
   */
  tier: ChestTier
  open?: boolean
  /**
   * Width and height; the outlines scale along.
   */
  size?: number
}

/** A simple drawing of a chest, for small sizes and where there is no rendered picture. */
export const ChestSvg = ({ tier, open = false, size = 56 }: ChestProps) => (
  <svg
    viewBox="-8 -12 76 76"
    width={size}
    height={size}
    aria-hidden="true"
    className={`chest chest-${tier === 'legendary' ? 'violet' : tier}`}
  >
    <ellipse cx="30" cy="56" rx="27" ry="4" fill="rgb(20 10 50 / 0.22)" />
    {open && (
      <>
        <path d="M7 34h46v-6H7z" fill="var(--chest-inner)" />
        {[18, 30, 42].map((x) => (
          <circle key={x} cx={x} cy={x === 30 ? 26 : 29} r="7" fill="var(--chest-coin)" stroke="#c77f10" strokeWidth="1.5" />
        ))}
      </>
    )}
    <path d="M5 34h50v15a5 5 0 0 1-5 5H10a5 5 0 0 1-5-5z" fill="var(--chest-b)" />
    <path d="M5 34h50v5H5z" fill="var(--chest-a)" />
    <path d="M26 34h8v20h-8z" fill="var(--chest-band)" opacity="0.9" />
    <g transform={open ? 'rotate(-30 10 34)' : undefined}>
      <path d="M5 34v-6a20 16 0 0 1 20-16h10a20 16 0 0 1 20 16v6z" fill="var(--chest-a)" />
      <path d="M10 27a15 11 0 0 1 15-11h10" fill="none" stroke="white" strokeWidth="2.5" strokeLinecap="round" opacity="0.45" />
      <path d="M26 12h8v22h-8z" fill="var(--chest-band)" opacity="0.9" />
    </g>
    {!open && <rect x="24" y="29" width="12" height="12" rx="3" fill="var(--chest-clasp)" stroke="#b97a1d" strokeWidth="1.5" />}
  </svg>
)
