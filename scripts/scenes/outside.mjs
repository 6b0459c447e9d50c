// Streets, mountains, water and sky.
import { box, dot, each, faint, GOLD, line, oval, shape, times } from '../pen.mjs'
import { cloud, figure, lamp, roofs, shadow, stars } from './things.mjs'

/**
 * Scatters n short dashes over the given box. Starts stop 40 short of the right edge while dashes
 * run up to about 70, so some pass the edge by about 30; the lighthouse sea spans the whole
 * picture, where the frame cuts them off. Each dash takes three numbers from r, so changing n
 * shifts whatever is drawn from r afterwards.
 */
const waves = (r, x, y, width, height, tone, n) =>
  times(n, () =>
    line(`M${r.whole(x, x + width - 40)} ${r.whole(y, y + height)}h${r.whole(18, 70)}`, tone, 3.5, ' stroke-linecap="round" opacity=".5"'),
  )

/**
 * The point (x, y) is the middle of the trunk, and the tree rises 108 * s above it. Tiers are
 * listed bottom first so that the upper ones overlap the lower: the lowest spans -52 to -6 and the
 * next -82 to -36. A snow cap runs from a tier's tip to 0.55 of its half width at 26 below the
 * tip, just inside the slope, which is 26/46 = 0.565 of the half width there. An empty snow leaves
 * the caps out.
 */
const pine = (x, y, s, tone, snow = '') =>
  `<g transform="translate(${x} ${y}) scale(${s})">${box(-4, -12, 8, 24, '#4a2f3a')}${each(
    [
      [0, 40],
      [-30, 32],
      [-56, 23],
    ],
    (dy, w) =>
      shape(`M0 ${dy - 52}L${w} ${dy - 6}H${-w}Z`, tone) +
      (snow ? shape(`M0 ${dy - 52}L${w * 0.55} ${dy - 26}q${-w * 0.28} 9 ${-w * 0.55} -2t${-w * 0.55} 2Z`, snow) : ''),
  )}</g>`

/**
 * Three envelopes of the same height are stacked, 156, 80 and 30 units wide, so the order matters:
 * a must go first and c last, or the wider one hides the stripes. A faint dark sliver then shades
 * the right side across all three. The ropes run from the envelope's mouth near 52 down to the
 * basket at 90, all before scaling by s.
 */
const balloon = (x, y, s, [a, b, c]) =>
  `<g transform="translate(${x} ${y}) scale(${s})"><path d="M-26 52l12 40h28l12-40" fill="none" stroke="#4a2f3a" stroke-width="2"/>${shape('M0-90c52 0 78 36 78 74 0 40-36 62-52 70h-52c-16-8-52-30-52-70 0-38 26-74 78-74Z', a)}${shape('M0-90c26 0 40 36 40 74 0 40-18 62-26 70h-28c-8-8-26-30-26-70 0-38 14-74 40-74Z', b)}${shape('M0-90c10 0 15 36 15 74 0 40-8 62-10 70H-5c-2-8-10-30-10-70 0-38 5-74 15-74Z', c)}${shape('M0-90c52 0 78 36 78 74 0 40-36 62-52 70h-10c30-30 40-100-16-144Z', '#1a0f2e', faint(0.12))}${box(-15, 90, 30, 22, '#a8683c', ' rx="4"')}</g>`

/**
 * Keys serve as file names and random seeds, and size must be a key of SIZES in scenes.mjs. A draw
 * function returns one string of SVG pieces, and later pieces cover earlier ones, so the order of
 * the sum runs from back to front. Coordinates are in view box units, and whatever passes the
 * frame is cut. Where r is used, adding or moving a call changes the random details that come
 * after it.
 */
