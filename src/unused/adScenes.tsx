/*
 * Draws two decorative pictures as SVG: a burst of light and a city seen from above. Their shapes
 * are computed once, when the module loads, and the components only place them. What looks random
 * comes from hashes of whole numbers, so a picture is the same at every render. The light takes
 * its colour from the tone through `currentColor`, the city from the variables of the map.
 */
import { useId } from 'react'
import { point } from '#/rewards/ads/promoScenes'
import { Scene } from '#/rewards/ads/scenes'
import { cn } from '#/ui/kit/cn'
import { TONES, type Tone } from '#/ui/kit/tones'

/**
 * From 0 to 0.999, and the same for the same number: 1 gives 0.761.
 */
const indexHash = (k: number) => (((k * 2_654_435_761) % 2 ** 32) % 1000) / 1000

/**
 * The rays, their gradient and the ellipses share this centre.
 */
const LIGHT_CENTER = [128, 92] as const
const RAYS = 16
/**
 * Longer than the gradient's radius of 144, so a ray has faded out before its straight outer edge
 * could show.
 */
const RAY_LENGTH = 210

const lightRays = Array.from({ length: RAYS }, (_, k) => {
  const angle = (k / RAYS) * 2 * Math.PI
  // Half a ray's width, about 2.5 to 7.9 degrees. Rays stand 22.5 degrees apart, so even two of
  // the widest don't overlap.
  const half = (0.014 + indexHash(k) * 0.03) * Math.PI
  const [from, to] = [angle - half, angle + half].map((edge) => point(LIGHT_CENTER, edge, RAY_LENGTH))
  // The offset of 99 draws a different number than the width did; otherwise wide rays would always
  // be the strongest. The opacity lies between 0.1 and 0.32.
  return { path: `M${LIGHT_CENTER.join(' ')}L${from}L${to}Z`, opacity: 0.1 + indexHash(k + 99) * 0.22 }
})

/** A star with four points and concave sides. */
function sparkle(x: number, y: number, r: number): string {
  // Puts the control points on the diagonals, at 0.26 of the radius from the centre. A straight
  // side would pass at about 0.71, so the sides bend inwards.
  const c = 0.26 * r * Math.SQRT1_2
  return [
    `M${x} ${y - r}`,
    `Q${x + c} ${y - c} ${x + r} ${y}`,
    `Q${x + c} ${y + c} ${x} ${y + r}`,
    `Q${x - c} ${y + c} ${x - r} ${y}`,
    `Q${x - c} ${y - c} ${x} ${y - r}Z`,
  ].join('')
}
const lightSparkles = [
  { path: sparkle(168, 34, 11), opacity: 0.5 },
  { path: sparkle(96, 22, 7), opacity: 0.34 },
  { path: sparkle(182, 84, 6), opacity: 0.28 },
]

interface SceneProps {
  tone?: Tone
  className?: string
}

/** A burst of light. */
export function LightArt({ tone = 'brand', className }: SceneProps) {
  // Each instance needs an id of its own, or several pictures on a page would all refer to the
  // same gradient.
  const fade = useId()
  const [x, y] = LIGHT_CENTER
  return (
    <Scene className={cn(TONES[tone], 'mirror text-tone', className)}>
      <radialGradient id={fade} gradientUnits="userSpaceOnUse" cx={x} cy={y} r="144">
        <stop stopColor="currentColor" />
        <stop offset="0.55" stopColor="currentColor" stopOpacity="0.55" />
        <stop offset="1" stopColor="currentColor" stopOpacity="0" />
      </radialGradient>
      {lightRays.map(({ path, opacity }) => (
        <path key={path} d={path} opacity={opacity} fill={`url(#${fade})`} />
      ))}
      <g transform={`translate(${x} ${y})`} stroke="currentColor" fill="none">
        <ellipse rx="54" ry="17" opacity="0.2" />
        <ellipse rx="38" ry="12" opacity="0.32" />
        <ellipse rx="22" ry="7" fill="currentColor" stroke="none" opacity="0.3" />
      </g>
      {lightSparkles.map(({ path, opacity }) => (
        <path key={path} d={path} opacity={opacity} fill="currentColor" />
      ))}
    </Scene>
  )
}

/**
 * `Math.imul` keeps the products within 32 bits, and `>>> 0` makes the result unsigned:
 * coordinates can be negative, and so could the remainder be. `s` gives one cell several
 * independent values.
 */
const cellHash = (x: number, y: number, s: number) =>
  (((Math.imul(x, 73_856_093) ^ Math.imul(y, 19_349_663) ^ Math.imul(s, 83_492_791)) >>> 0) % 1000) / 1000

/**
 * Must match the steps between the coordinates in `cityBlocks`: 40 across, 34 down.
 */
const CELL = { width: 40, height: 34 }
type CityBlock = { x: number; y: number; width: number; height: number; kind: 'park' | 'water' | 'building' }

/**
 * The grid reaches well beyond the 200 by 150 of the picture, because it is turned by 13 degrees
 * and would otherwise leave the corners bare.
 */
const cityBlocks: readonly CityBlock[] = [-60, -20, 20, 60, 100, 140, 180, 220].flatMap((x) =>
  [-60, -26, 8, 42, 76, 110, 144, 178].flatMap((y): CityBlock[] => {
    // Decides what stands in the cell: 0.05 is a park, 0.09 water, 0.5 a building, and 0.95 leaves
    // it empty.
    const hash = cellHash(x, y, 1)
    if (hash > 0.92) return []
    // Half of it is left free on each side, which makes the streets: an inset of 6 turns a cell
    // into a block of 34 by 28.
    const inset = 5 + cellHash(x, y, 2) * 4
    const kind = hash < 0.07 ? 'park' : hash < 0.11 ? 'water' : 'building'
    return [{ x: x + inset / 2, y: y + inset / 2, width: CELL.width - inset, height: CELL.height - inset, kind }]
  }),
)

/**
 * The colours after the commas apply where the map's variables aren't set.
 */
const MAP_INKS = {
  park: 'var(--kv-map-park, #bfe3c4)',
  water: 'var(--kv-map-water, #a9cdf2)',
  building: 'var(--kv-map-building, #e4e1f3)',
}

/** A city from above, in the colours of the map. */
export const CityArt = ({ className }: { className?: string }) => (
  <Scene className={className}>
    <path d="M0 0h200v150H0z" fill="var(--kv-map-road, #f5f4fc)" />
    <g transform="rotate(-13 100 75)" fill="none" strokeLinecap="round">
      {cityBlocks.map(({ kind, ...box }) => (
        <rect key={`${box.x} ${box.y}`} {...box} rx="3" fill={MAP_INKS[kind]} />
      ))}
      <g stroke="var(--kv-map-road-main, #fff)">
        <path d="M-60 46 260 30" strokeWidth="9" />
        <path d="M58-60 92 210" strokeWidth="7" />
      </g>
      <path d="M-60 128C40 112 70 148 120 122S190 96 260 108" stroke={MAP_INKS.water} strokeWidth="13" />
    </g>
  </Scene>
)
