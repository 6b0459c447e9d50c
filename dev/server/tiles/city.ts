import { mulberry32 } from '#/lib/mulberry32'
import { areaOf, cutOff, distance, halveShape, middleOf, type Point, pointBetween, type Shape, shrinkShape } from './plane'

/** Radius of a usual city in metres, and of its surroundings. */
const CITY = 7000
export const REACH = 11_000
const QUARTERS = 300
const RIVER_STEP = 120

export type Layer = 'landuse' | 'landcover' | 'water' | 'waterway' | 'building' | 'transportation'
export interface Thing {
  layer: Layer
  class: string
  /** A closed shape; otherwise a line. */
  area: boolean
  points: Shape
}

interface Quarter {
  middle: Point
  shape: Shape
  /** Roads along its sides. */
  sides: Thing[]
  /** Fields and hills instead of houses. */
  rural: boolean
  streets?: Thing[]
  houses?: Thing[]
}

/**
 * A generated city: main roads run between quarters, each quarter is cut into blocks, and a river crosses the city. The finished plan is
 * distorted, because real streets aren't straight. Coordinates are metres from the centre.
 */
export class City {
  readonly #reach: number
  readonly #edge: number
  readonly #seed: number
  readonly #river: { line: Point[]; width: number }
  readonly #phases: number[]
  readonly #quarters: Quarter[]
  #wide: Thing[] | undefined

  constructor(seed: number, size = 1) {
    this.#seed = seed
    this.#edge = CITY * size
    this.#reach = REACH * size
    const next = mulberry32(seed)
    this.#phases = Array.from({ length: 8 }, () => next() * 2 * Math.PI)
    this.#river = this.#dig(next)
    this.#quarters = this.#divide(next, Math.round(QUARTERS * size ** 1.7))
  }

  /** Features that are visible at low zoom: the river, the ring road and the main roads. */
  wideFeatures(): Thing[] {
    this.#wide ??= [...this.#waters(), this.#ring(), ...this.#quarters.flatMap(({ sides }) => sides)].map(this.#bent)
    return this.#wide
  }

