/*
 * Draws a level as layers of SVG, from the shadow through the metal shell and the stone to the
 * ornaments, with the number as HTML text on top. Later shapes cover earlier ones, so their order
 * matters. The outlines are the same for each badge and are computed once, when the module loads.
 * `LevelBadge` turns the level into a tier, takes the colours from it and passes them to
 * `Ornaments`, which adds more shapes the higher the tier is.
 */
import { type ReactNode, useId } from 'react'
import { useNum } from '#/core/i18n/hooks'
import { TIER_SPAN, TIERS, tierOf } from '#/core/rules/levelTiers'
import { clamp } from '#/lib/clamp'
import { cn } from '../cn'

/* Everything is drawn in a box of 100 by 100 units. */
type Point = readonly [x: number, y: number]
const CENTER = 50
/**
 * A share of 1 leaves the point where it is and 0 moves it to the centre. With 0.46, the corner
 * 88, 32 becomes 67.48, 41.72.
 */
const towardCenter = ([x, y]: Point, share: number): Point => [CENTER + (x - CENTER) * share, CENTER + (y - CENTER) * share]
/**
 * SVG applies these from right to left: the centre moves to the origin, the shape is scaled, and
 * it moves back. Scaling alone would shift the shape, because it starts from the top left corner.
 */
const scaleAroundCenter = (scale: number) => `translate(50 50) scale(${scale}) translate(-50 -50)`

/** Returns the path of a closed shape with rounded corners. */
function drawRoundedPath(corners: readonly Point[], radius: number): string {
  // Returns the point `radius` units from a corner along one of its sides. From 95, 26 towards 95,
  // 74 with a radius of 7, that is 95, 33. Neighbouring corners must differ, or the division is by
  // zero.
  const pointToward = ([x, y]: Point, [toX, toY]: Point) => {
    const share = radius / Math.hypot(toX - x, toY - y)
    return `${(x + (toX - x) * share).toFixed(2)} ${(y + (toY - y) * share).toFixed(2)}`
  }
  // Each bend is a curve from just before the corner to just after it, with the corner as its
  // control point. The `L` between bends draws the straight sides, and `Z` draws the last one.
  const bends = corners.map((corner, k) => {
    // Adding the length first keeps the index from going below zero: for the first of 6 corners it
    // gives 5.
    const before = corners[(k + corners.length - 1) % corners.length]!
    const after = corners[(k + 1) % corners.length]!
    return `${pointToward(corner, before)}Q${corner.join(' ')} ${pointToward(corner, after)}`
  })
  return `M${bends.join('L')}Z`
}
const polygon = (corners: readonly Point[]) => corners.map((corner) => corner.join()).join(' ')

const SHELL = drawRoundedPath([[50, 0], [95, 26], [95, 74], [50, 100], [5, 74], [5, 26]], 7) // biome-ignore format: one shape, one line
const FACE_CORNERS: readonly Point[] = [[50, 10], [88, 32], [88, 68], [50, 90], [12, 68], [12, 32]] // biome-ignore format: one shape, one line
const FACE = drawRoundedPath(FACE_CORNERS, 5)
/**
 * Stays in the order of `FACE_CORNERS`, because the facets pair the corners of both lists by
 * index.
 */
const TABLE_CORNERS = FACE_CORNERS.map((corner) => towardCenter(corner, 0.46))
const TABLE = polygon(TABLE_CORNERS)
/**
 * One facet for each side of the face, clockwise from the top corner. The upper left one is the
 * brightest and the lower right one the darkest, as if light came from the upper left.
 */
const FACETS = (['white .14', 'black .12', 'black .22', 'black .1', 'white .12', 'white .28'] as const).map((shade, k) => {
  // The last facet ends at the first corner.
  const next = (k + 1) % 6
  const [fill, opacity] = shade.split(' ')
  return { fill, opacity, points: polygon([FACE_CORNERS[k]!, FACE_CORNERS[next]!, TABLE_CORNERS[next]!, TABLE_CORNERS[k]!]) }
})
/**
 * The rivets sit near the corners of the shell. The studs are the midpoints of the face's sides:
 * 50, 10 and 88, 32 give 69, 21.
 */