export const OUTSIDE = {
  'dusk-street': {
    size: 'portrait',
    topic: 'city',
    fa: 'ولیعصر، ده دقیقه بعد از غروب. چنارها هنوز بیدارند.',
    en: 'Valiasr, ten minutes after sunset. The plane trees are still awake.',
    // Windows shrink and sink toward the middle to follow the house fronts: on the left, column 0
    // stands at x 16 and is 38 tall, while column 4 stands at 120, is 26 tall and starts 64 lower.
    // The remainders of i + k pick the dark ones, 7 of 20 on the left and 5 of 20 on the right,
    // without using r. Tree leaves lie 170 to 300 times s above the foot, around the trunk's top
    // at 210 * s; for s = 1.5 and a foot at 640 that is y 385 up to 190.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#4a3a9a', '#c25a8c', '#ffb27a', '#ffd9a0')) +
      dot(300, 400, 260, p.glow('#fff2c8', 0.95)) +
      dot(300, 400, 38, '#fff6dc') +
      shape('M0 130l150 120v330H0Z', '#5a2f6e') +
      shape('M600 100L450 240v340h150Z', '#6a3474') +
      times(5, (i) =>
        times(
          4,
          (k) =>
            shape(`M${16 + i * 26} ${210 + k * 74 + i * 16}v${38 - i * 3}l15 ${3}v-${38 - i * 3}Z`, (i + k) % 3 ? '#ffd98a' : '#7a4a86') +
            shape(`M${584 - i * 26} ${190 + k * 78 + i * 16}v${38 - i * 3}l-15 ${3}v-${38 - i * 3}Z`, (i + k) % 4 ? '#ffd98a' : '#84508c'),
        ),
      ) +
      shape('M0 750L270 470h60l270 280Z', p.down('#7a4a80', '#3a2458')) +
      line('M300 480v270', '#ffe0a8', 7, ' stroke-dasharray="26 22" opacity=".7"') +
      each(
        [
          [40, 640, 1.5],
          [130, 560, 1],
          [560, 640, 1.5],
          [470, 560, 1],
        ],
        (x, y, s) =>
          line(`M${x} ${y}q${-6 * s}-${100 * s} ${4 * s}-${210 * s}`, '#2f1c40', 15 * s) +
          times(16, () =>
            dot(
              (x + r.whole(-70, 70) * s).toFixed(0),
              (y - (170 + r.whole(0, 130)) * s).toFixed(0),
              r.whole(20, 36) * s,
              r.pick(['#3a5a5c', '#2f4a54', '#4f7a64', '#a8724a']),
              faint(0.92),
            ),
          ),
      ) +
      lamp(p, 196, 560, 150) +
      lamp(p, 404, 560, 150) +
      figure(250, 610, 1.5) +
      figure(276, 612, 1.35) +
      `<g transform="translate(356 600)">${box(-44, -52, 88, 46, '#f4c23c', ' rx="10"')}${shape('M-32-52l12-26h42l12 26Z', '#ffdf8a')}${box(-42, -30, 14, 8, '#ff5a4c')}${box(28, -30, 14, 8, '#ff5a4c')}${dot(-26, -4, 9, '#1f1436')}${dot(26, -4, 9, '#1f1436')}</g>`,
  },
  hike: {
    size: 'portrait',
    topic: 'hiking',
    fa: 'ساعت چهار بیدار شدیم. ارزشش را داشت.',
    en: 'We got up at four. Worth it.',
    // The pack and stick of the first hiker are drawn in a group with the same translate and scale
    // as the figure, so the three numbers 120, 514 and 1.9 must change together. The pack's corner
    // at -17, -41 lands at 120 - 32.3 = 87.7 and 514 - 77.9 = 436.1. The second hiker's pack is
    // placed in picture coordinates instead and must be moved by hand with its figure.
    draw: (p) =>
      box(0, 0, 600, 750, p.down('#3a4a9a', '#a86ab0', '#ff9a8a', '#ffd6a0')) +
      dot(390, 330, 280, p.glow('#fff4d0', 1)) +
      dot(390, 330, 40, '#fffbea') +
      cloud(60, 170, 1.6, '#ffd0d8', 0.7) +
      cloud(420, 110, 1.2, '#ffd0d8', 0.6) +
      shape('M0 430l110-90 90 60 120-120 120 110 160-80v440H0Z', '#b8789c') +
      shape('M0 490l150-110 110 90 90-50 110 90 140-70v400H0Z', '#8a5490') +
      shape('M0 540q150-60 300 0t300-20v230H0Z', '#5c3a80') +
      shape('M0 750V560q60-60 130-50 60 20 90 90t120 60 260 90Z', '#33235c') +
      shape('M80 520q30-30 70-8 40 30 58 70l-30-14Z', '#ffb48a', faint(0.5)) +
      figure(120, 514, 1.9, '#1c1238') +
      `<g transform="translate(120 514) scale(1.9)">${box(-17, -41, 9, 20, '#e8485c', ' rx="4"')}${line('M12-26L22 0', '#ffd98a', 2)}</g>` +
      figure(214, 582, 1.8, '#1c1238', true) +
      box(216, 508, 17, 34, '#3fa8a0', ' rx="7"') +
      each(
        [
          [480, 720, 1.5],
          [550, 700, 1.9],
          [410, 735, 1.1],
        ],
        (x, y, s) => pine(x, y, s, '#241846'),
      ) +
      line('M330 230q9-10 16 0 8-10 17 0M370 200q7-8 13 0 7-8 14 0', '#4a2f6e', 3),
  },
  balloons: {
    size: 'tall',
    topic: 'travel',
    fa: 'از آن بالا همه‌چیز آرام است، جز من که جیغ می‌زدم.',
    en: 'Everything’s calm from up there. Except me, I was screaming.',
    // Scale stands for distance: the nearest envelope is 156 * 1.55 = 242 wide and the farthest
    // 156 * 0.42 = 66. The rock cones are 52 wide and stand from y - 60 down to y + 40. The last
    // hill must follow them, since its crest lies above their flat feet and hides them.
    draw: (p) =>
      box(0, 0, 600, 960, p.down('#6ab4f0', '#bfe0f4', '#ffe8c8', '#ffc8a0')) +
      dot(130, 560, 300, p.glow('#fffbe0', 1)) +
      cloud(360, 170, 2) +
      cloud(20, 330, 1.6, '#fff', 0.7) +
      cloud(380, 560, 1.8, '#fff', 0.6) +
      balloon(220, 260, 1.55, ['#f4426e', '#ffcf5a', '#fff4e4']) +
      balloon(470, 410, 0.95, ['#2f8fb4', '#8fe0dc', '#fff']) +
      balloon(120, 560, 0.62, ['#7a4ac0', '#ffb45c', '#fff']) +
      balloon(390, 610, 0.42, ['#3fa05c', '#ffe08a', '#fff']) +
      shape('M0 760l90-70 70 40 60-80 60 90 90-60 80 70 70-50 80 60v200H0Z', '#e0a080') +
      shape('M0 820q120-60 260-10t340-30v180H0Z', '#c27a6a') +
      each(
        [
          [90, 850],
          [150, 870],
          [420, 850],
          [500, 880],
          [340, 890],
        ],
        (x, y) =>
          shape(`M${x - 26} ${y + 40}q0-60 26-100 26 40 26 100Z`, '#a85e5c') + shape(`M${x - 6} ${y + 40}v-22q6-10 12 0v22Z`, '#5a2c44'),
      ) +
      shape('M0 900q200-50 600 0v60H0Z', '#8a4a54'),
  },
  lighthouse: {
    size: 'portrait',
    topic: 'sea',
    fa: 'نگهبان فانوس گفت سی سال است تنها نیست: دریا حرف می‌زند.',
    en: 'The keeper says he hasn’t been alone in thirty years. The sea talks.',
    // The beams go before the tower, so that the lamp room covers the point at 420, 236 where they
    // meet. The red bands follow the tower's slope by formula: at y 340 a band starts at 389.1 and
    // is 68 wide, at y 520 it starts at 380.5 and is 86 wide. If the tower's outline changes, the
    // divisors 21 and 10 must change too. The rows are one-item arrays because each hands a row's
    // items to the callback as arguments.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#0f1644', '#2c3a8a', '#6a5ab0')) +
      stars(r, 90, 600, 400) +
      shape('M420 236L-40 90v190Z', p.across(['#fff2b0', 0], ['#fff2b0', 0.65])) +
      shape('M420 236L640 190v110Z', '#fff2b0', faint(0.4)) +
      box(0, 480, 600, 270, p.down('#2a3f8a', '#121c50')) +
      waves(r, 0, 496, 600, 240, '#a8b8ff', 46) +
      shape('M250 750q-10-110 70-140 60-60 150-40 90 20 130 70v110Z', '#2c2450') +
      shape('M330 620q60-50 140-36 70 14 130 60v-20q-50-60-130-72-80-8-140 68Z', '#5a4a8a') +
      shape('M378 584l14-300h60l16 300Z', p.across('#fffaf4', '#c8bcdc')) +
      each([[340], [430], [520]], (y) =>
        shape(`M${391 - (y - 300) / 21} ${y}h${64 + (y - 300) / 10}l2 44h${-68 - (y - 300) / 10}Z`, '#e8405c'),
      ) +
      box(380, 274, 84, 12, '#2a1a4a', ' rx="3"') +
      dot(422, 238, 150, p.glow('#fff2b0', 0.95)) +
      box(396, 206, 52, 68, '#ffe99a') +
      line('M396 206v68M422 206v68M448 206v68', '#2a1a4a', 5) +
      shape('M388 208q34-50 68 0Z', '#e8405c') +
      shape('M410 584v-36q12-16 24 0v36Z', '#4a2c5c') +
      shape('M480 590v-44l36-26 36 26v48Z', '#f4e4d8') +
      shape('M472 548l44-34 44 34Z', '#c2385e') +
      box(506, 556, 20, 20, '#ffd98a') +
      shape('M90 560h90l-16 24h-60Z', '#f0d8c0') +
      shape('M132 552v-74l42 66Z', '#fff') +
      line('M132 558v-84', '#f0d8c0', 4),
  },
  cabin: {
    size: 'wide',
    topic: 'winter',
    fa: 'راه بسته است، اینترنت قطع است، آش روی گاز است. عالی است.',
    en: 'The road’s closed, there’s no internet, soup’s on the stove. Perfect.',
    // The snow on the roof peaks at 162 against 170 for the brown roof and reaches 6 further out
    // on both sides. Its scalloped lower edge stays near 254 in the middle, which leaves a strip
    // of brown above the eaves at 270. The chimney smoke needs the filter named soft that picture
    // puts in the defs. The 90 flakes come last so that they fall in front of the cabin too.
    draw: (p, r) =>
      box(0, 0, 750, 500, p.down('#2a3a80', '#6a7ac0', '#c8c4e8')) +
      stars(r, 50, 750, 200) +
      dot(610, 90, 130, p.glow('#fff', 0.7)) +
      dot(610, 90, 28, '#fffbea') +
      shape('M0 300l120-140 90 80 130-160 150 170 90-70 170 140v190H0Z', '#8a94d0') +
      shape('M340 80l-52 64 30-8 22 20 26-18 32 12ZM120 160l-40 47 24-4 20 14 18-14 22 6Z', '#fff') +
      each(
        [
          [40, 372, 1.5],
          [110, 350, 1.1],
          [660, 372, 1.6],
          [724, 356, 1.2],
          [590, 345, 1],
          [190, 340, 0.9],
        ],
        (x, y, s) => pine(x, y, s, '#3a5a8a', '#fff'),
      ) +
      shape('M0 370q190-50 400-14t350-16v160H0Z', '#eef2ff') +
      shape('M0 420q260-40 750 10v70H0Z', '#d4dcf4') +
      dot(370, 340, 210, p.glow('#ffc46a', 0.7)) +
      box(270, 260, 200, 120, '#8a4f34') +
      times(6, (i) => line(`M270 ${278 + i * 20}h200`, '#5a2f22', 3)) +
      shape('M242 270L370 170l128 100Z', '#6a3a2c') +
      shape('M236 274L370 162l134 112-14 4q-20 8-30-10-20 14-36-4-18 14-34-10-18 10-36 0-16 14-34-2-14 14-30 2-14 18-34 6Z', '#fff') +
      box(430, 176, 26, 50, '#6a4a4a') +
      box(426, 168, 34, 12, '#fff', ' rx="5"') +
      line('M442 160q-16-24 4-44t0-50', '#fff', 17, ' stroke-linecap="round" opacity=".5" filter="url(#soft)"') +
      box(292, 292, 52, 46, '#ffdf8a') +
      line('M318 292v46M292 315h52', '#5a2f22', 5) +
      box(392, 300, 44, 80, '#4a2a20') +
      dot(428, 342, 3, GOLD) +
      shape('M380 384h70l50 116H330Z', '#ffd9a0', faint(0.55)) +
      times(90, () => dot(r.whole(0, 750), r.whole(0, 500), r.between(1.5, 4).toFixed(1), '#fff', faint(0.85))),
  },
  yazd: {
    size: 'portrait',
    topic: 'travel',
    fa: 'بادگیرهای یزد؛ کولر گازی که هزار سال خراب نشده.',
    en: 'Windcatchers of Yazd: air conditioning that hasn’t broken in a thousand years.',
    // Tower details are derived from the width w, so one callback serves all three. For w = 120
    // the slots step by 110 / 5 = 22, are 80 / 5 = 16 wide and 86.4 tall, and the last ends 8
    // short of the right wall. Widths near 40 or less would leave no slot. The towers are 420 tall
    // and end below y 580, so the ground drawn after them hides their feet.
    draw: (p) =>
      box(0, 0, 600, 750, p.down('#3a6ac8', '#f0a0a0', '#ffcf8a')) +
      dot(160, 300, 250, p.glow('#fff6d0', 1)) +
      dot(160, 300, 44, '#fffbe8') +
      shape('M0 440l180-70 130 40 150-70 140 60v200H0Z', '#d08a7a') +
      each(
        [
          [330, 170, 120, '#d99a5c', '#b06a38'],
          [60, 330, 84, '#e0a868', '#b87440'],
          [486, 300, 78, '#e0a868', '#b87440'],
        ],
        (x, y, w, light, deep) =>
          box(x, y, w, 420, p.across(light, deep)) +
          box(x - 8, y - 10, w + 16, 16, '#f0c488') +
          times(5, (i) =>
            shape(`M${x + 8 + (i * (w - 10)) / 5} ${y + w}v-${w * 0.72}q${(w - 40) / 10}-14 ${(w - 40) / 5} 0v${w * 0.72}Z`, '#5a2c2c'),
          ) +
          box(x - 4, y + w + 8, w + 8, 9, '#f0c488') +
          line(`M${x} ${y + w + 40}h${w}`, '#7a4426', 3, faint(0.4)) +
          line(`M${x - 14} ${y + w + 60}h${w + 28}`, '#6b3a22', 6),
      ) +
      shape('M150 600q0-110 105-130 105 20 105 130Z', p.across('#eeb878', '#b87440')) +
      dot(255, 466, 9, '#f0c488') +
      box(0, 580, 600, 170, p.down('#e8b070', '#b06c3c')) +
      box(0, 574, 600, 14, '#f7d4a0') +
      times(6, (i) => shape(`M${22 + i * 100} 750v-88q0-36 30-46 30 10 30 46v88Z`, i % 2 ? '#2f8fa8' : '#7a4028')) +
      figure(420, 576, 0.9, '#3a1c38') +
      line('M430 130q9-10 16 0 8-10 17 0M482 108q7-8 13 0 7-8 14 0M90 150q7-8 13 0 7-8 14 0', '#4a2c50', 3),
  },
  columns: {
    size: 'wide',
    topic: 'history',
    fa: 'دو هزار و پانصد سال ایستاده‌اند. من نیم ساعت در صف ایستادم و غر زدم.',
    en: 'They’ve stood for 2,500 years. I stood in line for half an hour and complained.',
    // A row gives a column's middle and the height of its top; the foot is fixed at 400. With y =
    // 70 the shaft is 330 tall and its grooves run 280, from 110 to 390. Tops must stay above 350:
    // the minus sign is written into the path, and the groove length would turn negative. The gate
    // is one outline with its doorway left open from 406 to 492, so the sky shows through and the
    // two figures at 446 and 474 stand inside it.
    draw: (p) =>
      box(0, 0, 750, 500, p.down('#4a6ad0', '#e89aa8', '#ffd090')) +
      dot(500, 320, 280, p.glow('#fff8d8', 1)) +
      dot(500, 320, 38, '#fffdf0') +
      cloud(80, 80, 1.6, '#ffe0dc', 0.8) +
      cloud(560, 60, 1.2, '#ffe0dc', 0.7) +
      shape('M0 380l150-60 170 40 200-60 230 70v130H0Z', '#c08a94') +
      box(0, 400, 750, 100, p.down('#d89a64', '#9a5c40')) +
      box(0, 396, 750, 12, '#f7d4a0') +
      each(
        [
          [90, 70],
          [190, 100],
          [292, 60],
          [600, 84],
          [690, 120],
        ],
        (x, y) =>
          shape(`M${x - 15} 400l4-${400 - y}h22l4 ${400 - y}Z`, p.across('#f7cf98', '#b87850')) +
          line(`M${x - 4} ${y + 40}v${350 - y}M${x + 5} ${y + 40}v${350 - y}`, '#8a5238', 2, faint(0.45)) +
          shape(`M${x - 24} 400l6-24h36l6 24Z`, '#d09468') +
          shape(`M${x - 20} ${y + 40}l4-36h32l4 36Z`, '#e0a870') +
          shape(`M${x - 38} ${y + 6}q-2-30 22-30h32q24 0 22 30l-14-8h-48Z`, '#d09468'),
      ) +
      shape('M376 400V170h146v230h-30V212h-86v188Z', p.across('#eeb880', '#a86a48')) +
      box(366, 156, 166, 20, '#f7d4a0') +
      figure(446, 404, 1.3, '#3a1c38') +
      figure(474, 404, 1.15, '#3a1c38') +
      line('M0 440h750M0 470h750', '#7a4434', 3, faint(0.35)),
  },
  ferris: {
    size: 'portrait',
    topic: 'city',
    fa: 'چرخ‌وفلک وقتی آن بالا می‌ایستد، آدم حرف‌های مهم می‌زند.',
    en: 'When the wheel stops at the top, people say important things.',
    // The small bulbs sit on radius 192, halfway between the rims at 206 and 178; 0.1745 radians
    // is about 10 degrees, so 36 of them close the circle. The wheel's legs come after the cabins
    // and pass in front of them. An awning is five strips of 22, so it is 110 wide and hangs 10
    // over both ends of the 90 wide stall.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#1a1450', '#5a2a8a', '#d0568c', '#ffa07a')) +
      stars(r, 60, 600, 300) +
      dot(300, 320, 300, p.glow('#ff9ad0', 0.45)) +
      `<circle cx="300" cy="320" r="206" fill="none" stroke="#ffe0f0" stroke-width="8"/><circle cx="300" cy="320" r="178" fill="none" stroke="#ff8fc0" stroke-width="4"/>` +
      times(12, (i) => {
        // Twelve steps of 30 degrees. The extra 0.15, about 8.6 degrees, turns the wheel a little,
        // so no cabin sits exactly at the top or the side.
        const a = (i * Math.PI) / 6 + 0.15
        const x = 300 + Math.cos(a) * 206
        const y = 320 + Math.sin(a) * 206
        // For i = 0 the cabin hangs at 504, 351. The group is moved but not rotated, which keeps
        // cabins upright all round the wheel. Four colours over twelve cabins repeat three times
        // without a clash where the circle closes.
        return `${line(`M300 320L${x.toFixed(0)} ${y.toFixed(0)}`, '#e0b8f0', 4)}<g transform="translate(${x.toFixed(0)} ${y.toFixed(0)})">${dot(0, 20, 44, p.glow('#ffe08a', 0.5))}${shape('M-22 10q22-30 44 0Z', ['#f4426e', '#ffcf5a', '#5fc8b8', '#7a8cf0'][i % 4])}${shape('M-22 26h44q-2 20-22 20t-22-20Z', ['#f4426e', '#ffcf5a', '#5fc8b8', '#7a8cf0'][i % 4])}${line('M-18 10v18M18 10v18', '#fff', 3)}</g>`
      }) +
      times(36, (i) =>
        dot(
          (300 + Math.cos(i * 0.1745) * 192).toFixed(0),
          (320 + Math.sin(i * 0.1745) * 192).toFixed(0),
          4.5,
          i % 2 ? '#fff2b0' : '#ff9ad0',
        ),
      ) +
      dot(300, 320, 26, '#ffcf5a') +
      dot(300, 320, 13, '#f4426e') +
      line('M300 330L196 700M300 330l104 370', '#3a1c60', 15) +
      roofs(r, 600, 750, 690, '#33195c', '#ffd98a', 0.4).replace('opacity="0.75"', 'opacity="0.5"') +
      box(0, 690, 600, 60, '#1c1040') +
      each(
        [
          [60, '#f4426e'],
          [520, '#5fc8b8'],
        ],
        (x, c) =>
          dot(x + 10, 660, 90, p.glow('#ffe08a', 0.6)) +
          box(x - 34, 650, 90, 50, '#fff0d8') +
          times(5, (i) => shape(`M${x - 44 + i * 22} 626h22v26q-11 12-22 0Z`, i % 2 ? '#fff' : c)),
      ) +
      figure(230, 730, 1.2, '#120a2c') +
      figure(252, 730, 1.1, '#120a2c') +
      figure(400, 734, 1.2, '#120a2c') +
      figure(426, 735, 0.7, '#120a2c'),
  },
  fireworks: {
    size: 'portrait',
    topic: 'friends',
    fa: 'همسایه‌ها همه روی پشت‌بام بودند. کاش هر شب جشن بود.',
    en: 'All the neighbours were on the roof. I wish every night were a party.',
    // The glow of a burst goes under its rays and the white core over them. The roofs and the
    // terrace follow the bursts, so low sparks vanish behind them, and the people come after the
    // terrace because they stand in front of it. The raised arms are in picture coordinates and
    // must move with their figures.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#0f0c38', '#2f1f70', '#6a3a90')) +
      stars(r, 60, 600, 400) +
      each(
        [
          [190, 190, 150, '#ff7a9c', '#ffd0dc'],
          [430, 150, 110, '#ffcf5a', '#fff4c8'],
          [400, 360, 130, '#6fd8ff', '#e0f8ff'],
          [120, 400, 84, '#a8f08a', '#f0ffe0'],
        ],
        (x, y, s, tone, light) =>
          dot(x, y, s * 1.5, p.glow(tone, 0.45)) +
          times(22, (i) => {
            // Twenty-two rays over a full turn, one for each 16.4 degrees.
            const a = (i * Math.PI) / 11
            const c = Math.cos(a)
            const d = Math.sin(a)
            // Odd rays reach the full radius s and even ones 72 percent of it, which gives the
            // burst two rings of sparks.
            const far = s * (i % 2 ? 1 : 0.72)
            // A ray starts at 0.22 * s, clear of the core, and its end hangs 12 lower than the
            // straight line would, so it droops. With s = 150 at 190, 190, ray 0 runs from 223,
            // 190 to 298, 202. The spark repeats the same end point and must keep the same 12.
            return (
              line(
                `M${(x + c * s * 0.22).toFixed(0)} ${(y + d * s * 0.22).toFixed(0)}Q${(x + c * far * 0.7).toFixed(0)} ${(y + d * far * 0.7).toFixed(0)} ${(x + c * far).toFixed(0)} ${(y + d * far + 12).toFixed(0)}`,
                i % 2 ? tone : light,
                4.5,
                ' stroke-linecap="round"',
              ) + dot((x + c * far).toFixed(0), (y + d * far + 12).toFixed(0), 5, light)
            )
          }) +
          dot(x, y, 8, '#fff'),
      ) +
      roofs(r, 600, 750, 610, '#221656', '#ffd98a', 0.35) +
      box(0, 640, 600, 110, '#150c38') +
      box(0, 636, 600, 10, '#3f2a7a') +
      each(
        [
          [90, 1.6],
          [140, 1.5],
          [176, 1],
          [300, 1.6],
          [350, 1.7],
          [460, 1.5],
          [500, 1.6],
        ],
        (x, s) => figure(x, 690, s, '#0a0622'),
      ) +
      line('M296 600l-16-26M356 598l14-28M466 606l-10-26', '#0a0622', 7, ' stroke-linecap="round"'),
  },
  umbrellas: {
    size: 'portrait',
    topic: 'city',
    fa: 'کوچه‌ای که سقفش چتر است. باران هم خوشش آمده بود.',
    en: 'A lane with umbrellas for a roof. Even the rain liked it.',
    // The floor lines run from 75 apart at the front to 32.5 apart at the back, so the first and
    // last lie on the lane's own edges, 0 to 170 and 600 to 430. Windows and doors are mirrored
    // across the middle with 600 - x: the one at 40 has its partner at 560.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#8fd0f7', '#fff0d8')) +
      shape('M0 0l170 210v330L0 750Z', p.across('#f7c890', '#d08c5c')) +
      shape('M600 0L430 210v330l170 210Z', p.across('#f0a08a', '#c26a64')) +
      box(170, 210, 260, 330, p.down('#ffe8c0', '#ffcf98')) +
      shape('M0 750l170-210h260l170 210Z', '#c89a84') +
      times(9, (i) => line(`M${i * 75} 750L${170 + i * 32.5} 540`, '#a87868', 3, faint(0.6))) +
      dot(300, 330, 170, p.glow('#fffbe4', 1)) +
      each(
        [
          [40, 330, 62, 150],
          [112, 330, 36, 96],
        ],
        (x, y, w, h) =>
          shape(`M${x} ${y}l${w} 10v${h - 14}l-${w} ${14}Z`, '#2f8fa8') +
          shape(`M${600 - x} ${y}l-${w} 10v${h - 14}l${w} ${14}Z`, '#fff4e0'),
      ) +
      each(
        [
          [60, 530],
          [540, 530],
          [140, 490],
          [462, 490],
        ],
        (x, y) =>
          shape(`M${x - 24} ${y}h48l-8 30h-32Z`, '#a8503c') +
          times(7, () => dot(x + r.whole(-24, 24), y - r.whole(2, 24), 11, r.pick(['#ff7a9c', '#3fa05c', '#67c070', '#ffcf5a']))),
      ) +
      times(4, (row) => {
        // Rows go from near to far. The lists in this block need an entry for each row, so a fifth
        // row means extending four of them.
        const s = [1.5, 1.1, 0.8, 0.55][row]
        const y = [70, 170, 236, 280][row]
        return (
          line(`M${[-20, 90, 150, 186][row]} ${y - 40 * s}H${[620, 510, 450, 414][row]}`, '#6a4a5c', 2) +
          times(4, (i) => {
            // Centres four umbrellas on x 300 with gaps that shrink by s: row 0 puts them at 21,
            // 207, 393 and 579, and row 3 between 198 and 402, within its wire from 186 to 414.
            const x = 300 + (i - 1.5) * 124 * s
            // Moving on two colours per row keeps an umbrella from matching the one in the same
            // place in the next row.
            const c = ['#f4426e', '#ffcf5a', '#3fa8c0', '#8a5ad0', '#5fc07a', '#ff8a4c'][(i + row * 2) % 6]
            // The shaft starts at -40, which after scaling is the wire's height y - 40 * s, so the
            // umbrella seems to hang from it. The tilt fans out from -7.5 to 7.5 degrees.
            return `<g transform="translate(${x} ${y}) scale(${s}) rotate(${(i - 1.5) * 5})">${line('M0-40v66q0 14 12 12', '#5a3a44', 4)}${shape('M-58 2q0-52 58-54 58 2 58 54-10-14-19-14t-20 12q-9-12-19-12t-20 12q-9-12-19-12T-58 2Z', c)}${shape('M-19 0q0-40 19-52 19 12 19 52-9-12-19-12t-19 12Z', '#fff', faint(0.28))}</g>`
          })
        )
      }) +
      figure(300, 600, 1.5, '#5a2f4c') +
      figure(330, 604, 1.4, '#5a2f4c'),
  },
  gondola: {
    size: 'tall',
    topic: 'winter',
    fa: 'تهران زیر مه است، ما بالای آن.',
    en: 'Tehran’s under the fog. We’re above it.',
    // The cabins' y values are worked out from the cables, so a cabin can't slide along x alone.
    // The upper cable falls 140 over 620: at x 250 it is at 230 - 260 * 140 / 620 = 171.3, hence
    // 172. The lower one gives 283.9 at x 470 and 375.8 at x 90, hence 284 and 376. The clouds and
    // the pale band come after the mountains, to sink them in fog, and before the near slopes,
    // which stay clear.
    draw: (p, r) =>
      box(0, 0, 600, 960, p.down('#3f8ae0', '#a8d4f7', '#f4f0ff')) +
      dot(470, 150, 240, p.glow('#fff', 1)) +
      dot(470, 150, 36, '#fffdf0') +
      shape('M0 560l160-240 90 110 150-250 200 330v450H0Z', '#7a94d8') +
      shape('M400 180l-86 144 40-14 26 34 36-26 40 26 36-22Z', '#fff') +
      shape('M160 320l-66 98 34-8 30 22 24-22 34 4Z', '#fff') +
      cloud(40, 520, 2.6, '#fff', 0.85) +
      cloud(330, 560, 2.8, '#fff', 0.85) +
      box(0, 590, 600, 120, p.down(['#fff', 0], ['#fff', 0.95])) +
      shape('M0 720q160-80 330-20t270-30v290H0Z', '#f4f7ff') +
      shape('M0 810q240-60 600 20v130H0Z', '#d8e2f7') +
      each(
        [
          [60, 800, 1.6],
          [130, 770, 1.1],
          [540, 780, 1.5],
          [470, 760, 1],
          [30, 920, 2.2],
          [560, 930, 2.4],
        ],
        (x, y, s) => pine(x, y, s, '#3f6a94', '#fff'),
      ) +
      line('M-10 230L610 90', '#2a3460', 5) +
      line('M-10 400L610 250', '#2a3460', 3) +
      each(
        [
          [250, 172, 1.7, '#f4426e'],
          [470, 284, 0.9, '#ffcf5a'],
          [90, 376, 0.9, '#5fc8b8'],
        ],
        (x, y, s, c) =>
          `<g transform="translate(${x} ${y}) scale(${s})">${line('M0 0v44', '#2a3460', 6)}${box(-14, -6, 28, 10, '#2a3460', ' rx="4"')}${shape('M-44 56q0-16 16-16h56q16 0 16 16l6 54q0 22-22 22h-56q-22 0-22-22Z', c)}${shape('M-34 56q0-7 8-7h22v44h-35ZM34 56q0-7-8-7H4v44h35Z', '#e4f6ff')}${dot(-18, 78, 8, '#6a3a4c')}${shape('M-32 94q14-16 28 0Z', '#6a3a4c')}${dot(22, 78, 8, '#4a3a7a')}${shape('M8 94q14-16 28 0Z', '#4a3a7a')}</g>`,
      ) +
      times(40, () => dot(r.whole(0, 600), r.whole(0, 960), r.between(2, 4.5).toFixed(1), '#fff', faint(0.8))),
  },
  milkyway: {
    size: 'portrait',
    topic: 'stars',
    fa: 'کویر مرنجاب. هر کس یک ستاره برداشت و اسمش را عوض کرد.',
    en: 'Maranjab desert. We each picked a star and renamed it.',
    // The glowing band is three ovals turned 28 degrees about 300, 300 and softened by the filter
    // named blur from picture's defs. The stars follow it and stay sharp. The telescope's group
    // shares the ground height 634 with the figure beside it, and its tube and eyepiece turn by
    // the same -36 degrees about the group's origin, so they stay in line.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#0a0c34', '#1f1c66', '#5a3a94', '#c26a94')) +
      `<g transform="rotate(28 300 300)" filter="url(#blur)">${oval(310, 260, 78, 430, '#b08aff', faint(0.35))}${oval(304, 250, 42, 380, '#ffd8f0', faint(0.38))}${oval(330, 300, 14, 230, '#2a1a5c', faint(0.5))}</g>` +
      stars(r, 190, 600, 520) +
      times(60, () => {
        // One number sets both x and y, which keeps a star on the band; two separate draws would
        // scatter it over the whole sky.
        const t = r.next()
        // At t = 0.5 the star is near 305, 280, give or take 46 across. The path leans about 32
        // degrees, close to the tilt of the ovals.
        return dot((470 - t * 330 + r.whole(-46, 46)).toFixed(0), (20 + t * 520).toFixed(0), r.between(1, 3).toFixed(1), '#fff')
      }) +
      line('M90 90l90 44', '#fff', 3, ' stroke-linecap="round" opacity=".8"') +
      shape('M0 590q150-80 330-24t270-40v224H0Z', '#3a2266') +
      shape('M0 660Q190 560 380 640t220 0v110H0Z', '#26164c') +
      figure(390, 634, 1.6, '#0f0828') +
      `<g transform="translate(330 634)">${line('M0-44l-26 44M0-44l26 44M0-44v44', '#0f0828', 5)}${box(-40, -66, 84, 19, '#e8d8ff', ' rx="5" transform="rotate(-36)"')}${box(26, -70, 20, 27, '#9f7ae0', ' rx="4" transform="rotate(-36)"')}</g>` +
      dot(180, 640, 90, p.glow('#ffb45c', 0.8)) +
      shape('M126 664l54-76 54 76Z', '#ffb45c') +
      shape('M168 664l12-40 14 40Z', '#5a2c44'),
  },
  roadtrip: {
    size: 'wide',
    topic: 'travel',
    fa: 'جادهٔ چالوس، پنجره پایین، آهنگ بلند، پفک تمام.',
    en: 'Chalus road. Windows down, music up, snacks gone.',
    // The car is drawn around its own origin at 370, 400, so the translate moves it with its
    // shadow, riders and luggage. The luggage is stacked by exact heights: two bags end at -106,
    // the top of the rack, and the roll ends at -140, the top of the taller bag. The heads come
    // after the window glass or it would hide them. The tufts at the bottom edge come last, in
    // front of the road.
    draw: (p, r) =>
      box(0, 0, 750, 500, p.down('#6ac0f0', '#d0ecf4', '#fff0d0')) +
      dot(600, 110, 210, p.glow('#fffbe0', 1)) +
      cloud(90, 80, 1.7) +
      cloud(420, 60, 1.2) +
      shape('M0 300L130 130l110 110 130-160 150 190 90-90 140 130v200H0Z', '#7ab0b8') +
      shape('M0 330q120-110 260-40t250-50 240 50v210H0Z', '#4f9a74') +
      each(
        [
          [40, 350],
          [96, 330],
          [160, 344],
          [620, 330],
          [690, 350],
          [560, 346],
          [330, 336],
        ],
        (x, y) => pine(x, y, 1.15, '#2f7a5c'),
      ) +
      shape('M0 370q380-46 750 0v130H0Z', '#5a5470') +
      line('M0 366q380-46 750 0', '#f4f0ff', 7) +
      line('M0 438q380-44 750 0', '#ffe08a', 7, ' stroke-dasharray="50 34"') +
      `<g transform="translate(370 400)">${shadow(0, 40, 160, 14, 0.5)}${shape('M-150 0q0-34 34-38l40-6 34-44q8-10 22-10h70q16 0 26 14l26 42 30 8q24 6 24 34v22q0 12-14 12h-280q-12 0-12-12Z', p.down('#ff8a6a', '#e0484c'))}${shape('M-58-46l26-34q4-6 12-6h26v40ZM16-86h42q8 0 14 8l20 32H16Z', '#d4f0fa')}${line('M10-88v110', '#b8323c', 3)}${box(-148, -4, 20, 14, '#fff2b0', ' rx="5"')}${box(138, -6, 18, 14, '#a8202c', ' rx="5"')}${each([[-82], [92]], (x) => dot(x, 30, 30, '#241c38') + dot(x, 30, 15, '#d8d4e8'))}${box(-40, -106, 112, 10, '#4a3040', ' rx="4"')}${box(-30, -140, 50, 34, '#3f8fb4', ' rx="6"')}${box(24, -132, 42, 26, '#f0b45c', ' rx="6"')}${box(-20, -158, 70, 18, '#7fc06a', ' rx="9"')}${dot(-12, -58, 11, '#5a2c3c')}${dot(44, -58, 11, '#3a2458')}</g>` +
      times(8, () => dot(r.whole(0, 750), r.whole(478, 500), 12, '#3f8a5c')),
  },
  window: {
    size: 'portrait',
    topic: 'travel',
    fa: 'صندلی کنار پنجره را با برادرم سر یک ساندویچ عوض کردم.',
    en: 'Traded my brother a sandwich for the window seat.',
    // The sky, clouds and wing are drawn larger than the pane and cut by the clip path named pane;
    // the wing, for one, runs to 470 while the pane ends at 442. The grey rim repeats the clip
    // path's outline and must stay identical to it, or the view would spill past the rim or leave
    // a gap. The blind has the pane's width, 284, and sits outside the clipped group, over the
    // view.
    draw: (p) =>
      box(0, 0, 600, 750, p.across('#f4f0f7', '#c8c0d4')) +
      shape('M130 130q0-90 90-90h160q90 0 90 90v420q0 90-90 90H220q-90 0-90-90Z', '#fff') +
      shape('M130 130q0-90 90-90h160q90 0 90 90v420q0 90-90 90H220q-90 0-90-90Z', '#1a0f2e', faint(0.1)) +
      `<clipPath id="pane"><path d="M158 142q0-74 74-74h136q74 0 74 74v396q0 74-74 74H232q-74 0-74-74Z"/></clipPath><g clip-path="url(#pane)">${box(150, 60, 300, 560, p.down('#3a5ac8', '#a88ae0', '#ffb09a', '#ffe0b0'))}${dot(240, 330, 170, p.glow('#fffbe0', 1))}${dot(240, 330, 26, '#fffdf0')}${cloud(150, 450, 2.1, '#fff', 0.95)}${cloud(300, 480, 2.4, '#ffe4e8', 0.95)}${cloud(190, 530, 3.2, '#fff', 1)}${box(150, 560, 300, 70, '#fff')}${shape('M470 470L250 388q-10-22 12-18l208 50Z', '#f4f4ff')}${shape('M470 470L250 388q-6-10 0-14l220 70Z', '#8a94c0')}${shape('M262 372l-16-50q14-4 22 8l18 48Z', '#f4426e')}</g>` +
      '<path d="M158 142q0-74 74-74h136q74 0 74 74v396q0 74-74 74H232q-74 0-74-74Z" fill="none" stroke="#a89cbc" stroke-width="7"/>' +
      line('M186 150q4-44 44-50', '#fff', 8, ' stroke-linecap="round" opacity=".7"') +
      box(158, 60, 284, 34, '#e8e0f0', ' rx="14"') +
      box(270, 76, 60, 8, '#b8acc8', ' rx="4"') +
      shape('M0 690q150-30 300-20t300-10v90H0Z', '#5a6ac0') +
      shape('M380 750q0-70 60-70t60 70Z', '#f0b45c'),
  },
  roses: {
    size: 'portrait',
    topic: 'nature',
    fa: 'گلاب‌گیری قمصر. لباسم هنوز بوی صبح می‌دهد.',
    en: 'Rose harvest in Qamsar. My clothes still smell of that morning.',
    // Rows of bushes are painted from the horizon down, so nearer ones overlap those behind. The
    // picker comes after all seven rows, and the clothes and basket sit in a group that repeats
    // the figure's 180, 460 and 1.7; change them together.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#a0d8f4', '#ffe8dc', '#ffd0c4')) +
      dot(440, 150, 230, p.glow('#fffbe4', 1)) +
      cloud(60, 90, 1.6) +
      shape('M0 330l130-110 120 80 130-120 100 90 120-60v200H0Z', '#b09ac8') +
      shape('M0 350q150-50 320-10t280-20v100H0Z', '#8fc07a') +
      box(0, 384, 600, 366, '#4a8f50') +
      times(7, (row) => {
        // The squared term spreads the rows as they come closer: 372, 390, 424, 474, 540, 622,
        // 720.
        const y = 372 + row * row * 8 + row * 10
        // Grows from 7 in the farthest row to 32.2 in the nearest, and sets the size and spacing
        // of bushes and roses alike.
        const s = 7 + row * 4.2
        // Smaller bushes need more of them: row 0 takes 52 and row 6 takes 12. Rounding up and
        // adding one carries the last bush past x 600. Odd rows shift by s so the bushes don't
        // line up in columns.
        return (
          times(Math.ceil(600 / (s * 1.7)) + 1, (i) =>
            dot((i * s * 1.7 + (row % 2) * s).toFixed(0), (y + s * 0.7).toFixed(0), s * 1.25, row % 2 ? '#3f8f54' : '#4fa060'),
          ) +
          times(Math.ceil(600 / (s * 1.5)) + 1, (i) => {
            // Kept in a constant, like top, because the three circles of a rose share one centre;
            // asking r again for each would pull them apart.
            const x = i * s * 1.5 + r.whole(-6, 6)
            const top = y - r.whole(0, Math.round(s))
            return (
              dot(x.toFixed(0), top.toFixed(0), s * 0.62, r.pick(['#ff7aa4', '#ff9aba', '#f45a8c'])) +
              dot(x.toFixed(0), top.toFixed(0), s * 0.36, '#ffc0d4') +
              dot(x.toFixed(0), top.toFixed(0), s * 0.16, '#f45a8c')
            )
          })
        )
      }) +
      figure(180, 460, 1.7, '#5a3a80') +
      `<g transform="translate(180 460) scale(1.7)">${shape('M-11-52q0-14 11-14t11 14q2 14 8 20H-19q6-6 8-20Z', '#fff4e4')}${dot(0, -52, 6, '#e8b08a')}${shape('M8-24h22q0 16-11 16T8-24Z', '#c98a4c')}${times(4, (i) => dot(11 + i * 5, -26, 4, '#ff7aa4'))}</g>`,
  },
  stormsea: {
    size: 'square',
    topic: 'sea',
    fa: 'انزلی در باد. موج‌ها امروز حوصلهٔ شوخی نداشتند.',
    en: 'Anzali in the wind. The waves weren’t in the mood for jokes.',
    // Nothing here is random, so the seed has no effect on this picture. Wave layers go from far
    // to near, and a layer's foam is returned with its fill, so the next wave covers the foam
    // behind it.
    draw: (p, _r) =>
      box(0, 0, 600, 600, p.down('#3a4a80', '#7a8ab8', '#e0b8a8')) +
      dot(430, 230, 180, p.glow('#ffe8c8', 0.9)) +
      cloud(20, 70, 2.6, '#2f3a68', 0.7) +
      cloud(280, 40, 3, '#4a5488', 0.7) +
      cloud(180, 130, 2, '#5f6a9c', 0.6) +
      times(5, (i) => {
        // Five layers, 62 apart, from 290 to 538. tone holds one colour for each, from light to
        // dark.
        const y = 290 + i * 62
        // Shifts a layer 47 left of the one behind it, so the crests don't stand in columns.
        const off = -i * 47
        const tone = ['#5a8ab0', '#3f78a8', '#2f6498', '#245088', '#1a3c70'][i]
        // Starts at 620, below the picture's edge at 600, so the base of the fill stays out of
        // sight.
        let d = `M${off} 620V${y}`
        let foam = ''
        for (let k = 0; k < 6; k++) {
          // One crest in three curves: 104, -30 and 66 across make 140, and -20, 14 and 6 in
          // height make 0, so it ends level and the next can follow on. Six crests span 840, so
          // the last layer runs from -188 to 652 and still covers the full width; a shift beyond
          // -240 would leave a gap at the right.
          d += 'q50-56 104-20-26-4-30 14 22 14 66 6'
          // Foam follows the same step of 140 as the crests, so both numbers must change together.
          foam += line(`M${off + k * 140 + 4} ${y - 4}q50-52 98-18`, '#fff', 7, ' stroke-linecap="round" opacity=".85"')
        }
        return shape(`${d}V620Z`, tone) + foam
      }) +
      line('M90 150q14-16 26 0 12-16 26 0M200 196q10-12 19 0 9-12 19 0M330 130q10-12 19 0 9-12 19 0', '#fff', 4),
  },
}