  /** Blocks, parks and side streets of the quarters inside a box. */
  streets(touches: (shape: Shape) => boolean): Thing[] {
    return this.#within(touches).flatMap((quarter) => {
      if (!quarter.streets) this.#build(quarter)
      return quarter.streets!
    })
  }

  houses(touches: (shape: Shape) => boolean): Thing[] {
    return this.#within(touches).flatMap((quarter) => {
      if (!quarter.houses) this.#build(quarter)
      return quarter.houses!
    })
  }

  readonly #within = (touches: (shape: Shape) => boolean) => this.#quarters.filter(({ shape }) => touches(shape.map(this.#bend)))

  /** Moves a point by some hundred metres, and its neighbours by nearly the same vector. */
  readonly #bend = ([x, y]: Point): Point => {
    const [a, b, c, d, e, f] = this.#phases as [number, number, number, number, number, number]
    return [
      x + 190 * Math.sin(y / 900 + a) + 90 * Math.sin((x + y) / 520 + b) + 24 * Math.sin(y / 170 + e),
      y + 190 * Math.sin(x / 1000 + c) + 90 * Math.sin((x - y) / 560 + d) + 24 * Math.sin(x / 190 + f),
    ]
  }

  /** Adds points to long sides, so that they can bend. */
  readonly #bent = (thing: Thing): Thing => {
    const ends = thing.area ? [...thing.points, thing.points[0]!] : thing.points
    const points: Point[] = [this.#bend(ends[0]!)]
    for (let i = 1; i < ends.length; i++) {
      const steps = Math.ceil(distance(ends[i - 1]!, ends[i]!) / 90)
      for (let k = 1; k <= steps; k++) points.push(this.#bend(pointBetween(ends[i - 1]!, ends[i]!, k / steps)))
    }
    return { ...thing, points }
  }

  #dig(next: () => number) {
    const way = next() * Math.PI
    const [aside, sway] = [(next() - 0.5) * 3200, 900 + next() * 900]
    const phase = next() * 6
    const line: Point[] = []
    for (let along = -this.#reach; along <= this.#reach; along += RIVER_STEP) {
      const across = aside + sway * Math.sin(along / 2600 + phase) + 260 * Math.sin(along / 800 + phase * 2)
      line.push([along * Math.cos(way) - across * Math.sin(way), along * Math.sin(way) + across * Math.cos(way)])
    }
    return { line, width: 60 + next() * 80 }
  }

  /** Distance in metres from the middle of the river. */
  #toRiver(point: Point): number {
    return Math.min(...this.#river.line.map((place) => distance(place, point)))
  }

  /** The river's bank on both sides, at this distance from its middle. */
  #bank(by: number): Point[] {
    const { line } = this.#river
    return line.map(([x, y], i) => {
      const [before, after] = [line[Math.max(0, i - 1)]!, line[Math.min(line.length - 1, i + 1)]!]
      const length = distance(before, after)
      return [x + ((after[1] - before[1]) / length) * by, y - ((after[0] - before[0]) / length) * by]
    })
  }

  #waters(): Thing[] {
    const { width } = this.#river
    const band = (by: number) => [...this.#bank(by), ...this.#bank(-by).reverse()]
    const inCity = (line: Point[]) => line.filter((point) => Math.hypot(...point) < this.#edge)
    return [
      { layer: 'landcover', class: 'grass', area: true, points: band(width / 2 + 55) },
      { layer: 'water', class: 'river', area: true, points: band(width / 2) },
      ...[1, -1].map(
        (side): Thing => ({
          layer: 'transportation',
          class: 'secondary',
          area: false,
          points: inCity(this.#bank(side * (width / 2 + 75))),
        }),
      ),
    ]
  }

  #ring(): Thing {
    const [phase = 0, other = 0] = this.#phases
    const points = Array.from({ length: 97 }, (_, i): Point => {
      const angle = (i / 96) * 2 * Math.PI
      const far = this.#edge * (0.68 + 0.07 * Math.sin(2 * angle + phase) + 0.04 * Math.sin(3 * angle + other))
      return [far * Math.cos(angle), far * Math.sin(angle)]
    })
    return { layer: 'transportation', class: 'motorway', area: false, points }
  }

  /** A Voronoi division around points that are denser towards the centre. */
  #divide(next: () => number, count: number): Quarter[] {
    const points = Array.from({ length: count }, (_, i): Point => {
      const far = this.#reach * ((i + 0.5) / count) ** 0.62
      const angle = i * 2.39996 + (next() - 0.5) * 0.5
      const off = () => (next() - 0.5) * 520
      return [far * Math.cos(angle) + off(), far * Math.sin(angle) + off()]
    })
    /** Quarters of one district share a number. Roads between districts are wide. */
    const heads = points.filter((_, i) => i % 17 === 3)
    const district = (point: Point) => {
      let nearest = 0
      for (const [i, head] of heads.entries()) if (distance(head, point) < distance(heads[nearest]!, point)) nearest = i
      return nearest
    }
    const districts = points.map(district)
    const square: Shape = [-1, 1].flatMap((x) => [-x, x].map((y): Point => [x * 3000, y * 3000]))
    return points.map((point, i) => {
      const near = points
        .map((other, k) => ({ other, k, far: distance(other, point) }))
        .sort((a, b) => a.far - b.far)
        .slice(1, 26)
      let shape = square.map(([x, y]): Point => [x + point[0], y + point[1]])
      for (const { other } of near) shape = cutOff(shape, pointBetween(point, other, 0.5), [other[0] - point[0], other[1] - point[1]])
      const rural = Math.hypot(...point) > this.#edge * (0.9 + 0.16 * Math.sin(3 * Math.atan2(point[1], point[0]) + this.#phases[6]!))
      const sides = shape.flatMap((corner, side): Thing[] => {
        const ends = [corner, shape[(side + 1) % shape.length]!]
        const half = middleOf(ends)
        const other = near.reduce((best, quarter) => (distance(quarter.other, half) < distance(best.other, half) ? quarter : best))
        // Each side belongs to two quarters, so it is drawn once.
        if (other.k < i || Math.hypot(...half) > this.#reach) return []
        const broad = districts[i] !== districts[other.k]
        if (rural && !broad) return []
        const roads = this.#dry(ends, this.#river.width / 2 + 60)
        return roads.map((points) => ({ layer: 'transportation', class: broad ? 'primary' : 'secondary', area: false, points }))
      })
      return { middle: point, shape, sides, rural }
    })
  }

  /** Cuts off the parts of a road that are in the river. A road that begins and ends on land crosses it by a bridge. */
  #dry([from, to]: Shape, away: number): Shape[] {
    const wet = [from!, to!].map((end) => this.#toRiver(end) < away)
    if (wet[0] === wet[1]) return wet[0] ? [] : [[from!, to!]]
    const [land, water] = wet[0] ? [to!, from!] : [from!, to!]
    let part = 1
    while (part > 0.05 && this.#toRiver(pointBetween(land, water, part)) < away) part -= 0.05
    return [[land, pointBetween(land, water, part)]]
  }

  #build(quarter: Quarter): void {
    const next = mulberry32(this.#seed + Math.round(quarter.middle[0] * 7 + quarter.middle[1]))
    const streets: Thing[] = []
    const houses: Thing[] = []
    const bank = this.#river.width / 2 + 85
    const addThing = (list: Thing[], layer: Layer, kind: string, points: Shape, closed = true) => {
      if (points.length > (closed ? 2 : 1)) list.push(this.#bent({ layer, class: kind, area: closed, points }))
    }
    const settle = (block: Shape, least: number) => {
      if (areaOf(block) > least) for (const half of halveShape(block, 0.38 + next() * 0.24).halves) settle(half, least)
      else if (next() > 0.1) addThing(houses, 'building', 'building', shrinkShape(block, 2 + next() * 3))
    }
    const divide = (ground: Shape, least: number) => {
      const size = areaOf(ground)
      if (quarter.rural) {
        if (size > 260_000) for (const half of halveShape(ground, 0.3 + next() * 0.4).halves) divide(half, least)
        else if (next() < 0.3) addThing(streets, 'landcover', next() < 0.6 ? 'farmland' : 'wood', shrinkShape(ground, 14))
        return
      }
      const park = size < 130_000 && size > 30_000 && next() < 0.055
      if (park) {
        addThing(streets, 'landcover', 'park', shrinkShape(ground, 9))
        if (next() < 0.4) addThing(streets, 'water', 'lake', pond(middleOf(ground), Math.sqrt(size) * 0.16, next))
        return
      }
      if (size > least) {
        const { halves, cut } = halveShape(ground, 0.4 + next() * 0.2)
        if (cut.length === 2) for (const road of this.#dry(cut, bank)) addThing(streets, 'transportation', 'minor', road, false)
        for (const half of halves) divide(half, least)
        return
      }
      if (this.#toRiver(middleOf(ground)) < bank + 25) return
      const block = shrinkShape(ground, 7)
      addThing(streets, 'landuse', 'residential', block)
      settle(block, 900 + next() * 2600)
    }
    // Old quarters have small blocks.
    const old = Math.hypot(...quarter.middle) < 2400
    divide(quarter.shape, (old ? 7000 : 13_000) + next() * 9000)
    quarter.streets = streets
    quarter.houses = houses
  }
}

function pond([x, y]: Point, size: number, next: () => number): Shape {
  const [wide, phase] = [0.7 + next() * 0.6, next() * 6]
  return Array.from({ length: 20 }, (_, i) => {
    const angle = (i / 20) * 2 * Math.PI
    const far = size * (1 + 0.18 * Math.sin(2 * angle + phase) + 0.08 * Math.sin(3 * angle))
    return [x + far * wide * Math.cos(angle), y + (far / wide) * Math.sin(angle)]
  })
}