const RIVETS: readonly Point[] = [[50, 4], [92, 26], [92, 74], [50, 96], [8, 74], [8, 26]] // biome-ignore format: one shape, one line
const STUDS: readonly Point[] = [[69, 21], [88, 50], [69, 79], [31, 79], [12, 50], [31, 21]] // biome-ignore format: one shape, one line
const DOTS = Array.from({ length: 12 }, (_, k): Point => {
  // Steps of 30 degrees, clockwise from the top: the first dot is at 50, 5 and the fourth at 95,
  // 50. The cosine is subtracted because y grows downwards.
  const turn = (k * Math.PI) / 6
  return [CENTER + 45 * Math.sin(turn), CENTER - 45 * Math.cos(turn)]
})

const rhombus = ([x, y]: Point, reach: number) => `M${x} ${y - reach}L${x + reach} ${y}L${x} ${y + reach}L${x - reach} ${y}Z`

interface Paints {
  tier: number
  level: number
  /** The paint of the metal frame. */
  metal: string
  /**
   * The dark colour of the tier, used for edges and for the body of the rivets from tier 8 on.
   */
  deep: string
}

/**
 * From tier 8 on the colours swap: a dark body with a metal rim. The white spot is a little up and
 * to the left in both forms, to match the light on the stone.
 */
function Rivet({ at, tier, metal, deep }: { at: Point } & Omit<Paints, 'level'>) {
  const [cx, cy] = at
  return tier >= 8 ? (
    <>
      <circle cx={cx} cy={cy} r="4.1" fill={deep} stroke={metal} strokeWidth="1.4" />
      <circle cx={cx - 1.1} cy={cy - 1.1} r="1.2" fill="white" opacity=".5" />
    </>
  ) : (
    <>
      <circle cx={cx} cy={cy} r="3.1" fill={metal} stroke={deep} strokeWidth=".9" strokeOpacity=".55" />
      <circle cx={cx - 0.9} cy={cy - 0.9} r="1" fill="white" opacity=".6" />
    </>
  )
}

/**
 * A plain round stud becomes a rhombus with a light core from tier 6 on.
 */
function Stud({ at, tier, metal, deep }: { at: Point } & Omit<Paints, 'level'>) {
  const [cx, cy] = at
  return tier >= 6 ? (
    <>
      <path d={rhombus(at, 3.4)} fill={metal} stroke={deep} strokeWidth=".8" strokeOpacity=".5" />
      <path d={rhombus(at, 1.5)} fill="white" opacity=".55" />
    </>
  ) : (
    <circle cx={cx} cy={cy} r="2.5" fill={metal} stroke={deep} strokeWidth=".8" strokeOpacity=".5" />
  )
}

/** The ornaments of a tier. `fine`: includes small details, which would only blur a small badge. */
function Ornaments({ fine, ...paints }: Paints & { fine: boolean }) {
  const { tier, level, metal, deep } = paints
  // The coordinates serve as the key, so the points within one list must differ.
  const drawEach = (points: readonly Point[], draw: (at: Point, k: number) => ReactNode) =>
    points.map((at, k) => <g key={at.join()}>{draw(at, k)}</g>)
  // Counts the steps of `TIER_SPAN` levels above the start of the last tier, with a begun step
  // counted as whole. If that start is 80 and the span 10, level 91 gives 2. The upper limit is
  // the number of dots. Lower tiers would give less than 1, but they draw no dots.
  const lit = clamp(Math.ceil((level - (TIERS.length - 1) * TIER_SPAN) / TIER_SPAN), 1, 12)
  return (
    <>
      {tier >= 9 && <path d={SHELL} transform={scaleAroundCenter(1.045)} fill="none" stroke={metal} strokeWidth="2.4" opacity=".9" />}
      {fine && tier >= 3 && (
        <g fill="none">
          <path d={SHELL} transform={scaleAroundCenter(0.935)} stroke={deep} strokeOpacity=".45" />
          <path d={SHELL} transform={scaleAroundCenter(0.895)} stroke="white" strokeOpacity=".4" strokeWidth=".8" />
        </g>
      )}
      {fine && tier >= 4 && (
        <path
          d={RIVETS.map((at) => `M${at.join(' ')}L${towardCenter(at, 0.8).join(' ')}`).join('')}
          stroke="white"
          strokeOpacity=".4"
          strokeWidth="1.7"
          strokeLinecap="round"
        />
      )}
      {tier >= 7 && (
        <g fill={metal} stroke="white" strokeOpacity=".45" strokeWidth=".8">
          <path d="M50-1 57 11H43Z" />
          <path d="M50 101 57 89H43Z" />
        </g>
      )}
      {tier >= 2 && drawEach(RIVETS, (at) => <Rivet at={at} {...paints} />)}
      {fine && tier >= 5 && drawEach(STUDS, (at) => <Stud at={at} {...paints} />)}
      {fine &&
        tier >= 9 &&
        drawEach(DOTS, ([cx, cy], k) => <circle cx={cx} cy={cy} r={k < lit ? 2 : 1.3} fill="white" opacity={k < lit ? 0.9 : 0.22} />)}
    </>
  )
}

