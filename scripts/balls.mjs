// Draws the footballs into public/ and remote/: `node scripts/balls.mjs [part of a name]`. Each is a pattern on an evenly lit sphere, seen
// from above. The game rotates the picture while the ball rolls, and adds the light.
import { mkdirSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'

/** Runs in the browser and draws one ball, whose recipe is a function that uses the tools below. */
function drawBalls(recipes) {
  // Playwright sends this function to the page as text, so all tools have to be defined inside it.
  // These short names for Math exist in this function only; the recipes are compiled apart from it
  // and have to write `Math.abs` in full.
  const { sin, cos, abs, min, max, floor, sqrt, acos, atan2, hypot, PI } = Math
  // Turns `#ff8000` into about [1, 0.5, 0]. It needs the form with six digits, because it cuts out
  // pairs at fixed places.
  const rgb = (hex) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255)
  // Recipes ask for their colours again at each pixel, so a colour is parsed once and its array
  // shared. Don't change such an array in place; `mix` returns a new one.
  const colours = new Map()
  const c = (hex) => {
    if (!colours.has(hex)) colours.set(hex, rgb(hex))
    return colours.get(hex)
  }
  const clamp = (x) => min(1, max(0, x))
  // Rises smoothly from 0 at `from` to 1 at `to`, and stays flat outside. If `from` is larger than
  // `to`, it falls instead: `step(0.5, 0.2, x)` is 1 up to 0.2 and 0 from 0.5 on. The two must
  // differ, or it divides by zero.
  const step = (from, to, x) => {
    const t = clamp((x - from) / (to - from))
    return t * t * (3 - 2 * t)
  }
  const mix = (one, other, t) => one.map((part, k) => part + (other[k] - part) * clamp(t))
  // Spreads the colours evenly from 0 to 1. With three colours, t = 0.75 gives at = 1.5, halfway
  // between the second and the third. The limit of `k` lets t = 1 end on the last colour instead
  // of reading past it. It takes at least two colours.
  const ramp = (hexes, t) => {
    const at = clamp(t) * (hexes.length - 1)
    const k = min(hexes.length - 2, floor(at))
    return mix(c(hexes[k]), c(hexes[k + 1]), at - k)
  }
  // A repeatable substitute for random numbers, from 0 up to but not including 1. The same `n`
  // gives the same result, so a ball looks the same after each run.
  const chance = (n) => {
    const x = sin(n * 127.1 + 11.7) * 43758.5453
    return x - floor(x)
  }
  const lattice = (x, y, z) => chance(x * 3.1 + y * 57.3 + z * 113.9)
  function noise(x, y, z) {
    // Blends the values at the eight corners of the grid cell around the point. The weights add up
    // to 1, so the result stays between the smallest and the largest corner, and the smoothed
    // fractions hide the edges between cells.
    const [i, j, k] = [floor(x), floor(y), floor(z)]
    const [u, v, w] = [x - i, y - j, z - k].map((t) => t * t * (3 - 2 * t))
    let sum = 0
    for (const a of [0, 1])
      for (const b of [0, 1])
        for (const d of [0, 1]) sum += (a ? u : 1 - u) * (b ? v : 1 - v) * (d ? w : 1 - w) * lattice(i + a, j + b, k + d)
    return sum
  }
  /** Noise from 0 to 1. */
  const fog = ([x, y, z], scale, octaves = 4) => {
    // Adds layers of noise, each about twice as fine and half as strong as the one before. Four
    // octaves weigh 1 + 0.5 + 0.25 + 0.125 = 1.875, and dividing by that total brings the sum back
    // to the range from 0 to 1.
    let [sum, weight, total] = [0, 1, 0]
    for (let n = 0, s = scale; n < octaves; n++, s *= 2.03, weight /= 2) {
      sum += weight * noise(x * s + 40 + n, y * s + 40, z * s + 40)
      total += weight
    }
    return sum / total
  }
  const unit = ([x, y, z]) => {
    const length = hypot(x, y, z)
    return [x / length, y / length, z / length]
  }
  const dot = (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2]

  // The golden ratio. With it, the loop below gives the 2 × 2 × 3 = 12 corners of an icosahedron,
  // which are the centres of the pentagons on a football.
  const g = (1 + sqrt(5)) / 2
  const corners = []
  for (const a of [-1, 1]) for (const b of [-g, g]) corners.push([0, a, b], [a, b, 0], [b, 0, a])
  const five = corners.map(unit)
  const six = []
  for (let i = 0; i < 12; i++)
    for (let j = i + 1; j < 12; j++)
      for (let k = j + 1; k < 12; k++) {
        // Neighbouring corners have a dot product of about 0.447, and other pairs a negative one,
        // so 0.4 separates them. Three corners that are all neighbours form a face. Its centre is
        // the centre of a hexagon, which gives 20 of them.
        const near = (p, q) => dot(five[p], five[q]) > 0.4
        if (near(i, j) && near(j, k) && near(i, k)) six.push(unit([0, 1, 2].map((t) => five[i][t] + five[j][t] + five[k][t])))
      }
  const seeds = new Map()
  /** Evenly distributed points with random offsets. */
  const spread = (count, shake) => {
    // Recipes call `spread` for each pixel, so the points are kept by count and shake. All callers
    // with the same pair share one array.
    const key = `${count} ${shake}`
    if (!seeds.has(key))
      seeds.set(
        key,
        Array.from({ length: count }, (_, n) => {
          // The points follow a spiral from top to bottom: equal steps in height, with a turn of
          // about 137.5 degrees between two points. For a count of 4, the heights are 0.75, 0.25,
          // -0.25 and -0.75.
          const z = 1 - (2 * (n + 0.5)) / count
          const [r, a] = [sqrt(1 - z * z), n * PI * (3 - sqrt(5))]
          // Each coordinate moves by up to half of `shake` either way, after which `unit` brings
          // the point back onto the sphere. With a shake of 0 the points stay regular, as for
          // `honeycomb`.
          return unit([
            r * cos(a) + shake * (chance(n) - 0.5),
            r * sin(a) + shake * (chance(n + 99) - 0.5),
            z + shake * (chance(n + 199) - 0.5),
          ])
        }),
      )
    return seeds.get(key)
  }
  /** The nearest of some points, and the distance to the border with the next one. */
  const nearest = (p, points, weight = () => 1) => {
    // All points have length 1, so the largest dot product belongs to the nearest one. -9 is below
    // any of them. `edge` is 0 on the border between two regions and grows inwards. A weight below
    // 1 enlarges the region of its point; without weights, `d` is the cosine of the angle to it.
    let [best, next, at] = [-9, -9, 0]
    for (let n = 0; n < points.length; n++) {
      const d = dot(p, points[n]) / weight(n)
      if (d > best) [next, best, at] = [best, d, n]
      else if (d > next) next = d
    }
    return { at, edge: best - next, d: best }
  }

  // Patterns. Each takes colours and returns a function from a point on the sphere to a colour.
  const all = [...five, ...six]
  const classic =
    (patch, field, seam = '#b7b1c8') =>
    (p) => {
      // `all` lists the 12 pentagons first and then the 20 hexagons, which is why 12 tells them
      // apart. The hexagons have the smaller divisor and so get the larger panels.
      const { at, edge } = nearest(p, all, (n) => (n < 12 ? 0.9393 : 0.9149))
      // A list of colours is dealt out among the pentagons in turn: with the six of `rainbow`,
      // each colour appears on two of them.
      const colour = c(at < 12 ? (Array.isArray(patch) ? patch[at % patch.length] : patch) : field)
      return mix(c(seam), colour, step(0.004, 0.016, edge))
    }
  const leather =
    (light, dark, seam = '#4a2814') =>
    (p) => {
      // Opposite sides look alike, because the signs are dropped. The largest coordinate tells
      // which side of a cube the point belongs to. It can't be 0 on a sphere, so the divisions
      // below are fine.
      const [x, y, z] = p.map(abs)
      const face = max(x, y, z)
      // Both values run from 0 in the middle of a side to 1 at its edge. The coordinates change
      // places from side to side, so that the strips of neighbouring sides run across each other.
      const [across, other] = face === z ? [x / z, y / z] : face === x ? [y / x, z / x] : [z / y, x / y]
      // The distance to the nearest seam: one at 0.34, which with its mirror image cuts a side
      // into three strips, and those along the edges of the side.
      const line = min(abs(across - 0.34), 1 - across, 1 - other)
      const skin = ramp([dark, light], 0.35 + 0.9 * (fog(p, 5) - 0.3) + 0.14 * (across > 0.34 ? 1 : 0))
      return mix(c(seam), skin, step(0.012, 0.045, line))
    }
  const cells =
    (count, shake, hexes, border, width = 0.02) =>
    (p) => {
      const { at, edge } = nearest(p, spread(count, shake))
      // `chance` stays below 1, so the index can't pass the end of the list. The border has its
      // full colour up to 30% of `width` and is gone at `width`.
      return mix(c(border), c(hexes[floor(chance(at + 3) * hexes.length)]), step(width * 0.3, width, edge))
    }
  const spots =
    (count, size, spot, field, shake = 0.1) =>
    (p) => {
      const { at, d } = nearest(p, spread(count, shake))
      // `size` is the radius of a spot as an angle in radians, with a soft edge of 0.01 on both
      // sides. `min` is needed because rounding can lift the cosine just above 1, where `acos`
      // gives NaN.
      return mix(c(field), c(Array.isArray(spot) ? spot[at % spot.length] : spot), step(size + 0.01, size - 0.01, acos(min(1, d))))
    }
  // `sharp` stretches the noise around its middle: with 1.6, a value of 0.7 becomes 0.5 + 1.6 ×
  // 0.2 = 0.82. `ramp` limits what goes beyond 0 or 1.
  const clouds =
    (hexes, scale = 3, sharp = 1.6) =>
    (p) =>
      ramp(hexes, 0.5 + sharp * (fog(p, scale, 5) - 0.5))
  const marble =
    (veins, field, scale = 2.2) =>
    (p) => {
      // The sine makes straight stripes and the noise inside it bends them. A vein runs where the
      // sine passes through 0.
      const vein = abs(sin(7 * (p[0] + 0.6 * p[1]) + 9 * fog(p, scale, 5)))
      return mix(c(veins), mix(c(field), c(veins), 0.28 * fog(p, 4)), step(0.02, 0.28, vein))
    }
  const rings =
    (hexes, count = 9, wave = 0) =>
    (p) => {
      // Counts bands from the bottom of the ball to the top. `wave` can push the value below 0,
      // which is why the index takes `abs`. The last 6% of a band fade into the next one.
      const at = (p[1] * 0.5 + 0.5) * count + wave * (fog(p, 3) - 0.5)
      const [k, t] = [floor(at), at - floor(at)]
      const [here, next] = [c(hexes[abs(k) % hexes.length]), c(hexes[abs(k + 1) % hexes.length])]
      return mix(here, next, step(0.94, 1, t))
    }
  const slices =
    (hexes, count = 8, wobble = 0) =>
    (p) => {
      // The angle around the centre becomes a number from 0 to `count`. Adding `count` again
      // before the remainder keeps the index from turning negative when `wobble` lowers it.
      const turn = ((atan2(p[1], p[0]) / PI + 1) / 2) * count + wobble * (fog(p, 5) - 0.5)
      return c(hexes[floor(turn + count) % hexes.length])
    }
  /** Projects a flat pattern from above, with `scale` repeats across the ball. */
  const cloth = (tile, scale) => (p) => {
    // The distance on the flat pattern is the angle from the top, so tiles aren't squeezed towards
    // the rim. The rim is at 1.57, which with a scale of 2 is 3.14 tiles from the centre. At the
    // centre itself `r` is 0, and `|| 1` avoids 0 / 0.
    const [angle, r] = [acos(clamp(p[2])), hypot(p[0], p[1]) || 1]
    const u = (p[0] / r) * angle * scale
    const v = (p[1] / r) * angle * scale
    return tile(u - floor(u), v - floor(v), floor(u), floor(v), p)
  }
  // `& 1` also works for the negative tile numbers left of and below the centre, where a remainder
  // would be -1.
  const check = (one, other) => (_u, _v, i, j) => c((i + j) & 1 ? one : other)
  const star = (points, inner, hexes) => (u, v) => {
    const [x, y] = [u - 0.5, v - 0.5]
    const [r, a] = [hypot(x, y), atan2(y, x)]
    // A zigzag between 0 and 1 that repeats `points` times around the tile. Adding 2 before the
    // second remainder handles negative angles. Where it is 0 the star reaches out to 0.44, and
    // where it is 1 only to 0.44 - `inner`.
    const arm = abs((((((a / PI) * points) % 2) + 2) % 2) - 1)
    const edge = 0.44 - inner * arm
    // Takes four colours: the star, its outline, the ground, and one shared by the centre and the
    // corners of the tile. The corners join with those of the neighbouring tiles into a diamond.
    if (r < 0.1) return c(hexes[3])
    return r < edge - 0.05 ? c(hexes[0]) : r < edge ? c(hexes[1]) : abs(x) + abs(y) > 0.72 ? c(hexes[3]) : c(hexes[2])
  }
  const plaid = (field, bands) => (u, v) => {
    let colour = c(field)
    for (const [from, to, hex] of bands) {
      // Bands are half transparent, like woven threads. Where a band crosses itself, both mixes
      // apply, and 0.45 × 0.45, about 20%, of the colour below is left.
      if (u > from && u < to) colour = mix(colour, c(hex), 0.55)
      if (v > from && v < to) colour = mix(colour, c(hex), 0.55)
    }
    return colour
  }
  const scales = (hexes, line) => (u, v, i, j) => {
    // half circles, each row offset and overlapping the one behind
    for (const [dx, dy, row] of [
      [0, 0, 0],
      [0.5, 0.5, 1],
      [-0.5, 0.5, 1],
      [0, 1, 2],
    ]) {
      const r = hypot(u - 0.5 - dx, (v - dy) * 1.1)
      // The first circle that contains the point wins, so the order of the list decides which
      // scale lies on top. The remainder draws arcs inside a scale, at radii of 0 to 0.05, 0.17 to
      // 0.22 and 0.34 to 0.39. A negative tile number can give an index that doesn't exist, and
      // then the first colour is used.
      if (r < 0.5) return r % 0.17 < 0.05 ? c(line) : c(hexes[(i * 0 + j + row) % hexes.length] ?? hexes[0])
    }
    return c(hexes[0])
  }
  const bitmap = (rows, hexes) => (u, v) => {
    // `v` grows upwards, so the first row of a bitmap is at the bottom of its tile. The limit
    // matters for a tiny negative coordinate, whose fraction can round to exactly 1 and would
    // point behind the last row.
    const row = rows[min(rows.length - 1, floor(v * rows.length))]
    return c(hexes[Number(row[min(row.length - 1, floor(u * row.length))])])
  }
  // In these 8 × 8 tiles a digit is an index into the colours of the recipe. KEY, SNOW and KNOT
  // need two colours, FLOWER three and STEPS four; with fewer, `c` gets undefined and throws.
  const KEY = ['00000000', '01111110', '01000010', '01011010', '01001010', '01111010', '00000010', '11111110']
  const STEPS = ['00011000', '00122100', '01233210', '12300321', '12300321', '01233210', '00122100', '00011000']
  const SNOW = ['10010010', '01010100', '00111000', '11101110', '00111000', '01010100', '10010010', '00000000']
  const KNOT = ['01100110', '11011011', '10100101', '01011010', '01011010', '10100101', '11011011', '01100110']
  const FLOWER = ['00100100', '01111110', '11211211', '01122110', '01122110', '11211211', '01111110', '00100100']
  // Changes the brightness by up to `amount` both ways: 0.2 gives factors from 0.8 to 1.2. Values
  // above 1 are cut off when the pixel is written.
  const speckled =
    (look, amount = 0.25, scale = 14) =>
    (p) =>
      look(p).map((part) => part * (1 - amount + 2 * amount * fog(p, scale, 2)))
  // Dirt begins where the noise passes 0.5 and never hides more than `amount` of the colour.
  const worn =
    (look, dirt, amount = 0.55) =>
    (p) =>
      mix(look(p), c(dirt), amount * step(0.5, 0.72, fog(p, 4)))
  // Dark lines at equal heights: a count of 22 gives about 14 of them from bottom to top, since
  // each takes π / 22 of the height of 2.
  const grooves =
    (look, count, depth = 0.3) =>
    (p) =>
      look(p).map((part) => part * (1 - depth * abs(sin(p[1] * count))))
  // `where` returns how much of `top` is seen, from 0 to 1. Both looks are computed for each
  // point, even where one of them doesn't show.
  const over = (look, top, where) => (p) => mix(look(p), top(p), where(p))
  // These names are what the recipes in BALLS can call. Those are strings, so renaming a tool here
  // breaks them unnoticed until the ball is drawn.
  const tools = {
    c,
    mix,
    ramp,
    step,
    fog,
    nearest,
    spread,
    five,
    chance,
    classic,
    leather,
    cells,
    spots,
    clouds,
    marble,
    rings,
    slices,
    cloth,
    check,
    star,
    plaid,
    scales,
    bitmap,
    KEY,
    STEPS,
    SNOW,
    KNOT,
    FLOWER,
    speckled,
    worn,
    grooves,
    over,
  }

  /** How a finish reflects the light from above, by the slope of the surface: 1 in the middle, 0 at the edge. */
  const FINISH = {
    // Each finish returns a factor for the colour and an amount of white to add. Here the factor
    // goes from 0.66 at the edge to 1.04 in the middle, with no white.
    matt: (z) => [0.66 + 0.38 * z, 0],
    // The white forms a ring around z = 0.62: at full strength up to 0.05 away from it, and gone
    // at 0.125.
    gloss: (z) => [0.6 + 0.42 * z, 0.16 * step(0.5, 0.2, abs(z - 0.62) * 4)],
    // A dark ring at z = 0.72 right beside a bright one at 0.86 gives the hard contrast of metal.
    metal: (z) => [0.45 + 0.6 * step(0, 0.9, z) - 0.24 * step(0.2, 0, abs(z - 0.72)), 0.42 * step(0.14, 0, abs(z - 0.86))],
    glow: (z) => [0.86 + 0.2 * z, 0],
  }
  const tilt = (x, y, z) => {
    // slightly tilted, so that no pattern faces the viewer exactly
    const [a, b] = [0.42, 0.3]
    // Turns the point by 0.42 radians around the x axis and then by 0.3 around the y axis, about
    // 24 and 17 degrees. Turning keeps the length, so the result is still on the sphere, as the
    // patterns expect.
    const y2 = y * cos(a) - z * sin(a)
    const z2 = y * sin(a) + z * cos(a)
    return [x * cos(b) + z2 * sin(b), y2, -x * sin(b) + z2 * cos(b)]
  }
  return recipes.map(([name, source, finish, widths]) => {
    // A recipe arrives as text, because functions can't be passed to a page. The keys of `tools`
    // become the parameters and the values the arguments, in the same order, so the recipe sees
    // the tools under their own names.
    const look = new Function(...Object.keys(tools), `return ${source}`)(...Object.values(tools))
    // Patterns that begin with `cloth`, also inside `over`, `speckled` or `worn`, aren't tilted,
    // so that they stay centred as seen from above. This goes by the text of the recipe: `tartan`
    // is flat, while `tooled-leather` begins with `over(clouds` and is tilted. Another wrapper
    // around `cloth` has to be added here.
    const flat = /^(cloth|over\(cloth|speckled\(cloth|worn\(cloth)/.test(source)
    const side = 384
    const full = Object.assign(document.createElement('canvas'), { width: side, height: side })
    const pen = full.getContext('2d')
    const pixels = pen.createImageData(side, side)
    // The ball fills 86% of the picture: a radius of about 165 pixels, with some 27 left free on
    // each side.
    const radius = (side / 2) * 0.86
    for (let j = 0; j < side; j++)
      for (let i = 0; i < side; i++) {
        // The centre of the pixel, measured in radii of the ball, with y pointing up, whereas rows
        // are counted downwards.
        const [x, y] = [(i + 0.5 - side / 2) / radius, (side / 2 - j - 0.5) / radius]
        const r = hypot(x, y)
        // Goes slightly past the rim, by about 1.7 pixels, so that the soft edge has colours too.
        // Skipped pixels stay transparent, as new image data is all zero.
        if (r > 1.01) continue
        // Just outside the rim the difference is negative, and without `max` the root would be
        // NaN.
        const z = sqrt(max(0, 1 - r * r))
        const colour = look(flat ? [x, y, z] : tilt(x, y, z))
        const [light, shine] = FINISH[finish](z)
        const at = 4 * (j * side + i)
        for (let k = 0; k < 3; k++) pixels.data[at + k] = 255 * clamp(colour[k] * light + shine)
        // The opacity follows the distance to the rim in pixels: a half on the rim itself, full
        // from half a pixel inside, and none from half a pixel outside. This smooths the edge.
        pixels.data[at + 3] = 255 * clamp((1 - r) * radius + 0.5)
      }
    pen.putImageData(pixels, 0, 0)
    // Both sizes are scaled from the full picture, not one from the other. The results keep the
    // order of `widths`, on which the loop that writes the files relies.
    const packed = widths.map((width) => {
      const small = Object.assign(document.createElement('canvas'), { width, height: width })
      const canvas = small.getContext('2d')
      canvas.imageSmoothingQuality = 'high'
      canvas.drawImage(full, 0, 0, width, width)
      return small.toDataURL('image/webp', 0.84).split(',')[1]
    })
    return [name, packed]
  })
}

/** Each ball's pattern and finish. */
const BALLS = {
  classic: ["classic('#2a2340', '#fbfaff')", 'gloss'],
  retro: ["leather('#c98a4c', '#9a5c2a')", 'matt'],
  ice: ["classic('#4db4e6', '#e4f8ff', '#9ad6f0')", 'gloss'],
  gold: ["classic('#b0700e', '#ffd673', '#c98a1c')", 'metal'],
  rainbow: ["classic(['#ff5c86', '#ffc23c', '#35c987', '#7a55f2', '#2fa8f0', '#ff8a3c'], '#ffffff')", 'gloss'],

  'laced-1930': [
    "over(leather('#a8683a', '#6f3f1c'), () => c('#f1dfbb'), ([x, y]) => (Math.abs(x) < 0.3 && Math.abs(((y + 1) * 9) % 1 - 0.5) < 0.18 && Math.abs(y) < 0.36 ? 1 : 0))",
    'matt',
  ],
  'winter-orange': ["classic('#2a2340', '#ff7a24', '#c4520c')", 'gloss'],
  'amber-18': ["leather('#f0a83c', '#cf7e1a', '#7a430c')", 'gloss'],
  chalkboard: ["speckled(classic('#f1f0ea', '#2d5145', '#dfe4dc'), 0.2)", 'matt'],
  inverse: ["classic('#fbfaff', '#231d36', '#5a5272')", 'gloss'],
  'street-rubber': ["speckled(leather('#e0583c', '#c24428', '#2a1a18'), 0.2, 30)", 'matt'],
  'classic-red': ["classic('#e0263f', '#fffafa')", 'gloss'],
  'classic-blue': ["classic('#1f62e0', '#fafcff')", 'gloss'],
  'navy-rings': ["rings(['#f6f4ea', '#1c2c5e', '#f6f4ea', '#1c2c5e', '#d8a63c'], 10)", 'gloss'],
  'brick-cream': ["classic('#b4472e', '#f3e3c6', '#c9b08a')", 'matt'],
  checker: ["cloth(check('#1d1a2a', '#f6f4fb'), 2.4)", 'gloss'],
  'polka-red': ["spots(44, 0.13, '#ffffff', '#e22d44', 0)", 'gloss'],
  'polka-navy': ["spots(44, 0.13, '#ffe9b0', '#1d2c62', 0)", 'gloss'],
  quartered: ["slices(['#e8364c', '#fbfaff', '#2463e6', '#fbfaff'], 4)", 'gloss'],
  'futsal-felt': ["speckled(leather('#c6e03c', '#a9c42a', '#fbfff0'), 0.18, 26)", 'matt'],
  beach: ["slices(['#ff5a5f', '#ffffff', '#ffc53a', '#ffffff', '#35b8e8', '#ffffff'], 6)", 'gloss'],
  'training-lime': ["classic('#1f2a30', '#c3f03c', '#8fb820')", 'gloss'],
  slate: ["classic('#c7d0dc', '#56627a', '#3c465a')", 'matt'],
  'cream-classic': ["classic('#5a3a26', '#f6e9cf', '#cbb48c')", 'matt'],
  scuffed: ["worn(classic('#3a3440', '#eceae4', '#a8a296'), '#8d7d62')", 'matt'],

  'marble-white': ["marble('#9aa0b4', '#fbfafd')", 'gloss'],
  'marble-black': ["marble('#e3c27a', '#1c1a24')", 'gloss'],
  jade: ["clouds(['#1f7a54', '#3fb27e', '#a8e6c4'], 3)", 'gloss'],
  lapis: ["over(clouds(['#12246e', '#2247b4', '#3f6ae0'], 4), () => c('#f2ce6a'), (p) => step(0.68, 0.74, fog(p, 9, 3)))", 'gloss'],
  turquoise: [
    "over(clouds(['#17a3a8', '#3fd0c8'], 3), () => c('#5a4030'), (p) => step(0.05, 0.02, nearest(p, spread(40, 0.5)).edge))",
    'gloss',
  ],
  obsidian: ["clouds(['#07060c', '#17131f', '#4a3d66'], 2.4)", 'metal'],
  copper: ["over(clouds(['#c0673a', '#f0a06c'], 3), () => c('#4fae94'), (p) => step(0.6, 0.75, fog(p, 4)))", 'metal'],
  bronze: ["classic('#7a4a1c', '#c78a44', '#5c3612')", 'metal'],
  chrome: ["classic('#8f9bb0', '#eaf0f8', '#76839a')", 'metal'],
  'rose-gold': ["classic('#c2705c', '#f8c4b0', '#a85c4a')", 'metal'],
  carbon: ["cloth((u, v, i, j) => ((i + j) & 1 ? mix(c('#17191f'), c('#4a4f5c'), u) : mix(c('#0e0f14'), c('#3a3e4a'), v)), 9)", 'gloss'],
  denim: [
    "over(cloth((u, v) => mix(c('#2c4a80'), c('#6a8cc4'), ((u + v) * 2) % 1), 10), () => c('#e8a84c'), ([x, y]) => (Math.abs(Math.abs(x) - 0.4) < 0.02 && (y * 14 + 20) % 1 < 0.6 ? 1 : 0))",
    'matt',
  ],
  knit: ["cloth((u, v) => mix(c('#b8323f'), c('#f0626a'), Math.abs(Math.abs(u - 0.5) * 1.2 + v * 0.8 - 0.6) * 1.6), 7)", 'matt'],
  oak: [
    "(p) => ramp(['#8a5a2c', '#c8924e', '#e2b272'], 0.5 + 0.5 * Math.sin(26 * Math.hypot(p[0] + 0.3, p[2] * 0.5) + 9 * fog(p, 2)))",
    'matt',
  ],
  'tooled-leather': [
    "over(clouds(['#7c4420', '#a4642f'], 5), cloth(bitmap(FLOWER, ['#a4642f', '#5e3114', '#c98a4c']), 2.4), () => 0.7)",
    'matt',
  ],
  porcelain: ["over(() => c('#fbfcff'), cloth(bitmap(FLOWER, ['#fbfcff', '#2c58b8', '#7c9ce0']), 1.2), () => 1)", 'gloss'],
  'stained-glass': ["cells(34, 0.5, ['#e8364c', '#2463e6', '#ffc53a', '#2fae74', '#8a4be0', '#35b8e8'], '#17141f', 0.03)", 'glow'],
  mosaic: ["cells(190, 0.22, ['#1f7f94', '#e8b04a', '#f4ead2', '#2f5fae', '#c4513c'], '#d9d2c4', 0.012)", 'gloss'],
  crackle: ["cells(70, 0.6, ['#e6f0ee', '#d8e8e6', '#f1f6f4'], '#4f7f80', 0.008)", 'gloss'],
  'rubber-red-seam': ["leather('#4a4652', '#35323c', '#ff3b4e')", 'matt'],

  earth: [
    "(p) => { const h = fog(p, 1.7, 5); const cloud = step(0.56, 0.7, fog([p[1], p[2], p[0]], 3, 4)); return mix(h > 0.52 ? ramp(['#4fae5c', '#3a8f4a', '#c4a468'], (h - 0.52) * 6) : ramp(['#123f9c', '#2c86e0'], h * 1.8), c('#ffffff'), cloud * 0.85) }",
    'gloss',
  ],
  moon: [
    "(p) => { const { at, d } = nearest(p, spread(46, 0.6)); const r = Math.acos(Math.min(1, d)) / (0.07 + 0.13 * chance(at)); return ramp(['#8d90a0', '#d9dbe4'], 0.35 + 0.7 * fog(p, 3) + (r < 0.85 ? -0.28 : r < 1 ? 0.3 : 0)) }",
    'matt',
  ],
  sun: ["clouds(['#ff5a14', '#ff9a1e', '#ffd84a', '#fff6c0'], 4, 2.2)", 'glow'],
  lava: [
    "(p) => { const { edge } = nearest(p, spread(36, 0.6)); return mix(ramp(['#fff0a0', '#ff9a1e', '#f0401a'], edge * 22), ramp(['#1c1418', '#3c2a2c'], fog(p, 6)), step(0.03, 0.06, edge + 0.03 * (fog(p, 8) - 0.5))) }",
    'glow',
  ],
  'ice-cube': [
    "over(clouds(['#8fd6f6', '#d2f2ff', '#ffffff'], 2.5, 2), () => c('#ffffff'), (p) => step(0.012, 0.004, nearest(p, spread(16, 0.7)).edge))",
    'gloss',
  ],
  water: ["(p) => ramp(['#0f6fc0', '#35b0ea', '#c8f2ff'], 0.5 + 0.5 * Math.sin(12 * fog(p, 2, 3) + 5 * p[0]))", 'gloss'],
  snowball: ["clouds(['#cfdcf0', '#f4f8ff', '#ffffff'], 7, 1.6)", 'matt'],
  watermelon: [
    "(p) => ramp(['#14562a', '#2f8f3f', '#a2d660'], 0.5 + 0.7 * Math.sin(8 * Math.atan2(p[1], p[0]) + 5 * (fog(p, 6) - 0.5)))",
    'gloss',
  ],
  'orange-peel': ["speckled(clouds(['#ff8a14', '#ffa834'], 3), 0.14, 34)", 'gloss'],
  leaf: [
    "(p) => { const side = Math.abs(p[0]); const vein = Math.min(side, Math.abs(((p[1] + side * 0.8 + 3) * 4) % 1 - 0.5) * 0.25); return mix(c('#c6f08a'), ramp(['#2f8f3c', '#5cbf4a'], fog(p, 4)), step(0.008, 0.03, vein)) }",
    'gloss',
  ],
  pinecone: ["cloth(scales(['#8a5a34', '#a87246', '#74482a'], '#4a2a16'), 1.7)", 'matt'],
  honeycomb: ["cells(130, 0, ['#ffb41e', '#ffc94a', '#f09c10'], '#a85c08', 0.022)", 'gloss'],
  tortoise: ["cells(26, 0.2, ['#5c7a34', '#74924a', '#4c6a2c'], '#d8c47c', 0.035)", 'gloss'],
  zebra: ["(p) => c(Math.sin(17 * p[0] + 9 * fog(p, 2, 3)) > 0 ? '#1b1820' : '#faf8f4')", 'matt'],
  leopard: [
    "(p) => { const { d } = nearest(p, spread(64, 0.4)); const r = Math.acos(Math.min(1, d)) + 0.08 * (fog(p, 8) - 0.5); return c(r < 0.06 ? '#b8742c' : r < 0.115 ? '#2c1a10' : '#eeb45c') }",
    'matt',
  ],
  coral: ["(p) => mix(c('#ffd2c2'), c('#ff6a5c'), step(0.03, 0.1, Math.abs(fog(p, 5, 3) - 0.5)))", 'matt'],
  autumn: ["cells(60, 0.7, ['#e8702a', '#f2b03a', '#c2402c', '#9c5a2c', '#d98e34'], '#7a3f1c', 0.014)", 'matt'],
  sakura: [
    "over(() => c('#ffe6ef'), (p) => c('#ff86ae'), (p) => { const { at, d } = nearest(p, spread(30, 0.3)); const f = five[at % 12]; const a = Math.atan2(p[1] - spread(30, 0.3)[at][1], p[0] - spread(30, 0.3)[at][0]); return Math.acos(Math.min(1, d)) < 0.12 + 0.05 * Math.cos(5 * a + f[0]) ? 1 : 0 })",
    'gloss',
  ],
  cactus: [
    "over(grooves(() => c('#3fa566'), 22, 0.4), () => c('#fbf4d0'), (p) => (Math.acos(Math.min(1, nearest(p, spread(150, 0)).d)) < 0.03 ? 1 : 0))",
    'matt',
  ],
  geode: [
    "(p) => ramp(['#fdf6ff', '#c99af6', '#7a34c4', '#3a1a5e', '#8d8798', '#6a6474'], 1.7 * Math.acos(Math.max(-1, Math.min(1, p[2]))) / 2 + 0.35 * (fog(p, 4) - 0.5))",
    'gloss',
  ],

  'persian-tile': ["cloth(star(8, 0.16, ['#1f9fae', '#f6ecd2', '#1b3f94', '#f0b83c']), 1.9)", 'gloss'],
  isfahan: ["cloth(star(6, 0.2, ['#f4cf62', '#ffffff', '#0f7f9c', '#1b3a86']), 2.1)", 'gloss'],
  termeh: ["speckled(cloth(bitmap(FLOWER, ['#8e1f34', '#e8b04a', '#1f6f6a']), 2.2), 0.12, 30)", 'matt'],
  zellige: ["cloth(star(4, 0.2, ['#12806c', '#f4ead2', '#235a9c', '#d9853c']), 2.4)", 'gloss'],
  iznik: ["cloth(bitmap(FLOWER, ['#fbfcff', '#1f62b8', '#e0412f']), 1.9)", 'gloss'],
  seigaiha: ["cloth(scales(['#1f3f86', '#2a4f9c'], '#f3f1e6'), 1.5)", 'gloss'],
  lattice: ["cloth((u, v) => c(Math.min(Math.abs(u - v), Math.abs(u + v - 1)) < 0.09 ? '#7a4a24' : '#f4dfb4'), 3)", 'matt'],
  'block-print': ["speckled(cloth(bitmap(SNOW, ['#f6ead0', '#b4382e']), 2.2), 0.12, 22)", 'matt'],
  kente: [
    "cloth((u, v, i, j) => c((i + j) & 1 ? ['#f2b52c', '#1d1a22', '#d8322e'][Math.floor(v * 6) % 3] : ['#1f8f4c', '#f2b52c', '#1d1a22'][Math.floor(u * 6) % 3]), 2.4)",
    'matt',
  ],
  talavera: ["cloth(star(4, 0.26, ['#f2a52c', '#1f4fa8', '#fffaf0', '#1f4fa8']), 2)", 'gloss'],
  delft: ["cloth(bitmap(SNOW, ['#f8fbff', '#2c58b8']), 1.8)", 'gloss'],
  tartan: ["cloth(plaid('#b8242f', [[0.1, 0.36, '#123a2c'], [0.5, 0.54, '#f4d25a'], [0.66, 0.9, '#16224f']]), 1.7)", 'matt'],
  'nordic-knit': ["speckled(cloth(bitmap(SNOW, ['#c22c3c', '#fbf8f2']), 1.9), 0.14, 26)", 'matt'],
  aguayo: ["rings(['#e0246c', '#ff9a1e', '#2fae74', '#7a2fb0', '#ffd23c', '#1d1a2a', '#2f8fe0'], 22)", 'matt'],
  'greek-key': ["cloth(bitmap(KEY, ['#f8f4e8', '#1f56b0']), 2.2)", 'gloss'],
  'aztec-step': ["cloth(bitmap(STEPS, ['#7a2a1c', '#e8a03c', '#1f8f8a', '#f6e6c4']), 1.9)", 'matt'],
  celtic: ["cloth(bitmap(KNOT, ['#0f5a3c', '#f0cf74']), 2)", 'gloss'],
  gabbeh: ["speckled(rings(['#b4382e', '#d9853c', '#1f4f6c', '#e8c27a'], 7, 0.5), 0.2, 24)", 'matt'],
  suzani: ["spots(26, 0.2, ['#d8243c', '#1f7f7a', '#e8902c'], '#fbf0dc', 0.1)", 'matt'],
  batik: [
    "(p) => mix(c('#f2dfb4'), ramp(['#4a2413', '#8a4a20', '#1f3a5c'], fog(p, 3)), step(0.02, 0.07, Math.abs(fog(p, 3.4, 3) - 0.5)))",
    'matt',
  ],

  galaxy: [
    "(p) => { const r = Math.hypot(p[0], p[1]); const arm = Math.sin(2 * Math.atan2(p[1], p[0]) + 9 * r + 3 * fog(p, 3)); const glow = mix(ramp(['#0b0824', '#3a1c86', '#c45ae8'], 0.3 + 0.5 * arm * (1 - r * 0.5)), c('#fff4d8'), step(0.34, 0.02, r)); return mix(glow, c('#ffffff'), step(0.8, 0.84, fog(p, 26, 1))) }",
    'glow',
  ],
  nebula: [
    "over(clouds(['#140a3a', '#5a24b0', '#e84f9c', '#ffc07a'], 2.2, 2.4), () => c('#ffffff'), (p) => step(0.82, 0.86, fog(p, 26, 1)))",
    'glow',
  ],
  mars: ["clouds(['#7c2f1c', '#c45a30', '#eaa06c'], 3, 2)", 'matt'],
  'gas-giant': [
    "(p) => ramp(['#c98a52', '#f2dcb4', '#a85c3c', '#f8ead0', '#d8a066'], 0.5 + 0.5 * Math.sin(9 * p[1] + 2.2 * fog([p[0], p[1] * 3, p[2]], 2)))",
    'matt',
  ],
  'black-hole': [
    "(p) => { const r = Math.hypot(p[0], p[1]); return r < 0.34 ? c('#020106') : ramp(['#fff6d2', '#ff9a2e', '#8a2a5c', '#150a2c'], (r - 0.34) * 1.9 + 0.3 * (fog(p, 4) - 0.5)) }",
    'glow',
  ],
  crystal: [
    "(p) => { const { at, edge } = nearest(p, spread(40, 0.3)); return mix(c('#ffffff'), ramp(['#7a5cf0', '#b9a6ff', '#eae4ff'], chance(at)), step(0.004, 0.02, edge)) }",
    'metal',
  ],
  diamond: [
    "(p) => { const { at, edge } = nearest(p, spread(60, 0.1)); return mix(c('#ffffff'), ramp(['#8fc8ee', '#dff4ff', '#ffffff', '#b4d2f6'], chance(at * 7)), step(0.003, 0.016, edge)) }",
    'metal',
  ],
  dragon: ["cloth(scales(['#1f8f5c', '#2fae74', '#14704a'], '#f2c24a'), 1.7)", 'metal'],
  phoenix: ["cloth(scales(['#ff5a24', '#ffb02c', '#e0243c'], '#fff0b4'), 1.6)", 'glow'],
  circuit: [
    "cloth((u, v, i, j) => { const turn = chance(i * 7 + j * 13) > 0.5; const a = turn ? Math.abs(u - 0.5) : Math.abs(v - 0.5); return c(Math.hypot(u - 0.5, v - 0.5) < 0.2 ? '#f2ce6a' : a < 0.07 ? '#6cf0b4' : '#0d4a3a') }, 4)",
    'gloss',
  ],
  pixel: [
    "cloth((u, v, i, j) => c(['#ff5c86', '#ffc23c', '#35c987', '#7a55f2', '#2fa8f0', '#ffffff'][Math.floor(6 * chance(i * 31 + j * 17))]), 5)",
    'matt',
  ],
  candy: ["(p) => c(Math.sin(6 * Math.atan2(p[1], p[0]) + 7 * Math.hypot(p[0], p[1])) > 0 ? '#ff4f74' : '#fffafc')", 'gloss'],
  bubblegum: ["clouds(['#ff8ac0', '#ffb4d8', '#ffd8ec'], 2, 1.6)", 'gloss'],
  jelly: ["(p) => mix(c('#ff3f5c'), c('#ffb43c'), 0.5 + 0.5 * p[1] + 0.4 * (fog(p, 3) - 0.5))", 'gloss'],
  chocolate: ["cloth((u, v) => mix(c('#3a1c0e'), c('#7a4524'), step(0.04, 0.16, Math.min(u, v, 1 - u, 1 - v))), 2.6)", 'gloss'],
  pumpkin: ["(p) => ramp(['#b8480a', '#ff8a1e', '#ffa63c'], Math.abs(Math.sin(6 * Math.atan2(p[1], p[0]))) * 1.2)", 'gloss'],
  'royal-gems': [
    "over(() => c('#f4c04a'), (p) => ramp([['#8a0f2c', '#ff5c7c'], ['#0f3f9c', '#6c9cff'], ['#0c6a44', '#5fe0a4']][nearest(p, spread(34, 0)).at % 3], 0.5 + 2 * (nearest(p, spread(34, 0)).d - 0.95) * 8), (p) => step(0.16, 0.14, Math.acos(Math.min(1, nearest(p, spread(34, 0)).d))))",
    'metal',
  ],
  'mirror-disco': [
    "cloth((u, v, i, j) => mix(c('#5a6078'), ramp(['#9fb4e0', '#ffffff', '#d8a8f0', '#a8e0f4'], chance(i * 13 + j * 29)), step(0.03, 0.1, Math.min(u, v, 1 - u, 1 - v))), 5)",
    'metal',
  ],
}

const [, , only = ''] = process.argv
const FULL = 160
const THUMB = 112
/**
 * Puts each recipe into the order that `drawBalls` takes apart: name, pattern, finish, widths.
 * Without an argument `only` is empty, which is part of any name, so all balls are drawn.
 */
const recipes = Object.entries(BALLS).flatMap(([name, how]) => (name.includes(only) ? [[name, ...how, [FULL, THUMB]]] : []))
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
// All balls come back from a single call, so a recipe that throws stops the script before any file
// is written.
for (const [name, packed] of await page.evaluate(drawBalls, recipes)) {
  // The first ball is part of the app, and replaces any that can't be loaded.
  const folder = `${name === 'classic' ? 'public' : 'remote'}/game/football/ball`
  // Also creates the folder above `thumb`, which receives the large pictures.
  mkdirSync(`${folder}/thumb`, { recursive: true })
  // `entries` numbers the two files: 0 is the ball at 160 pixels and 1 its thumbnail at 112,
  // matching the order of the widths above.
  for (const [place, file] of [name, `thumb/${name}`].entries())
    writeFileSync(`${folder}/${file}.webp`, Buffer.from(packed[place], 'base64'))
}
await browser.close()
