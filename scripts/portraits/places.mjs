// Backgrounds of portraits, 480 by 600. `light` is the colour that they cast on the person, and `dim` the remaining daylight.
import { box, dot, each, faint, GOLD, line, oval, shape, times } from '../pen.mjs'
import * as sky from '../scenes/things.mjs'
import { cloud, leaf, plant, pomegranate } from '../scenes/things.mjs'

const WIDTH = 480
const HEIGHT = 600
/**
 * Fills the whole picture, so each scene puts it first: anything added before it would be hidden.
 */
const ground = (fill) => box(0, 0, WIDTH, HEIGHT, fill)
/**
 * This and the next two fix the size of the portrait, so that a scene passes only what differs.
 * `bokeh` takes the full height unless told otherwise: the rain starts it at 120, and the stage
 * keeps it between 60 and 500.
 */
const stars = (r, n, until) => sky.stars(r, n, WIDTH, until)
const bokeh = (r, n, tones, from = 0, until = HEIGHT) => sky.bokeh(r, n, tones, WIDTH, from, until)
const roofs = (r, y, fill, lit, share = 0.35) => sky.roofs(r, WIDTH, HEIGHT, y, fill, lit, share)

/**
 * Each `draw` joins pieces of SVG into one string, and SVG paints in that order. So the order of
 * the terms is the depth: far things first, near things last.
 */
