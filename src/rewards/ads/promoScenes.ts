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

export const point = ([x, y]: readonly [number, number], angle: number, radius: number) =>
  `${(x + Math.cos(angle) * radius).toFixed(1)} ${(y + Math.sin(angle) * radius).toFixed(1)}`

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