interface LevelBadgeProps {
  level: number
  /** In px. */
  size?: number
  /**
   * Without the number, the dark shade behind the digits is left out too, and the stone stays
   * bright.
   */
  showNumber?: boolean
  className?: string
}

/** A person's level as a gemstone in a metal frame. Stone, metal and ornaments depend on the tier. */
export function LevelBadge({ level, size = 44, showNumber = true, className }: LevelBadgeProps) {
  // Ids apply to the whole page. If two badges shared them, the second would be painted with the
  // gradients of the first.
  const id = useId()
  const num = useNum()
  const tier = tierOf(level)
  // The tier is part of the variable names, so a new tier needs its `a`, `b` and `m` colours in
  // the theme.
  const light = `var(--kv-tier-${tier}-a)`
  const deep = `var(--kv-tier-${tier}-b)`
  const frame = `var(--kv-tier-${tier}-m)`
  // Must match the id of the linear gradient below, or the frame loses its paint.
  const metal = `url(#${id}metal)`
  // Three digits need a smaller font to fit on the stone: at 44 px, level 150 gets 15 px and level
  // 34 gets 20 px.
  const long = level >= 100
  return (
    <span className={cn('soft:relative inline-grid shrink-0 place-items-center', className)} style={{ width: size, height: size }}>
      <svg viewBox="0 0 100 100" className="absolute inset-0 size-full overflow-visible" aria-hidden="true">
        <defs>
          <linearGradient id={`${id}metal`} x1=".12" y1="0" x2=".88" y2="1">
            <stop stopColor="white" stopOpacity=".95" />
            <stop offset=".28" stopColor={frame} />
            <stop offset=".62" stopColor={frame} stopOpacity=".85" />
            <stop offset="1" stopColor={frame} stopOpacity=".35" />
          </linearGradient>
          <radialGradient id={`${id}stone`} cx=".34" cy=".26" r=".92">
            <stop stopColor={light} />
            <stop offset=".55" stopColor={light} stopOpacity=".55" />
            <stop offset="1" stopColor={deep} />
          </radialGradient>
          {showNumber && (
            // Darkens the stone below the digits, so that white digits are easy to read.
            <radialGradient id={`${id}shade`} cx=".5" cy=".52" r=".5">
              <stop offset=".72" stopColor={deep} stopOpacity=".94" />
              <stop offset="1" stopColor={deep} stopOpacity="0" />
            </radialGradient>
          )}
        </defs>
        <path d={SHELL} transform="translate(0 2)" opacity=".2" />
        <path d={SHELL} fill={deep} />
        <path d={SHELL} fill={metal} stroke={deep} strokeOpacity=".45" strokeWidth="1.1" />
        <path d={SHELL} transform={scaleAroundCenter(0.97)} fill="none" stroke="white" strokeOpacity=".4" strokeWidth=".9" />
        <path d="M11 27.5 45 7.5 47 11 14 31Z" fill="white" opacity=".4" />
        <path d={FACE} fill={deep} />
        <path d={FACE} fill={`url(#${id}stone)`} />
        {FACETS.map((facet) => (
          <polygon key={facet.points} {...facet} />
        ))}
        <polygon points={TABLE} fill="white" fillOpacity=".07" stroke="white" strokeOpacity=".2" strokeWidth=".8" />
        {showNumber && <path d={FACE} fill={`url(#${id}shade)`} />}
        {showNumber && <path d={FACE} opacity=".14" />}
        <path d={FACE} fill="none" stroke={deep} strokeOpacity=".55" strokeWidth="1.4" />
        {size >= 26 && <Ornaments tier={tier} level={level} metal={metal} deep={deep} fine={size >= 40} />}
      </svg>
      {showNumber && (
        <span
          className="relative translate-y-[0.08em] font-extrabold text-white leading-none tabular-nums"
          style={{
            fontSize: Math.round(size * (long ? 0.34 : 0.46)),
            letterSpacing: long ? '-0.03em' : undefined,
            textShadow: '0 1px 0 rgb(0 0 0 / 0.35), 0 0 4px rgb(0 0 0 / 0.5)',
          }}
        >
          {num(level)}
        </span>
      )}
    </span>
  )
}