export const PLACES = {
  dusk: {
    light: '#ffb37a',
    // Glow and sun share a centre and have to move together. The darker roofs at 560 come after
    // those at 470 and so stand in front.
    draw: (p, r) =>
      ground(p.down('#ffd79a', '#ffab74', '#e2647c', '#7c3f86')) +
      dot(104, 130, 250, p.glow('#fff4cf', 0.8)) +
      dot(104, 130, 42, '#fff6dc') +
      roofs(r, 470, '#5a2c6e', '#ffe2a0', 0.3) +
      roofs(r, 560, '#3b1c55', '#ffd98a', 0.3),
  },
  night: {
    light: '#a9a2ff',
    // The small spot stays inside the moon: its centre is about 14 from the moon's, and 14 + 7 is
    // less than 34.
    draw: (p, r) =>
      ground(p.down('#141745', '#3a2b86', '#7a45a8')) +
      stars(r, 46, 330) +
      dot(372, 110, 190, p.glow('#dcd3ff', 0.5)) +
      dot(372, 110, 34, '#fdf4d8') +
      dot(360, 102, 7, '#e9d9b0') +
      roofs(r, 450, '#2a1c66', '#ffd98a', 0.4) +
      roofs(r, 545, '#1a1144', '#ffe6a0', 0.35),
  },
  cafe: {
    light: '#ffc58a',
    // The things on the shelves are placed by their feet, at 210 and 320, where the boards begin.
    // With h = 40 the upper one spans 170 to 210, and the lower one, at 0.8 of the height, 288 to
    // 320. Each lamp's shade peaks at y - 4, a little above the end of its cord, so no gap shows,
    // and its glow comes first to stay behind it.
    draw: (p, r) =>
      ground(p.down('#6b3c2c', '#8f5636', '#4a2620')) +
      box(36, 60, 150, 240, p.down('#ffd9a0', '#f09a6a')) +
      line('M111 60v240M36 176h150', '#4a2620', 9) +
      line('M36 60h150v240H36Z', '#3a1c18', 10) +
      box(290, 210, 200, 9, '#3a1c18') +
      box(290, 320, 200, 9, '#3a1c18') +
      each(
        [
          [304, 40, '#7aa0d8'],
          [340, 54, '#f0d9b8'],
          [376, 36, '#d8605c'],
          [412, 50, '#5fae8a'],
          [448, 42, '#f0b95a'],
        ],
        (x, h, c) => box(x, 210 - h, 26, h, c) + box(x, 320 - h * 0.8, 26, h * 0.8, r.pick(['#f4e4cc', '#c97a4a', '#8fb7a8', '#e8a23c'])),
      ) +
      each(
        [
          [240, 70],
          [386, 46],
        ],
        (x, y) =>
          line(`M${x} 0v${y}`, '#2a1412', 3) +
          dot(x, y + 24, 110, p.glow('#ffdf9a', 0.75)) +
          shape(`M${x - 28} ${y + 24}q2-28 28-28t28 28Z`, '#e8a23c') +
          oval(x, y + 25, 15, 6, '#fff3cf'),
      ),
  },
  mountain: {
    light: '#d8ecff',
    // The snow caps start at the ridge's own peaks, (120, 230) and (300, 130), the second of which
    // results from the relative steps in the ridge's path. Whoever moves a peak has to move its
    // cap too.
    draw: (p) =>
      ground(p.down('#5a9be8', '#a9d0f5', '#f4e4d8')) +
      dot(380, 120, 200, p.glow('#fff7dc', 0.9)) +
      cloud(20, 110, 1.5) +
      cloud(330, 210, 1.1, '#fff', 0.6) +
      shape('M-20 470L120 230l70 90 110-190 200 330v160H-20Z', '#6f86c4') +
      shape('M120 230l-44 76 30-12 20 20 16-14 18 8ZM300 130l-62 107 34-16 24 30 26-26 34 24Z', '#fff') +
      shape('M0 470q120-70 250-20t240-30v190H0Z', '#4a8f74') +
      shape('M0 530q140-50 260-10t230-20v110H0Z', '#2f6f5c'),
  },
  rain: {
    light: '#9fc3ff',
    draw: (p, r) =>
      ground(p.down('#243056', '#4a4a86', '#6b4a80')) +
      bokeh(r, 22, ['#ffb35c', '#ff6f8e', '#7aa0ff', '#ffe0a0', '#5fe0c0'], 120) +
      times(60, () => {
        const x = r.whole(0, 520)
        // Starts above the edge, so that some drops are already falling into the picture: one from
        // -20 with a length of 40 ends at 20.
        const y = r.whole(-20, 600)
        return line(`M${x} ${y}l-7 ${r.whole(18, 40)}`, '#dce8ff', 1.8, faint(0.4))
      }),
  },
  courtyard: {
    light: '#ffe6b8',
    // The 20 teeth of 24 fill the width of 480 exactly, and stand on the lower edge of the band,
    // 90 + 14 = 104. The fruits follow the leaves so that no leaf covers them; each row of the
    // list holds the arguments of `pomegranate`.
    draw: (p, r) =>
      ground(p.down('#f5d6a4', '#e8b078')) +
      shape('M300 600V260q0-92 76-120 76 28 76 120v340Z', '#c98a54') +
      shape('M318 600V268q0-74 58-98 58 24 58 98v332Z', p.down('#2f9fb0', '#1d6f8f')) +
      line('M376 170v430M318 330h116M318 450h116', '#14566f', 5, faint(0.6)) +
      box(0, 90, 480, 14, '#2fa3b0') +
      times(20, (i) => shape(`M${i * 24} 104l12-14 12 14Z`, '#f5e6c4')) +
      line('M30 600C50 440 40 320 96 210M60 400q70-50 110-120M52 460Q10 380 0 320', '#6b4226', 12) +
      times(46, () =>
        leaf(r.whole(-10, 230), r.whole(130, 400), r.whole(0, 360), r.whole(26, 44), r.pick(['#3f9a5c', '#2f7d4c', '#67b76a'])),
      ) +
      each(
        [
          [60, 250, 1.1],
          [150, 210, 0.9],
          [186, 316, 1],
          [28, 372, 0.95],
        ],
        pomegranate,
      ),
  },
  sea: {
    light: '#fff0d0',
    // Foam and sand have the same curve, with the sand 16 lower, so a strip of foam stays visible
    // along the shore. The hull comes after the sails and covers their feet.
    draw: (p, r) =>
      ground(p.down('#62b6ee', '#b7e2f2', '#ffe9cc')) +
      dot(120, 130, 220, p.glow('#fffbe6', 0.95)) +
      dot(120, 130, 34, '#fffdf2') +
      cloud(300, 130, 1.5) +
      cloud(30, 240, 1, '#fff', 0.6) +
      box(0, 330, 480, 190, p.down('#2f8fc4', '#2fb7bf')) +
      times(26, () => {
        // The glints keep to heights from 342 to 500, below the horizon at 330 and above the
        // beach.
        const x = r.whole(0, 460)
        return line(`M${x} ${r.whole(342, 500)}h${r.whole(18, 60)}`, '#fff', 3, faint(0.4))
      }) +
      shape('M0 500q110-26 230 0t250-6v110H0Z', '#fff', faint(0.8)) +
      shape('M0 516q110-26 230 0t250-6v100H0Z', '#f2d3a0') +
      shape('M350 330l0-86 46 76ZM342 330v-70l-34 62Z', '#fff') +
      shape('M300 326h106l-16 18h-72Z', '#e05a5a'),
  },
  snow: {
    light: '#e6f0ff',
    // A tree is drawn around the foot of its lowest branches, so scaling leaves that point in
    // place. The tiers go from the widest up: the second spans -108 to -42 and overlaps the first,
    // -66 to 0, by 24. The snowy ground comes after the trees and buries the ends of their trunks,
    // and the flakes fall in front of everything.
    draw: (p, r) =>
      ground(p.down('#8fb0dc', '#c9dcf2', '#eef4fc')) +
      each(
        [
          [50, 470, 1.5],
          [420, 480, 1.7],
          [130, 500, 1.1],
          [350, 505, 1],
        ],
        (x, y, s) =>
          `<g transform="translate(${x} ${y}) scale(${s})">${box(-5, -10, 10, 40, '#6b5060')}${each(
            [
              [0, 64],
              [-42, 52],
              [-84, 38],
            ],
            (dy, w) =>
              shape(`M0 ${dy - 66}L${w} ${dy}H${-w}Z`, '#5f8fa8') +
              shape(`M0 ${dy - 66}L${w * 0.5} ${dy - 32}q${-w * 0.25} 10 ${-w * 0.5} -2t${-w * 0.5} 2Z`, '#fff'),
          )}</g>`,
      ) +
      shape('M0 500q130-40 250-10t240-10v120H0Z', '#fff') +
      times(54, () => dot(r.whole(0, WIDTH), r.whole(0, HEIGHT), r.between(2, 6).toFixed(1), '#fff', faint(0.85))),
  },
  pitch: {
    light: '#e4ffe0',
    // The grass starts at 392 and comes after the crowd, so it cuts off the lowest row. The lights
    // of a mast form two rows of four: i = 5 is the second column of the second row, at x - 9 and
    // y + 10. The stripes widen from 65 at the top to 90 at the bottom, which gives the pitch its
    // depth.
    draw: (p, r) =>
      ground(p.down('#1c2c66', '#3a5aa8', '#7aa6d8')) +
      shape('M0 300q240-70 480 0v120H0Z', '#26346b') +
      times(150, () =>
        dot(r.whole(0, WIDTH), r.whole(296, 392), 4.5, r.pick(['#ff6f7a', '#fff', '#ffd25e', '#7aa0ff', '#e8b090']), faint(0.75)),
      ) +
      each(
        [
          [66, 60],
          [414, 60],
        ],
        (x, y) =>
          dot(x, y, 170, p.glow('#f4fbff', 0.85)) +
          line(`M${x} ${y}v240`, '#1a2450', 8) +
          box(x - 40, y - 22, 80, 44, '#1a2450') +
          times(8, (i) => dot(x - 28 + (i % 4) * 19, y - 10 + (i > 3 ? 20 : 0), 7, '#fffef0')),
      ) +
      box(0, 392, 480, 210, '#43ae5c') +
      times(4, (i) => shape(`M${i * 130 - 40} 392h65l-50 210h-90Z`, '#55c06a')) +
      line('M0 420h480', '#fff', 5, faint(0.85)),
  },
  library: {
    light: '#ffd9a8',
    draw: (p, r) =>
      ground('#5a3428') +
      times(5, (row) => {
        // Books stand on this height: 128, 250, 372, 494 and 616. The last is below the picture,
        // so the lowest books are cut off at 600.
        const floor = 128 + row * 122
        let x = 8
        let out = box(0, floor - 118, 480, 118, '#40231c')
        // Fills the shelf from left to right. The last book may start just before 470 and run past
        // the edge, which crops it.
        while (x < 470) {
          const w = r.whole(14, 30)
          const h = r.whole(70, 104)
          // About one place in ten stays empty. Its width was already chosen, so the gap is as
          // wide as a book would be.
          out +=
            r.next() < 0.1
              ? ''
              : box(x, floor - h, w, h, r.pick(['#c9573f', '#e8a95a', '#3f7f8a', '#5f7fc0', '#f0dcb8', '#7d9a5c', '#a3486a', '#38507f'])) +
                box(x, floor - h + 14, w, 5, '#fff3cf', faint(0.5))
          // Also runs for a gap. As w is at least 14, x grows by 16 or more each time and the loop
          // ends.
          x += w + 2
        }
        return out + box(0, floor, 480, 10, '#8a5638')
      }) +
      dot(380, 90, 320, p.glow('#ffdf9a', 0.5)),
  },
  dome: {
    light: '#fff0cc',
    // The offsets i - 2.5 run from -2.5 to 2.5, so the six ribs are symmetrical and none is in the
    // middle. They end at 352 ± 85, just inside the dome's foot from 264 to 440, and at 366, where
    // the band begins. The arches in the wall are 56 wide and 80 apart, which leaves a margin of
    // 12 at both sides.
    draw: (p, r) =>
      ground(p.down('#4f9ae0', '#a6d5f2', '#ffe6c0')) +
      cloud(20, 90, 1.4) +
      cloud(360, 60, 1, '#fff', 0.7) +
      shape('M352 150c-8 30-100 70-100 170 0 30 12 50 12 50h176s12-20 12-50c0-100-92-140-100-170Z', p.across('#45c4c8', '#1f8a9f')) +
      times(6, (i) => line(`M352 160q${(i - 2.5) * 46} 90 ${(i - 2.5) * 34} 206`, '#f8e4a8', 4, faint(0.65))) +
      line('M352 150v-34', GOLD, 5) +
      dot(352, 112, 6, GOLD) +
      box(250, 366, 204, 16, '#f5d88a') +
      box(0, 380, 480, 220, p.down('#e0ac6a', '#c07f48')) +
      times(6, (i) => shape(`M${12 + i * 80} 600V470q0-40 28-54 28 14 28 54v130Z`, '#1f7f96')) +
      box(90, 150, 44, 240, '#e8bd80') +
      shape('M84 150q28-70 56 0Z', '#2fa8b4') +
      times(5, (i) => box(90, 172 + i * 42, 44, 12, '#2fa8b4')) +
      times(5, () => {
        // Keeps the birds in the open sky between the minaret, which ends at 134, and the dome.
        const x = r.whole(160, 240)
        const y = r.whole(60, 200)
        return line(`M${x} ${y}q7-8 12 0 6-8 13 0`, '#34507a', 2.4)
      }),
  },
  wheat: {
    light: '#ffdf9a',
    draw: (p, r) =>
      ground(p.down('#ffcf86', '#ffe3ae', '#f0b95a')) +
      dot(350, 190, 280, p.glow('#fffbe0', 0.95)) +
      dot(350, 190, 46, '#fffdf0') +
      shape('M0 380q130-60 260-20t230-30v290H0Z', '#d9963c') +
      times(120, () => {
        // A stalk rises from (x, y + 70) to (x + lean, y - 30), and the ear is centred 10 above
        // that, so it hides the tip. With x = 100, y = 500 and lean = 12, the stalk ends at (112,
        // 470) and the ear is at (112, 460), turned by 12 degrees around itself. Plants with y
        // beyond 600 still show their ears.
        const x = r.whole(-10, 490)
        const y = r.whole(410, 620)
        const lean = r.whole(-14, 20)
        return (
          line(`M${x} ${y + 70}q${lean / 3}-60 ${lean}-100`, '#b9761f', 2.6) +
          oval(x + lean, y - 40, 5, 17, r.pick(['#ffd873', '#f7bf4a', '#ffe6a0']), ` transform="rotate(${lean} ${x + lean} ${y - 40})"`)
        )
      }),
  },
  flowers: {
    light: '#ffe4ec',
    draw: (p, r) =>
      ground(p.down('#ffd6de', '#ffe9dc', '#c9e8c0')) +
      dot(110, 120, 240, p.glow('#fff', 0.9)) +
      line('M480 40C380 60 300 40 190 96M480 130C410 130 380 170 330 190M0 330C60 300 80 250 90 190', '#8a5a4a', 9) +
      times(80, (i) => {
        // The first 56 blossoms gather around the branches at the upper right, the other 24 around
        // the one at the left. Moving a branch means changing these ranges.
        const [x, y] = i < 56 ? [r.whole(190, 490), r.whole(10, 200)] : [r.whole(-10, 130), r.whole(180, 350)]
        const s = r.whole(7, 12)
        const tone = r.pick(['#ff9ab4', '#ffb9ca', '#fff', '#ff7a9c'])
        // 1.257 is about a fifth of a full turn in radians, so the five petals close the circle.
        // Neighbours are about 1.18 s apart and 0.72 s in radius, so they overlap. The yellow
        // centre comes last, to lie on top.
        return (
          times(5, (k) => dot((x + Math.cos(k * 1.257) * s).toFixed(1), (y + Math.sin(k * 1.257) * s).toFixed(1), s * 0.72, tone)) +
          dot(x, y, s * 0.45, '#ffcf5a')
        )
      }),
  },
  studio: {
    light: '#ffffff',
    draw: (p, r) => {
      // Picks a whole set at once, so that the two tones of the ground and that of the discs
      // always belong together.
      const [a, b, c] = r.pick([
        ['#8fa8ff', '#6a7cf0', '#b8c8ff'],
        ['#ffb0a0', '#f0788a', '#ffd2c0'],
        ['#7fd4c0', '#3fa8a0', '#b8f0dc'],
        ['#ffd486', '#f0a850', '#fff0c0'],
        ['#c8a4f0', '#8f6ad0', '#e4d0ff'],
      ])
      // Both discs have the same centre and let the ground through, so the colour is stronger
      // where the smaller lies on the larger.
      return ground(p.down(a, b)) + dot(240, 280, 226, c, faint(0.5)) + dot(240, 280, 170, c, faint(0.55))
    },
  },
  greenhouse: {
    light: '#e4ffd8',
    // The leaves of a hanging pot fan out from 120 to 240 degrees in steps of 20. The random 6 is
    // less than half a step, so neighbours never swap places.
    draw: (p, r) =>
      ground(p.down('#d4f0dc', '#a8dcb8', '#5fa878')) +
      line('M0 90h480M0 230h480M90 0v600M240 0v600M390 0v600', '#fff', 7, faint(0.7)) +
      dot(330, 110, 230, p.glow('#fffde0', 0.9)) +
      each(
        [
          [20, 560, 190],
          [470, 570, 210],
          [120, 610, 170],
          [380, 620, 180],
        ],
        (x, y, s) => plant(x, y, s, ['#2f8f5c', '#48b070']),
      ) +
      each(
        [
          [60, 0],
          [420, 0],
        ],
        (x) =>
          line(`M${x} 0v70`, '#7a5a3a', 3) +
          shape(`M${x - 26} 70h52l-8 36h-36Z`, '#e07a4a') +
          times(7, (i) => leaf(x, 74, 120 + i * 20 + r.whole(-6, 6), 70, i % 2 ? '#3fa06a' : '#67c084')),
      ),
  },
  stage: {
    light: '#e59aff',
    // A beam is 24 wide at the lamp and 220 at the floor, where its middle has moved by five times
    // the lean. For x = 70 and lean = -30 that is -80, so it reaches from -190 to 30. The lamp
    // covers the beam's upper end.
    draw: (p, r) =>
      ground(p.down('#1c0f44', '#4a1c7a', '#a0307f')) +
      each(
        [
          [70, -30, '#ff6fae'],
          [170, 30, '#8f7aff'],
          [310, -20, '#5fc0ff'],
          [420, 40, '#ff8a6a'],
        ],
        (x, lean, c) => shape(`M${x - 12} 0h24L${x + lean * 5 + 110} 600h-220Z`, p.down([c, 0.75], [c, 0])) + dot(x, 6, 14, '#fff'),
      ) +
      bokeh(r, 12, ['#fff', '#ffd25e', '#ff9ad0'], 60, 500),
  },
  wall: {
    light: '#fff0d8',
    draw: (p, r) =>
      ground(p.across('#38b2b4', '#1f8a98')) +
      times(26, () => box(r.whole(0, 460), r.whole(20, 590), r.whole(24, 50), 9, '#fff', faint(0.12))) +
      box(318, 170, 130, 190, '#14606f') +
      box(330, 182, 106, 166, p.down('#ffe39a', '#ffb85c')) +
      line('M383 182v166M330 262h106', '#14606f', 8) +
      box(306, 356, 154, 14, '#0f4f5c') +
      times(70, () => {
        // One number limits both directions, which keeps the flowers in the upper left corner. At
        // t = 0 they reach 60 across and 240 down, at t = 1 320 across but only 30 down.
        const t = r.next()
        return dot(
          r.whole(-10, 60 + t * 260),
          r.whole(-10, 30 + (1 - t) * 210),
          r.whole(9, 17),
          r.pick(['#ff5f94', '#ff86b0', '#e8407c', '#ffa8c8', '#3f9a5c']),
        )
      }),
  },
  lamps: {
    light: '#ffcf8a',
    draw: (p, r) =>
      ground(p.down('#2a1846', '#5a2a5c', '#a04a4a')) +
      bokeh(r, 16, ['#ffb35c', '#ffd98a', '#ff8a6a']) +
      times(3, (row) => {
        const y = 50 + row * 110
        return (
          line(`M-10 ${y}Q240 ${y + 90} 490 ${y - 10}`, '#1a0f2e', 3) +
          times(7, (i) => {
            // The half step keeps the lamps away from both ends of the cord: t runs from about
            // 0.07 to 0.93.
            const t = (i + 0.5) / 7
            // The height of the cord's own quadratic curve at t: 180 is twice its sag of 90, and
            // 10 its rise at the far end. Across, the control point is halfway, so x is simply
            // linear. In the first row t = 0.5 gives (240, 92.5). Changing the cord's path means
            // changing both formulas.
            const lampY = y + 180 * t * (1 - t) - 10 * t * t
            const x = t * 500 - 10
            return (
              dot(x.toFixed(0), (lampY + 12).toFixed(0), 40, p.glow('#ffd27a', 0.7)) +
              dot(x.toFixed(0), (lampY + 12).toFixed(0), 8, '#fff0c0')
            )
          })
        )
      }),
  },
  desert: {
    light: '#ffd2a0',
    // The bright slope begins with the same curve as the crest of the front dune, so they meet
    // without a seam. Change both together.
    draw: (p, r) =>
      ground(p.down('#7a4aa0', '#e0748a', '#ffc08a')) +
      stars(r, 18, 160) +
      dot(340, 300, 240, p.glow('#fff0c0', 0.9)) +
      dot(340, 300, 48, '#fff2cc') +
      shape('M0 400q150-90 290-20t200-40v270H0Z', '#c9664a') +
      shape('M0 470Q90 410 200 450q110 50 290-30v190H0Z', '#e08a50') +
      shape('M0 470Q90 410 200 450q-60 60-200 90Z', '#f0a860'),
  },
  kitchen: {
    light: '#fff2d8',
    draw: (p, r) =>
      ground('#f4e6d0') +
      times(48, (i) => {
        // Eight columns and six rows. As eight is even, i % 2 is also the parity of the column,
        // and comparing it with that of the row gives a chequerboard: i = 9 is column 1, row 1, so
        // a blue tile. An odd number of columns would break this.
        const x = (i % 8) * 60
        const y = Math.floor(i / 8) * 60 + 150
        return (
          box(x + 2, y + 2, 56, 56, i % 2 === Math.floor(i / 8) % 2 ? '#a8d4d8' : '#fbf4e6') +
          shape(`M${x + 30} ${y + 14}l14 16-14 16-14-16Z`, i % 2 === Math.floor(i / 8) % 2 ? '#fbf4e6' : '#e8b45c')
        )
      }) +
      box(0, 120, 480, 14, '#8a5638') +
      each(
        [
          [50, 54, '#e0684a'],
          [110, 44, '#f5dcae'],
          [330, 50, '#5f9a7a'],
          [396, 62, '#3f7f9a'],
          [444, 40, '#e8a94a'],
        ],
        (x, h, c) => box(x - 19, 120 - h, 38, h, c) + box(x - 14, 112 - h, 28, 9, '#6b4030'),
      ) +
      dot(r.whole(60, 400), 40, 260, p.glow('#fff6d8', 0.6)),
  },
  forest: {
    light: '#e6f7c8',
    draw: (p, r) =>
      ground(p.down('#e4f4c0', '#a0d4a4', '#4f9a7c')) +
      dot(230, 130, 270, p.glow('#fffde0', 0.95)) +
      times(3, (row) =>
        times(9, (i) => {
          // Each row is lower, wider and darker than the one before, and covers it. The trunks end
          // at 620, so their base is never seen.
          const x = i * 62 + r.whole(-20, 20) - 10
          const top = 130 + row * 90 + r.whole(0, 90)
          const half = 30 + row * 8
          return shape(`M${x} ${top}L${x + half} 620H${x - half}Z`, ['#7cc09a', '#4a9a7c', '#2a6f5c'][row], faint(0.92))
        }),
      ),
  },
  bridge: {
    light: '#ffc57a',
    // The river starts at 508 and covers the last 2 of the bridge, so no gap opens between them.
    // The lower arches start at -20 and end at 498, so the edges cut the outer ones.
    draw: (p, r) =>
      ground(p.down('#1c1c5c', '#5a38a0', '#d0709a')) +
      stars(r, 30, 200) +
      shape('M0 300l90-70 70 50 110-90 100 80 110-50v120H0Z', '#4a2c80') +
      box(0, 300, 480, 210, p.down('#f0b060', '#a0602c')) +
      box(0, 296, 480, 12, '#ffd89a') +
      box(0, 374, 480, 8, '#7a4420') +
      times(9, (i) => shape(`M${i * 56 - 8} 372v-34q0-20 20-28 20 8 20 28v34Z`, '#8a4a24')) +
      times(6, (i) => shape(`M${i * 90 - 20} 510v-70q0-36 34-48 34 12 34 48v70Z`, p.down('#fff0b0', '#f0a050'))) +
      box(0, 508, 480, 100, '#3a2468') +
      times(22, () => line(`M${r.whole(0, 440)} ${r.whole(516, 596)}h${r.whole(16, 50)}`, '#ffcf8a', 3, faint(0.5))),
  },
}
