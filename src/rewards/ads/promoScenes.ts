/** The geometry of the drawn scenes behind promotions. It contains no randomness, so the pictures are the same on every phone. */
export const ART_BOX = '0 0 200 150'

/** The positions of floating avatars, in percent from the edges. */
export const FLOAT_SPOTS = {
  card: [
    { insetInlineStart: '4%', top: '10%' },
    { insetInlineEnd: '5%', top: '4%' },
    { insetInlineStart: '8%', bottom: '8%' },
    { insetInlineEnd: '4%', bottom: '14%' },
  ],
  bleed: [
    { insetInlineEnd: '4%', top: '8%' },
    { insetInlineEnd: '40%', top: '20%' },
    { insetInlineEnd: '6%', bottom: '10%' },
  ],
} as const

const point = ([x, y]: readonly [number, number], angle: number, radius: number) =>
  `${(x + Math.cos(angle) * radius).toFixed(1)} ${(y + Math.sin(angle) * radius).toFixed(1)}`

const indexHash = (k: number) => (((k * 2_654_435_761) % 2 ** 32) % 1000) / 1000

export const LIGHT_CENTER = [128, 92] as const
const RAYS = 16
const RAY_LENGTH = 210

export const lightRays = Array.from({ length: RAYS }, (_, k) => {
  const angle = (k / RAYS) * 2 * Math.PI
  const half = (0.014 + indexHash(k) * 0.03) * Math.PI
  const [from, to] = [angle - half, angle + half].map((edge) => point(LIGHT_CENTER, edge, RAY_LENGTH))
  return { path: `M${LIGHT_CENTER.join(' ')}L${from}L${to}Z`, opacity: 0.1 + indexHash(k + 99) * 0.22 }
})

/** A star with four points and concave sides. */
function sparkle(x: number, y: number, r: number): string {
  const c = 0.26 * r * Math.SQRT1_2
  return [
    `M${x} ${y - r}`,
    `Q${x + c} ${y - c} ${x + r} ${y}`,
    `Q${x + c} ${y + c} ${x} ${y + r}`,
    `Q${x - c} ${y + c} ${x - r} ${y}`,
    `Q${x - c} ${y - c} ${x} ${y - r}Z`,
  ].join('')
}
export const lightSparkles = [
  { path: sparkle(168, 34, 11), opacity: 0.5 },
  { path: sparkle(96, 22, 7), opacity: 0.34 },
  { path: sparkle(182, 84, 6), opacity: 0.28 },
]

export const WHEEL_CENTER = [148, 78] as const
export const wheelPoint = (degrees: number, radius: number): string => point(WHEEL_CENTER, (degrees * Math.PI) / 180, radius)
const wheelArc = (from: number, to: number, radius: number) =>
  `${wheelPoint(from, radius)}A${radius} ${radius} 0 0 1 ${wheelPoint(to, radius)}`

const SLICE_INKS = ['var(--kv-gold-metal)', 'var(--kv-diamond)', 'var(--kv-brand)']
export const wheelSlices = Array.from({ length: 6 }, (_, k) => {
  const from = -14 + 60 * k
  return {
    path: `M${WHEEL_CENTER.join(' ')}L${wheelArc(from, from + 60, 39)}Z`,
    peg: wheelPoint(from, 43).split(' '),
    ink: SLICE_INKS[k % 3]!,
  }
})
export const wheelGlows = [
  { path: `M${wheelArc(-52, 34, 56)}`, opacity: 0.16 },
  { path: `M${wheelArc(-36, 18, 65)}`, opacity: 0.1 },
  { path: `M${wheelArc(-18, 4, 74)}`, opacity: 0.06 },
]

const cellHash = (x: number, y: number, s: number) =>
  (((Math.imul(x, 73_856_093) ^ Math.imul(y, 19_349_663) ^ Math.imul(s, 83_492_791)) >>> 0) % 1000) / 1000

const CELL = { width: 40, height: 34 }
type CityBlock = { x: number; y: number; width: number; height: number; kind: 'park' | 'water' | 'building' }

export const cityBlocks: readonly CityBlock[] = [-60, -20, 20, 60, 100, 140, 180, 220].flatMap((x) =>
  [-60, -26, 8, 42, 76, 110, 144, 178].flatMap((y): CityBlock[] => {
    const hash = cellHash(x, y, 1)
    if (hash > 0.92) return []
    const inset = 5 + cellHash(x, y, 2) * 4
    const kind = hash < 0.07 ? 'park' : hash < 0.11 ? 'water' : 'building'
    return [{ x: x + inset / 2, y: y + inset / 2, width: CELL.width - inset, height: CELL.height - inset, kind }]
  }),
)
