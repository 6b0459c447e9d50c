export type ConfettiShape = 'square' | 'circle' | 'star'

export interface Shot {
  count: number
  /** In degrees, counter-clockwise from the right: 90 is straight up. */
  angle?: number
  /** Width of the cone in degrees. */
  spread?: number
  /** In px per tick. A tick is a sixtieth of a second. */
  startVelocity?: number
  /** The share of the speed that remains after each tick. */
  decay?: number
  gravity?: number
  drift?: number
  /** The duration of the flight. */
  ticks?: number
  scalar?: number
  shapes?: readonly ConfettiShape[]
  /** As shares of the screen's width and height. */
  origin?: readonly [x: number, y: number]
  /** In ms. */
  delay?: number
}

/** A group of shots that is fired repeatedly. All times are in ms. */
interface Stream {
  ms: number
  every: number
  delay?: number
  each: readonly Shot[]
}

export interface Preset {
  colors: readonly string[]
  shots?: readonly Shot[]
  streams?: readonly Stream[]
}

const FESTIVE = ['brand', 'love', 'gold', 'info', 'brand-strong']
const STARRY = ['gold', 'warning', 'brand-strong']
/** Gold is listed twice, so it is chosen twice as often. */
const GOLDEN = ['gold', 'gold', 'warning', 'brand', 'brand-strong']

/** Stars and sparks in all directions, once per delay. */
const starWaves = (delays: readonly number[], stars: Shot, sparks: Shot, flight: Omit<Shot, 'count'>): Shot[] =>
  delays.flatMap((delay) => [
    { ...flight, ...stars, shapes: ['star'], spread: 360, gravity: 0, delay },
    { ...flight, ...sparks, shapes: ['circle'], spread: 360, gravity: 0, delay },
  ])

/** The same shot from two positions. */
const createPair = (shot: Shot, left: Partial<Shot>, right: Partial<Shot>): Shot[] => [
  { ...shot, ...left },
  { ...shot, ...right },
]

export const PRESETS = {
  cannons: {
    colors: FESTIVE,
    streams: [
      {
        ms: 3000,
        every: 250,
        each: createPair({ count: 3, spread: 55, startVelocity: 60 }, { angle: 60, origin: [0, 0.5] }, { angle: 120, origin: [1, 0.5] }),
      },
    ],
  },
  stars: {
    colors: STARRY,
    shots: starWaves([0, 100, 200], { count: 14, scalar: 1.2 }, { count: 4, scalar: 0.75 }, { ticks: 50, decay: 0.94, startVelocity: 30 }),
  },
  burst: { colors: FESTIVE, shots: [{ count: 60, origin: [0.5, 0.62], spread: 78, startVelocity: 42 }] },
  rain: {
    colors: FESTIVE,
    streams: [
      {
        ms: 2400,
        every: 300,
        each: createPair({ count: 3, startVelocity: 26, spread: 60, ticks: 220 }, { origin: [0.2, 0] }, { origin: [0.8, 0] }),
      },
    ],
  },
  pop: { colors: STARRY, shots: [{ count: 18, spread: 60, startVelocity: 24, scalar: 0.8, ticks: 90 }] },
  gold: {
    colors: GOLDEN,
    shots: [
      { count: 50, spread: 118, startVelocity: 46, scalar: 1.15, ticks: 240, decay: 0.92 },
      ...starWaves([0, 140, 280], { count: 9, scalar: 1.5 }, { count: 4, scalar: 0.9 }, { ticks: 60, decay: 0.93, startVelocity: 26 }),
    ],
    streams: [
      {
        delay: 200,
        ms: 2600,
        every: 300,
        each: createPair({ count: 2, spread: 58, startVelocity: 58 }, { angle: 62, origin: [0, 0.62] }, { angle: 118, origin: [1, 0.62] }),
      },
      {
        delay: 500,
        ms: 3400,
        every: 420,
        each: createPair(
          { count: 2, startVelocity: 18, spread: 70, ticks: 300, scalar: 1.05 },
          { origin: [0.22, -0.05] },
          { origin: [0.78, -0.05] },
        ),
      },
    ],
  },
} as const satisfies Record<string, Preset>

export type ConfettiPreset = keyof typeof PRESETS
