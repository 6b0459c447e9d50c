// Hobbies: games, music, sport, animals.
import { box, dot, each, faint, GOLD, line, oval, shape, times } from '../pen.mjs'
import { bokeh, cloud, figure, leaf, planks, plant, roofs, shadow } from './things.mjs'

/**
 * The artwork is centred on the origin and about 40 units in radius, so the one group transform
 * both places and sizes it: with s = 0.92 the radius becomes 36.8. The five seams start exactly on
 * the corners of the middle pentagon, (0,-14), (13,-4), (8,12), (-8,12) and (-13,-4), and run out
 * to the patches on the rim. Move a corner and its seam has to move too.
 */
const ball = (x, y, s) =>
  `<g transform="translate(${x} ${y}) scale(${s})">${dot(0, 0, 40, '#fff')}${dot(8, 10, 30, '#1a0f2e', faint(0.1))}${shape('M0-14l13 10-5 16H-8l-5-16Z', '#2a2244')}${line('M0-14v-18M13-4l18-7M8 12l11 16M-8 12l-11 16M-13-4l-18-7', '#2a2244', 3)}${shape('M-12-38q12-4 24 0L0-30ZM38-8q2 12-4 22l-7-10ZM-38-8q-2 12 4 22l7-10ZM12 38q8-2 14-8l-9-4ZM-12 38q-8-2-14-8l9-4Z', '#2a2244')}</g>`

/**
 * Each entry pairs a caption in two languages with a draw function that returns SVG markup as one
 * string. SVG paints in document order, so the order of the concatenated pieces is the depth
 * order, back to front. Coordinates are absolute and must suit the entry's size: the scenes use
 * 600 by 600 for square, 600 by 750 for portrait and 750 by 500 for wide. The fills come from p
 * and the scatter from r. The url(#soft) and url(#blur) references need filters with those ids in
 * the document that receives the markup.
 */
export const PASTIMES = {
  goal: {
    size: 'square',
    topic: 'football',
    fa: 'دقیقهٔ نود. صدایم هنوز برنگشته.',
    en: 'Ninetieth minute. My voice still isn’t back.',
    // The crowd goes down before the red strip at y 300, which hides the dots that spill below
    // that line. Lamps form two rows of four: i % 4 picks the column and i > 3 the lower row, so
    // the tower at 70 has lamps at x 34, 58, 82 and 106. Net cords bow 5 to the right for the
    // first ten and 5 to the left for the rest, so both halves lean inwards. The dashed flight
    // path stops at x 384, just short of the ball, whose left edge is 424 - 36.8 = 387.2.
    draw: (p, r) =>
      box(0, 0, 600, 600, p.down('#141c54', '#2f4a9a')) +
      times(260, () =>
        dot(
          r.whole(0, 600),
          r.whole(90, 300),
          r.whole(4, 7),
          r.pick(['#ff6f7a', '#fff', '#ffd25e', '#7aa0ff', '#e8b090', '#4a5ab0']),
          faint(0.7),
        ),
      ) +
      each(
        [[70], [530]],
        (x) => dot(x, 40, 230, p.glow('#f4fbff', 0.9)) + times(8, (i) => dot(x - 36 + (i % 4) * 24, 26 + (i > 3 ? 26 : 0), 9, '#fff')),
      ) +
      box(0, 300, 600, 24, '#f4426e') +
      times(6, (i) => box(i * 110 + 20, 306, 70, 11, '#fff', faint(0.7))) +
      box(0, 324, 600, 280, '#3fa858') +
      times(4, (i) => shape(`M${i * 170 - 60} 324h84l-70 280h-130Z`, '#52bc68')) +
      shape('M90 150h420v260H90Z', '#fff', faint(0.1)) +
      times(20, (i) => line(`M${90 + i * 22} 150q${i < 10 ? 5 : -5} 130 0 260M90 ${156 + i * 13}q210 22 420 0`, '#fff', 1.6, faint(0.55))) +
      line('M84 414V146h432v268', '#fff', 13, ' stroke-linejoin="round"') +
      line('M0 424h600', '#fff', 7) +
      shape('M380 240q50-26 92 12l-36 50Z', '#fff', faint(0.3)) +
      ball(424, 246, 0.92) +
      line('M150 560Q260 460 384 284', '#fff', 5, ' stroke-dasharray="4 20" stroke-linecap="round" opacity=".8"') +
      `<g transform="translate(190 400) rotate(-36)">${dot(0, -58, 17, '#c98a5c')}${shape('M-17-66q17-20 34 0l-2 6h-30Z', '#2a1a2e')}${shape('M-22-40h44l-2 58h-40Z', '#ffcf5a')}${line('M-20-32l-34-34M20-32l30-38', '#ffcf5a', 14, ' stroke-linecap="round"')}${dot(-60, -72, 11, '#fff')}${dot(54, -76, 11, '#fff')}${line('M-10 18l-14 50M10 18l22 46', '#1f1a44', 17, ' stroke-linecap="round"')}</g>`,
  },
  hoop: {
    size: 'portrait',
    topic: 'sport',
    fa: 'بازندهٔ امشب بستنی می‌خرد. یعنی من.',
    en: 'Tonight’s loser buys ice cream. That’s me.',
    // The bracket is drawn before the board so that the board hides its inner end. skewY(-5) lifts
    // points in proportion to their x, and the translate of 28 makes up for it: at the rim's
    // centre, x 334, the lift is about 29, leaving the board almost level with where it was
    // specified, while its left edge drops about 7 and its right edge rises about 11. The net
    // starts at x 276 and ends at 392, inside the rim's span of 272 to 396, and is painted over
    // the rim.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#4a3ab0', '#e8649c', '#ffb27a')) +
      dot(150, 470, 260, p.glow('#fff2c8', 0.95)) +
      dot(150, 470, 52, '#fff4d4') +
      roofs(r, 600, 750, 640, '#5a2c74', '#ffd98a', 0.25) +
      box(0, 660, 600, 90, '#33195c') +
      box(474, 250, 18, 440, '#2a1650') +
      line('M482 270l-80-20', '#2a1650', 12) +
      `<g transform="skewY(-5) translate(0 28)">${box(240, 130, 210, 150, '#fff8f0', ' rx="8"')}<path d="M240 130h210v150H240ZM306 186h78v58h-78Z" fill="none" stroke="#f4426e" stroke-width="8"/></g>` +
      oval(334, 290, 62, 16, 'none', ' stroke="#ff6a2c" stroke-width="10"') +
      line(
        'M276 296l24 92M300 302l14 90M334 306v90M368 302l-14 90M392 296l-24 92M284 330q50 22 100 0M292 362q42 20 84 0',
        '#fff',
        3.5,
        faint(0.9),
      ) +
      `<g transform="translate(200 170) rotate(-20)">${dot(0, 0, 50, p.round('#ffa04c', '#d0561c'))}${line('M-50 0h100M0-50v100M-34-36q28 36 0 72M34-36q-28 36 0 72', '#5a2414', 4.5)}</g>` +
      line('M120 560Q110 330 168 216', '#fff', 5, ' stroke-dasharray="3 18" stroke-linecap="round" opacity=".8"') +
      figure(110, 690, 2.3, '#1c0e3c') +
      line('M98 600l-6-56M124 600l2-58', '#1c0e3c', 11, ' stroke-linecap="round"') +
      figure(240, 694, 2.1, '#1c0e3c', true),
  },
  runner: {
    size: 'wide',
    topic: 'sport',
    fa: 'کیلومتر پنجم. پاهایم استعفا دادند، قبول نکردم.',
    en: 'Kilometre five. My legs resigned. I didn’t accept.',
    // Nothing here is random, so r is not taken. In the trees, s scales the trunk width and the
    // crown radii but not the offsets between crown dots: the tree at 650 has a main crown of 60 *
    // 1.15 = 69, still centred at y 200. Each highlight is emitted with its own dot, so later
    // foliage covers earlier highlights. The runner's group sets round caps and joins once for the
    // limbs to inherit. The shadow lies at y 454, between the lane lines, which pass x 340 at
    // about 430 and 466.
    draw: (p) =>
      box(0, 0, 750, 500, p.down('#8fb8ff', '#ffd0d8', '#ffe4b0')) +
      dot(520, 230, 260, p.glow('#fffbe0', 1)) +
      dot(520, 230, 46, '#fffdf0') +
      cloud(70, 90, 1.7, '#fff', 0.8) +
      shape('M0 300l150-90 120 60 160-100 150 110 170-80v120H0Z', '#a8a0d8') +
      box(0, 318, 750, 100, p.down('#8fd0d8', '#5fa8c0')) +
      line('M470 340h100M440 362h160M480 384h90', '#fff', 5, ' stroke-linecap="round" opacity=".7"') +
      shape('M0 410q380-24 750 0v90H0Z', '#e08a6a') +
      line('M0 440q380-20 750 0M0 474q380-16 750 0', '#fff', 4, faint(0.7)) +
      each(
        [
          [80, 1],
          [650, 1.15],
        ],
        (x, s) =>
          line(`M${x} 416V${230}`, '#5a3a4c', 13 * s) +
          each(
            [
              [0, 200, 60],
              [-40, 230, 42],
              [42, 232, 44],
              [0, 160, 44],
            ],
            (dx, y, d) => dot(x + dx, y, d * s, '#4fa07a') + dot(x + dx - 10, y - 10, d * 0.6 * s, '#7fc894'),
          ),
      ) +
      `<g transform="translate(340 452)" stroke-linecap="round" stroke-linejoin="round">${shadow(0, 2, 70, 7, 0.4)}${line('M4-110l34 34 6 46', '#2a2a60', 20)}${line('M0-110l-32 36-42 10', '#3a3a7a', 20)}${line('M44-30l18 2M-74-64l-8-14', '#f4426e', 14)}${shape('M-20-190q26-14 44 4l-6 84h-36Z', '#3fb8a8')}${line('M16-176l30 34 26-16', '#c98a5c', 13)}${line('M-12-178l-34 28 12 28', '#b87848', 13)}${dot(18, -216, 23, '#d99a6c')}${shape('M-4-216q-4-32 26-30 24 2 20 20-20 0-30-8-2 14-10 22Z', '#3a1c24')}${line('M-2-226q-24-2-38 14', '#3a1c24', 11)}${line('M-4-224q22-14 44-4', '#ffcf5a', 5)}</g>`,
  },
  guitar: {
    size: 'portrait',
    topic: 'music',
    fa: 'سه آکورد بلدم و یک همسایهٔ صبور.',
    en: 'I know three chords and have one patient neighbour.',
    // The guitar is drawn upright and then tilted 8 degrees as a group, so its parts can be edited
    // on straight axes. The neck runs down to y 416 but the body, painted afterwards, covers it
    // from 380; the last of the twelve frets is at 132 + 11 * 21 = 363, clear of that edge.
    // Strings come last so that they cross the sound hole and reach the bridge, and at x 301 to
    // 319 they stay within the neck's 297 to 323. The pot follows the plant to hide the foot of
    // its stems.
    draw: (p, _r) =>
      box(0, 0, 600, 750, p.across('#f7c8a0', '#e88a7a')) +
      shape('M330 0h200L300 610H60Z', '#fff', faint(0.22)) +
      box(0, 610, 600, 140, p.down('#a8603c', '#6b3624')) +
      line('M0 660h600M0 706h600', '#4a2416', 3, faint(0.5)) +
      shadow(300, 670, 150, 20, 0.5) +
      box(70, 90, 130, 160, '#fff8ea', ' rx="4"') +
      box(84, 104, 102, 132, '#3f8fa8') +
      dot(150, 140, 17, '#ffdf8a') +
      shape('M84 236v-50l40-30 62 60v20Z', '#1f5f78') +
      `<g transform="rotate(8 310 400)">${shape('M296 60h28l4 60h-36Z', '#4a2416')}${each([[74], [92], [110]], (y) => dot(288, y, 6, GOLD) + dot(332, y, 6, GOLD))}${box(297, 116, 26, 300, '#5a2c1c')}${times(12, (i) => line(`M297 ${132 + i * 21}h26`, '#e8d0a0', 2.5))}${shape('M310 380c60 0 88 34 74 78-8 24 4 34 20 54 40 56-2 146-94 146s-134-90-94-146c16-20 28-30 20-54-14-44 14-78 74-78Z', '#8a4220')}${shape('M310 390c54 0 78 30 66 68-9 28 4 40 20 60 34 50-4 130-86 130s-120-80-86-130c16-20 29-32 20-60-12-38 12-68 66-68Z', p.round('#ffc87a', '#d07a30'))}${dot(310, 478, 36, '#f7e0b0')}${dot(310, 478, 30, '#3a1a12')}${box(272, 580, 76, 15, '#4a2416', ' rx="5"')}${times(6, (i) => line(`M${301 + i * 3.6} 66V586`, '#fff6e0', 1.3))}</g>` +
      plant(500, 560, 170, ['#2f8f5c', '#48b070']) +
      shape('M450 550h100l-14 110h-72Z', '#3f6fa8') +
      box(442, 540, 116, 22, '#4f80bc', ' rx="5"') +
      each(
        [
          [120, 330, 1],
          [190, 390, 0.8],
          [96, 440, 0.7],
        ],
        (x, y, s) =>
          `<g transform="translate(${x} ${y}) scale(${s})">${oval(0, 0, 14, 10, '#fff', ' transform="rotate(-20)"')}${line('M12-4v-52q18 4 20 24', '#fff', 5)}</g>`,
      ),
  },
  piano: {
    size: 'wide',
    topic: 'music',
    fa: 'همان قطعه‌ای که کلاس سوم از آن متنفر بودم. حالا هر شب می‌زنمش.',
    en: 'The piece I hated in third grade. Now I play it every night.',
    // White keys are 46 wide on a step of 48, and the 2 unit gaps show the box beneath. A black
    // key starts at i * 48 + 33 and is 28 wide, so its middle, i * 48 + 47, sits on the gap after
    // white key i. The list skips 2, 6, 9 and 13 to give the usual groups of two and three, and
    // must be painted after the white keys it overlaps. Lit keys reach y 492, but the dark strip
    // at 486 hides the extra length. On the sheet music, s * 134 moves everything to the second
    // page, matching 314 - 180.
    draw: (p, r) =>
      box(0, 0, 750, 500, p.down('#2a1848', '#5a2c5c')) +
      bokeh(r, 20, ['#ffb45c', '#ff8a9c', '#ffe08a'], 750, 0, 260) +
      dot(590, 70, 320, p.glow('#ffd98a', 0.8)) +
      shape('M520 90l30-80h80l30 80Z', '#ffcf7a') +
      box(584, 90, 12, 130, '#8a5a2c') +
      shape('M0 230h750v70H0Z', '#1a0e2c') +
      line('M0 234h750', '#7a4a70', 4) +
      `<g transform="rotate(-3 300 150)">${box(180, 60, 130, 170, '#fffaf0', ' rx="3"')}${box(314, 60, 130, 170, '#f7ecd8', ' rx="3"')}${times(2, (s) => times(4, (i) => times(4, (k) => line(`M${194 + s * 134} ${82 + i * 36 + k * 5}h102`, '#8a7a94', 1.2)) + times(5, (k) => oval(204 + s * 134 + k * 20, 84 + i * 36 + r.whole(0, 14), 4.5, 3.5, '#2a1a2e'))))}</g>` +
      box(0, 300, 750, 200, '#fff') +
      box(0, 300, 750, 16, '#c2385e') +
      times(
        16,
        (i) =>
          box(i * 48, 316, 46, 170, p.down('#fffdf8', '#e4d8e8'), ' rx="5"') +
          (i === 4 || i === 8 || i === 11 ? box(i * 48, 316, 46, 176, '#ffdfa8', ' rx="5"') : ''),
      ) +
      each(
        [[0], [1], [3], [4], [5], [7], [8], [10], [11], [12], [14]],
        (i) => box(i * 48 + 33, 316, 28, 104, '#1a0f2e', ' rx="4"') + box(i * 48 + 38, 318, 9, 90, '#4a3a64', ' rx="4"'),
      ) +
      box(0, 486, 750, 14, '#1a0e2c'),
  },
  daf: {
    size: 'square',
    topic: 'music',
    fa: 'دف تازه‌ام رسید. از همین‌جا از ساکنان طبقهٔ سوم عذر می‌خواهم.',
    en: 'My new frame drum is here. Apologies in advance to the third floor.',
    // The border is six nested squares inset by 22 more each time, with sides shrinking by 44 to
    // stay centred: the first spans 20 to 580 and the last 130 to 470. Colours and widths are
    // looked up by i, so both arrays need as many entries as there are squares. The drum, 212 in
    // radius, later covers the innermost square except near its corners. Petals and motifs turn by
    // 360 divided by their count, and those counts are even so that alternating colours still
    // differ where the circle closes. The 24 rings sit 206 from the centre, on the rim between 200
    // and 212.
    draw: (p, _r) =>
      box(0, 0, 600, 600, '#8a1f38') +
      times(
        6,
        (i) =>
          `<g fill="none" stroke="${['#f0c070', '#1f5f78', '#f7e2b8', '#c2385e', '#f0c070', '#1f3f68'][i]}" stroke-width="${[8, 20, 5, 18, 5, 14][i]}"><path d="M${20 + i * 22} ${20 + i * 22}h${560 - i * 44}v${560 - i * 44}H${20 + i * 22}Z"/></g>`,
      ) +
      each(
        [
          [80, 80],
          [520, 80],
          [80, 520],
          [520, 520],
        ],
        (x, y) =>
          times(8, (i) => oval(x, y - 22, 9, 17, i % 2 ? '#f0c070' : '#f7e2b8', ` transform="rotate(${i * 45} ${x} ${y})"`)) +
          dot(x, y, 12, '#c2385e'),
      ) +
      shadow(314, 324, 214, 208, 0.55) +
      dot(300, 300, 212, '#6b3420') +
      dot(300, 300, 200, '#a8602c') +
      dot(300, 300, 190, p.round('#fff2d8', '#e8c898')) +
      dot(300, 300, 120, '#d09a5c', faint(0.25)) +
      times(
        16,
        (i) =>
          `<g transform="rotate(${i * 22.5} 300 300)">${shape('M300 190q16 26 0 52-16-26 0-52Z', i % 2 ? '#c2385e' : '#1f5f78', faint(0.85))}${dot(300, 178, 4, '#c2385e')}</g>`,
      ) +
      dot(300, 300, 22, '#c2385e') +
      dot(300, 300, 12, '#f7e2b8') +
      times(
        24,
        (i) =>
          `<g transform="rotate(${i * 15} 300 300)"><circle cx="300" cy="94" r="6.500" fill="none" stroke="#f0d8a0" stroke-width="3"/></g>`,
      ) +
      line('M156 224a170 170 0 0 1 86-82', '#fff', 13, ' stroke-linecap="round" opacity=".55"'),
  },
  gamepad: {
    size: 'square',
    topic: 'games',
    fa: 'یک دست دیگر، بعد می‌خوابیم. (ساعت: ۳:۴۰)',
    en: 'One more round, then sleep. (It’s 3:40.)',
    // For each row the four outline symbols are built in an array and sign picks one, so it must
    // be 0 to 3. In these paths a hyphen before an interpolated value serves as both separator and
    // minus sign, which means s has to be positive. The controller is laid out level and tilted as
    // a group. Both bars of the direction pad centre on (179, 275), and the four buttons sit 34
    // from (422, 274), so neighbours are about 48 apart and their 16 unit radii never touch.
    draw: (p, _r) =>
      box(0, 0, 600, 600, p.round('#5a2aa8', '#160c40')) +
      dot(120, 140, 240, p.glow('#ff4fa8', 0.6)) +
      dot(500, 470, 280, p.glow('#3fb0ff', 0.6)) +
      each(
        [
          [80, 90, 26, 0],
          [510, 110, 34, 1],
          [90, 480, 30, 2],
          [480, 530, 22, 3],
        ],
        (x, y, s, sign) =>
          [
            `<circle cx="${x}" cy="${y}" r="${s}" fill="none" stroke="#ff7ab8" stroke-width="7"/>`,
            line(`M${x - s} ${y}h${s * 2}M${x} ${y - s}v${s * 2}`, '#6fd8ff', 8, ' stroke-linecap="round"'),
            line(
              `M${x} ${y + s}l${-s} ${-s}q0-${s * 0.7} ${s * 0.5}-${s * 0.7} ${s * 0.4} 0 ${s * 0.5} ${s * 0.5} ${s * 0.1}-${s * 0.5} ${s * 0.5}-${s * 0.5} ${s * 0.5} 0 ${s * 0.5} ${s * 0.7}Z`,
              '#8ff0a8',
              7,
              ' stroke-linejoin="round"',
            ),
            line(`M${x} ${y - s}l${s} ${s}-${s} ${s}-${s}-${s}Z`, '#ffd25e', 7, ' stroke-linejoin="round"'),
          ][sign],
      ) +
      `<g transform="rotate(-12 300 310)">${shadow(306, 360, 210, 110, 0.6)}${shape('M180 190q120-26 240 0 60 10 84 110 26 116-22 138-46 14-96-70-14-22-40-22H254q-26 0-40 22-50 84-96 70-48-22-22-138 24-100 84-110Z', p.down('#fdfaff', '#b8b0dc'))}${shape('M180 190q120-26 240 0l-14 60q-106-16-212 0Z', '#1a0f2e', faint(0.07))}${box(168, 242, 22, 66, '#2f2850', ' rx="5"')}${box(146, 264, 66, 22, '#2f2850', ' rx="5"')}${each(
        [
          [422, 240, '#ffcf5a'],
          [422, 308, '#5fc88a'],
          [388, 274, '#5fa8ff'],
          [456, 274, '#f4426e'],
        ],
        (x, y, c) => dot(x, y + 3, 17, '#1a0f2e', faint(0.25)) + dot(x, y, 16, c) + dot(x - 5, y - 5, 4.5, '#fff', faint(0.7)),
      )}${each(
        [
          [240, 330],
          [360, 330],
        ],
        (x, y) => dot(x, y, 36, '#8a80b8') + dot(x, y, 28, p.round('#4f4678', '#1f1840')),
      )}${box(272, 222, 56, 34, '#3a3264', ' rx="8"')}${dot(300, 288, 11, '#8f6aff')}</g>`,
  },
  camera: {
    size: 'square',
    topic: 'photo',
    fa: 'دوربین پدربزرگ هنوز کار می‌کند. یک عکس از خودش هم داخلش بود.',
    en: 'Grandpa’s camera still works. There was a photo of him inside.',
    // Each print is laid out around its own centre and rotated about that same point, so changing
    // t does not shift it. The land outline closes exactly on the picture window: its steps 44 +
    // 34 + 22 + 36 add up to the window's width of 136. The window ends at y + 50 and the card at
    // y + 96, which leaves the deep lower margin. On the camera, the grain dots are scattered over
    // the whole leather band and the lens rings, painted later from largest to smallest, cover
    // those in the middle.
    draw: (p, r) =>
      planks(p, 600, 600, ['#e0a878', '#b87448'], '#8a4f2c') +
      each(
        [
          [150, 170, -14, '#8fd0f0', '#4f9a74'],
          [430, 130, 9, '#ffb48a', '#7a3f80'],
          [470, 450, 17, '#2a2a70', '#f0c070'],
        ],
        (x, y, t, sky, land) =>
          `<g transform="rotate(${t} ${x} ${y})">${box(x - 76, y - 84, 160, 188, '#1a0f2e', ' opacity=".3" filter="url(#soft)"')}${box(x - 80, y - 92, 160, 188, '#fffdf8', ' rx="3"')}${box(x - 68, y - 80, 136, 130, sky)}${dot(x + 30, y - 46, 16, '#fff6d8')}${shape(`M${x - 68} ${y + 50}v-40l44-44 34 34 22-20 36 34v36Z`, land)}</g>`,
      ) +
      `<g transform="rotate(-8 280 360)">${shadow(290, 440, 180, 50, 0.5)}${box(110, 262, 350, 210, '#3a2c38', ' rx="24"')}${box(110, 314, 350, 108, '#8a4a34')}${times(40, () => dot(r.whole(120, 450), r.whole(322, 414), 2, '#5a2c1c', faint(0.6)))}${shape('M210 262l16-44h112l16 44Z', '#d8d0dc')}${box(110, 262, 350, 52, '#e4dce8', ' rx="18"')}${box(250, 228, 64, 24, '#2a2038', ' rx="4"')}${box(136, 242, 44, 22, '#c8bccc', ' rx="5"')}${dot(420, 256, 18, '#c8bccc')}${dot(430, 288, 9, '#f4426e')}${dot(284, 370, 92, '#cfc6d4')}${dot(284, 370, 78, '#241c34')}${dot(284, 370, 58, p.round('#6a8af0', '#1a1444'))}${dot(284, 370, 32, '#120c30')}${dot(262, 346, 14, '#fff', faint(0.8))}${dot(304, 392, 7, '#ff9ad0', faint(0.7))}</g>`,
  },
  easel: {
    size: 'portrait',
    topic: 'art',
    fa: 'قرار بود دریا باشد. حالا هر چه هست، دوستش دارم.',
    en: 'It was meant to be the sea. Whatever it is now, I love it.',
    // The legs are painted first so that the ledge and canvas hide their middle parts. The painted
    // area, 120 to 480 across, leaves a 14 unit white margin inside the canvas. No clipping is
    // used, so stroke ranges keep the paint in place: a sky stroke starts at 400 at most, runs 70
    // and has a cap of 5.5, reaching 475.5. Brushes turn about their own point at y 560, the jar's
    // mouth, so they fan out while their feet stay put; the handles reach only 6 below it.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#fff2dc', '#f4d0b0')) +
      shape('M0 90l330-90h120L0 240Z', '#fff', faint(0.6)) +
      box(0, 630, 600, 120, '#c88a5c') +
      line('M0 672h600M0 712h600', '#8a5434', 3, faint(0.4)) +
      shadow(300, 690, 190, 18, 0.4) +
      line('M300 50v560M190 130L120 690M410 130l70 560', '#8a5230', 17, ' stroke-linecap="round"') +
      box(110, 500, 380, 20, '#a8683c', ' rx="5"') +
      box(112, 132, 380, 372, '#1a0f2e', ' opacity=".22" filter="url(#soft)"') +
      box(106, 122, 388, 380, '#fffdf8') +
      box(120, 136, 360, 352, p.down('#ff9a7a', '#ffcf8a', '#5fb8d0', '#2a6aa8')) +
      dot(300, 260, 50, '#fff2b8') +
      times(46, () => {
        // Sea strokes start between y 300 and 470, so the highest can cross the foot of the sun,
        // which reaches 310. The lower limit leaves room for the stroke's width and sag: 470 plus
        // half of 13, plus the 6 that a control point 12 lower adds to the curve, is 482.5, still
        // above the painted edge at 488.
        const y = r.whole(300, 470)
        return line(
          `M${r.whole(130, 400)} ${y}q${r.whole(14, 34)} ${r.whole(-12, 12)} ${r.whole(40, 74)} 0`,
          r.pick(['#fff', '#8fe0f0', '#1f4f90', '#ffb08a', '#4fa8d8', '#ff8fb0']),
          r.whole(6, 13),
          ' stroke-linecap="round" opacity=".75"',
        )
      }) +
      times(16, () =>
        line(
          `M${r.whole(130, 400)} ${r.whole(146, 240)}q30 ${r.whole(-10, 10)} 70 0`,
          r.pick(['#fff', '#ffe0b0', '#f4628c']),
          11,
          ' stroke-linecap="round" opacity=".6"',
        ),
      ) +
      `<g transform="translate(440 620) rotate(-10)">${shadow(4, 16, 110, 50, 0.4)}${shape('M-110 0q0-62 110-62t110 54q0 34-46 30-30-4-34 16t-44 20Q-110 58-110 0Z', '#d8985c')}${each(
        [
          [-70, -10, '#f4426e'],
          [-30, -34, '#ffcf5a'],
          [20, -40, '#5fc8b8'],
          [66, -22, '#5f7af0'],
          [-58, 26, '#fff'],
        ],
        (x, y, c) => oval(x, y, 19, 13, c) + oval(x - 5, y - 4, 6, 3.5, '#fff', faint(0.5)),
      )}</g>` +
      shape('M62 560h90l-10 110H72Z', '#5f9ac8') +
      each(
        [
          [80, -14, '#f4426e'],
          [100, -4, '#ffcf5a'],
          [118, 6, '#3fa05c'],
          [134, 15, '#8a5ad0'],
        ],
        (x, t, c) =>
          `<g transform="rotate(${t} ${x} 560)">${box(x - 4, 450, 8, 116, '#c98a4c')}${shape(`M${x - 7} 452q7-44 14 0Z`, c)}</g>`,
      ),
  },
  yarn: {
    size: 'square',
    topic: 'craft',
    fa: 'شال‌گردن بود، شد پتو. گربه راضی است.',
    en: 'It was going to be a scarf. It’s a blanket now. The cat approves.',
    // Stitches are 30 wide on a step of 30, so neighbouring V shapes meet, and row % 4 repeats the
    // stripe colours every four rows. The blanket starts at x -40 and runs beyond 600 so that its
    // edges stay out of view at the sides after the 6 degree turn. Strand positions on the balls
    // are fractions of s, so they follow the ball's size, but the stroke stays 4 wide: at s = 118
    // the first set starts 108.6 left of centre. The faint pink disc is painted over the needles
    // to make them look sunk into the wool.
    draw: (p, r) =>
      `${box(0, 0, 600, 600, p.down('#b8e0dc', '#7fc0c4'))}<g transform="rotate(-6 300 480)">${box(-40, 400, 700, 260, '#f4e0c8')}${times(12, (row) => times(24, (i) => shape(`M${-40 + i * 30} ${404 + row * 22}q8 18 15 20 7-2 15-20l-3-4q-8 12-12 13-4-1-12-13Z`, ['#f4426e', '#fff4e4', '#fff4e4', '#3f8fa8'][row % 4])))}</g>${each(
        [
          [170, 270, 118, '#ff8a9c', '#d0486a'],
          [410, 330, 96, '#ffd26a', '#e09a2c'],
          [400, 150, 76, '#8fa8f4', '#4f62c0'],
        ],
        (x, y, s, light, deep) =>
          shadow(x + 8, y + s * 0.9, s, s * 0.2, 0.45) +
          dot(x, y, s, p.round(light, deep)) +
          times(
            7,
            (i) =>
              `<path d="M${x - s * 0.92} ${y - s * 0.3 + i * s * 0.1}q${s * 0.9} ${-s * 0.7 + i * s * 0.16} ${s * 1.84} ${i * s * 0.07}" fill="none" stroke="${i % 2 ? '#fff' : deep}" stroke-width="4" opacity=".5"/>`,
          ) +
          times(
            4,
            (i) =>
              `<path d="M${x - s * 0.4 + i * s * 0.22} ${y - s * 0.86}q${s * 0.5} ${s * 0.8} ${-s * 0.1} ${s * 1.7}" fill="none" stroke="${deep}" stroke-width="4" opacity=".45"/>`,
          ),
      )}${line('M250 350q60 70 130 40t140 60-60 90', '#e8607a', 7, ' stroke-linecap="round"')}${each([[-34], [28]], (t) => `<g transform="rotate(${t} 170 250)">${box(164, 40, 11, 330, '#b8783c', ' rx="5"')}${dot(169, 42, 13, '#7a4a22')}</g>`)}${dot(170, 270, 60, '#ff8a9c', faint(0.5))}${dot(r.whole(0, 1), 0, 0, '#fff')}`,
  },
  dog: {
    size: 'square',
    topic: 'pets',
    fa: 'گفتم «پارک؟» و این قیافه را گرفت.',
    en: 'I said “park?” and got this face.',
    // The collar is painted over the body and before the head, so the chin overlaps it. The head
    // is a group tilted 9 degrees about (300, 300), and within it the ears, eyes and brows mirror
    // each other about x 300: a left point at 180 has its partner at 420. Change one side and the
    // other needs the same change. The eye glints break that symmetry on purpose of the light:
    // both sit 6 to the left of their pupils. The mouth line follows the tongue so that it stays
    // visible across it.
    draw: (p, r) =>
      box(0, 0, 600, 600, p.down('#8fd8f4', '#d8f4e0')) +
      cloud(40, 90, 1.7) +
      cloud(410, 60, 1.5) +
      shape('M0 470q150-50 310-10t290-20v160H0Z', '#6fc07a') +
      times(30, () => dot(r.whole(0, 600), r.whole(480, 600), r.whole(4, 8), r.pick(['#fff', '#ffe08a', '#ff9ab4']))) +
      shape('M150 600q-6-150 70-190h160q76 40 70 190Z', '#e8a860') +
      shape('M220 600q0-130 80-150 80 20 80 150Z', '#fff4e4') +
      shape('M198 414q102 56 204 0l6 30q-108 58-216 0Z', '#f4426e') +
      dot(300, 478, 22, GOLD) +
      dot(300, 478, 12, '#e8a02c') +
      `<g transform="rotate(9 300 300)">${shape('M164 300c-10-120 40-190 136-190s146 70 136 190c-6 96-60 144-136 144s-130-48-136-144Z', p.round('#f7c07a', '#d08a44'))}${shape('M300 112c26 0 34 60 36 110 40 10 68 50 60 106-8 74-48 112-96 112s-88-38-96-112c-8-56 20-96 60-106 2-50 10-110 36-110Z', '#fff8ee')}${shape('M180 150c-60-30-110 10-112 90-2 70 30 110 60 96 40-20 40-90 62-140Z', '#a8602c')}${shape('M420 150c60-30 110 10 112 90 2 70-30 110-60 96-40-20-40-90-62-140Z', '#a8602c')}${dot(234, 268, 21, '#2a1a2e')}${dot(366, 268, 21, '#2a1a2e')}${dot(228, 260, 7, '#fff')}${dot(360, 260, 7, '#fff')}${line('M212 226q18-14 38-4M350 222q20-10 38 4', '#a8602c', 9, ' stroke-linecap="round"')}${shape('M262 318q38-22 76 0-4 34-38 36-34-2-38-36Z', '#2a1a2e')}${oval(286, 322, 11, 6, '#fff', faint(0.45))}${shape('M270 376q30 14 60 0 6 62-30 64t-30-64Z', '#ff7a8e')}${line('M300 386v30', '#d0486a', 4)}${line('M300 354v18q-26 26-56 2M300 372q26 26 56 2', '#2a1a2e', 7, ' stroke-linecap="round"')}</g>`,
  },
  kitten: {
    size: 'portrait',
    topic: 'pets',
    fa: 'اسباب‌بازی سیصد هزار تومانی را نگاه هم نکرد. جعبه‌اش اما...',
    en: 'Didn’t even look at the expensive toy. The box, though…',
    // Depth comes from the order: flaps and dark opening, then the kitten, then the front of the
    // box, then the paws. The kitten's body continues to y 510, but the front panel starts at 480
    // and hides the rest. Paws run from 448 to 526 so that they straddle that edge and appear to
    // hang over it; painted any earlier they would be cut off. The shaded strip narrows by 3 on
    // each side over 30 units to follow the panel, which narrows by 20 over 220.
    draw: (p, _r) =>
      box(0, 0, 600, 750, p.down('#c8b4f0', '#9a84d8')) +
      dot(300, 330, 270, '#fff', faint(0.14)) +
      box(0, 600, 600, 150, '#7a5ab8') +
      shadow(300, 690, 230, 24, 0.5) +
      shape('M120 440l-80-70 100-20 60 60ZM480 440l80-70-100-20-60 60Z', '#c98a50') +
      box(120, 430, 360, 60, '#7a4a28') +
      `<g transform="translate(300 380)">${shape('M-110 130q-10-110 40-150h140q50 40 40 150Z', '#5a5470')}${shape('M-112-60l-14-120q4-16 20-4l70 52h72l70-52q16-12 20 4l-14 120c16 90-40 130-112 130S-128 30-112-60Z', p.round('#7a7494', '#4a4460'))}${shape('M-104-110l-8-54 46 36ZM104-110l8-54-46 36Z', '#ffb0c0')}${shape('M-30-128h16l-4 44ZM14-128h16l-12 44ZM-6-130h12l-6 54Z', '#3a3450')}${each([[-52], [52]], (x) => oval(x, -28, 28, 31, '#d8f08a') + oval(x, -28, 14, 26, '#1a0f2e') + dot(x - 7, -40, 7, '#fff'))}${oval(0, 24, 38, 26, '#fff8f4')}${shape('M-12 8h24l-12 13Z', '#ff8aa0')}${line('M0 20v9q-10 13-22 4M0 29q10 13 22 4', '#2a1a2e', 4.5, ' stroke-linecap="round"')}${line('M-44 16l-72-10M-44 26l-70 10M44 16l72-10M44 26l70 10', '#fff', 3, faint(0.8))}</g>` +
      shape('M110 480h380l-20 220H130Z', p.across('#e8b478', '#c08248')) +
      shape('M110 480h380l-3 30H113Z', '#1a0f2e', faint(0.12)) +
      each(
        [[226], [374]],
        (x) =>
          shape(`M${x - 34} 474q0-26 34-26t34 26v30q-8 22-34 22t-34-22Z`, '#fff8f4') +
          line(`M${x - 10} 506v16M${x + 10} 506v16`, '#c8b8c4', 4, ' stroke-linecap="round"'),
      ) +
      line('M300 530v170', '#a8683c', 24, faint(0.4)) +
      `<g transform="translate(400 610)" stroke="#7a4a28" stroke-width="6" fill="none" stroke-linecap="round" stroke-linejoin="round"><path d="M-20 30V-24M-34-10l14-16 14 16M24 30V-24M10-10l14-16 14 16M-36 42h76"/></g>`,
  },
  budgies: {
    size: 'square',
    topic: 'pets',
    fa: 'از صبح قهرند. سر یک دانهٔ ارزن.',
    en: 'They haven’t spoken since morning. Over one millet seed.',
    // The bird is drawn facing right, and scale(-m 1) flips it when m is 1. The left bird
    // therefore looks left and the right one, with m = -1, looks right, which puts them back to
    // back. Local feet at y 146 to 164 land at 476 to 494 after the translate of 330, on top of
    // the branch, so the branch has to be painted first. Throat spots rise slightly away from dx
    // 30: the one at 48 sits at -46 - 18 * 0.2 = -49.6.
    draw: (p, _r) =>
      box(0, 0, 600, 600, p.round('#ffe08a', '#ffa86a')) +
      times(7, (i) => leaf(40 + i * 90, 60 + (i % 2) * 30, 150 + i * 12, 110, i % 2 ? '#5fae6a' : '#3f9060')) +
      line('M-20 470q320 40 640-10', '#8a5230', 26, ' stroke-linecap="round"') +
      line('M-20 464q320 40 640-10', '#b87848', 7, faint(0.7)) +
      leaf(90, 470, -30, 70, '#4fa060') +
      leaf(520, 466, 40, 70, '#4fa060') +
      each(
        [
          [196, '#6fd07a', '#3f9a58', '#fff27a', 1],
          [404, '#6fb8f4', '#3f7fd0', '#fff', -1],
        ],
        (x, body, deep, face, m) =>
          `<g transform="translate(${x} 330) scale(${-m} 1)">${shape('M-16 120l-64 170 46-10 50-140Z', deep)}${shape('M0-150c60 0 84 46 80 110 6 90-10 190-74 190S-78 60-70-40c-4-64 14-110 70-110Z', p.round(body, deep))}${shape('M0-150c60 0 84 46 80 96-26 24-84 34-148 2-2-60 16-98 68-98Z', face)}${times(5, (i) => line(`M${-62 + i * 4} ${-96 + i * 15}q24-10 44 0`, '#2a1a2e', 4, faint(0.5)))}${shape('M-66-20c-30 60-24 130 20 168 34-40 44-120 10-176Z', deep)}${times(5, (i) => line(`M${-62 + i * 3} ${10 + i * 24}q20 12 42 0`, '#fff', 4, faint(0.5)))}${dot(34, -88, 12, '#1a0f2e')}${dot(37, -92, 4, '#fff')}${line('M20-106q14-12 30-4', '#1a0f2e', 5, ' stroke-linecap="round"')}${shape('M62-80q30 2 22 38-16-6-26-22Z', '#f0a03c')}${each([[30], [48], [16]], (dx) => dot(dx, -46 + Math.abs(dx - 30) * -0.2, 5, deep))}${line('M-8 146v18M16 148v16', '#c27a5c', 10, ' stroke-linecap="round"')}</g>`,
      ),
  },
  sneakers: {
    size: 'square',
    topic: 'autumn',
    fa: 'صدای برگ زیر پا، بهترین آهنگ پاییز است.',
    en: 'Leaves under your shoes: the best song of autumn.',
    // Leaves are laid one after another, so later ones cover earlier ones and their shadows, which
    // builds up the pile. The shoes are painted over the finished pile, turned 9 degrees in
    // opposite directions about their own x, and stand 94 either side of the middle. The last lace
    // pair starts at 312 + 4 * 44 = 488 and ends at 510, before the trouser leg begins at 560.
    draw: (_p, r) =>
      box(0, 0, 600, 600, '#7a5a6c') +
      times(150, () => {
        // Position, turn and size are drawn once and kept, because the leaf and its shadow must
        // share them. Calling r separately for each would give the shadow a different shape and
        // place from the leaf that casts it.
        const x = r.whole(0, 600)
        const y = r.whole(0, 600)
        const t = r.whole(0, 360)
        // The shadow is the same leaf in a dark colour, moved 3 right and 5 down. Its opacity is
        // spliced in before the closing of the tag, and replace with a string pattern changes only
        // the first match. This relies on leaf returning a single self-closing element: with
        // several, the others would stay opaque.
        const s = r.whole(50, 90)
        return (
          leaf(x + 3, y + 5, t, s, '#2a1a2e').replace('/>', ' opacity=".2"/>') +
          leaf(x, y, t, s, r.pick(['#f0a03c', '#e0682c', '#c83a34', '#ffcf5a', '#a8502c', '#f47a4c']))
        )
      }) +
      each(
        [
          [206, -9],
          [394, 9],
        ],
        (x, t) =>
          `<g transform="rotate(${t} ${x} 360)">${oval(x + 8, 372, 84, 196, '#1a0f2e', ' opacity=".45" filter="url(#blur)"')}${shape(`M${x - 72} 600V330q-8-150 72-156 80 6 72 156v270Z`, '#fffaf4')}${shape(`M${x - 60} 600V330q-4-134 60-140 64 6 60 140v270Z`, '#3fa8a0')}${shape(`M${x - 54} 262q54-40 108 0-6-62-54-68-48 6-54 68Z`, '#fffaf4')}${shape(`M${x - 34} 290h68v310h-68Z`, '#2a7a7c')}${times(5, (i) => line(`M${x - 38} ${312 + i * 44}l76 22M${x + 38} ${312 + i * 44}l-76 22`, '#fff', 10, ' stroke-linecap="round"'))}${shape(`M${x - 44} 560h88v60h-88Z`, '#34508a')}</g>`,
      ),
  },
  pool: {
    size: 'square',
    topic: 'summer',
    fa: 'برنامهٔ امروز: همین.',
    en: 'Today’s plan: this.',
    // The deck is painted after the ripples, so it cuts them off cleanly at x 60 and y 60. The
    // float is a circle of radius 130 with a stroke of 76, giving a ring from 92 to 168 from its
    // centre. The red segment uses those two radii and covers 30 degrees (168 * sin 30 = 84
    // across), so six copies at 60 degree steps leave equal white gaps. Changing the ring's radius
    // or stroke means recalculating that path. The swimmer comes after the ring so that arms and
    // legs rest on it.
    draw: (p, r) =>
      box(0, 0, 600, 600, p.across('#5fd8e8', '#2fa8d0')) +
      times(46, () => {
        // Ripples may start left of the canvas, at -20, so that the water has no visible starting
        // line; whatever falls on the deck area is covered later.
        const x = r.whole(-20, 600)
        const y = r.whole(-10, 600)
        // One size drives the whole wave, so its proportions hold. The t command mirrors the
        // previous control point, turning the crest into a trough without spelling out a second
        // one. The total width is 1.7s + 1.5s, from 64 at s = 20 to 140.8 at s = 44.
        const s = r.whole(20, 44)
        return `<path d="M${x} ${y}q${s} ${-s * 0.6} ${s * 1.7} 0t${s * 1.5} 0" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".35"/>`
      }) +
      shape('M0 0h600v60H60v540H0Z', '#fff4e0') +
      times(10, (i) => line(`M${60 + i * 60} 0v60M0 ${60 + i * 60}h60`, '#e0c8a8', 3)) +
      line('M60 600V60h540', '#2f8fb4', 9) +
      oval(350, 372, 180, 172, '#0f4f78', ' opacity=".3" filter="url(#blur)"') +
      `<circle cx="330" cy="330" r="130" fill="none" stroke="#fff" stroke-width="76"/>` +
      times(
        6,
        (i) =>
          `<path d="M330 162a168 168 0 0 1 84 22.500l-38 66a92 92 0 0 0-46-12.500Z" fill="#f4426e" transform="rotate(${i * 60} 330 330)"/>`,
      ) +
      `<circle cx="330" cy="330" r="150" fill="none" stroke="#fff" stroke-width="10" opacity=".4"/>` +
      `<g transform="rotate(24 330 330)">${shape('M284 262q46-22 92 0l10 96q-56 22-112 0Z', '#ffcf5a')}${line('M284 276l-86-40M376 276l86-40', '#d99a6c', 28, ' stroke-linecap="round"')}${line('M304 356l-16 144M356 356l16 144', '#d99a6c', 32, ' stroke-linecap="round"')}${dot(330, 214, 42, '#3a1c24')}${dot(330, 222, 34, '#e0a478')}${shape('M298 216h28q0 20-14 20t-14-20ZM334 216h28q0 20-14 20t-14-20Z', '#241a33')}${line('M324 218h12', '#241a33', 4)}${line('M318 244q12 9 24 0', '#a5504a', 4, ' stroke-linecap="round"')}</g>` +
      leaf(540, 560, -30, 150, '#3fa05c') +
      leaf(590, 560, -60, 160, '#67c070'),
  },
  rainywindow: {
    size: 'square',
    topic: 'home',
    fa: 'باران، پتو، لغو همهٔ قرارها.',
    en: 'Rain, a blanket, every plan cancelled.',
    // Lights and raindrops come first so that the window bars pass in front of them. The frame's
    // 20 wide stroke is centred on the canvas edge, so only 10 of it shows at the top and sides.
    // The two curtains mirror each other about x 300: 80 narrowing to 60 on the left matches 520
    // and 540 on the right. The mug's base reaches y 438, just past the sill's top at 436, which
    // makes it stand on the sill. The pot hides the plant's base, and the blanket is last because
    // it is nearest.
    draw: (p, r) =>
      box(0, 0, 600, 600, p.down('#3f5a8a', '#7a8ab0')) +
      bokeh(r, 24, ['#ffd08a', '#ff9a9c', '#fff', '#8fd0f0'], 600, 100, 420) +
      times(46, () => {
        // x and y are kept because a streak and its bead share them: the streak runs down from y
        // and the bead is centred 4 below that start. Each pass takes four values from r, in the
        // order x, y, streak length and bead radius.
        const x = r.whole(30, 570)
        // A streak starting at 420 with the full length of 60 reaches 480, below the glass. That
        // is harmless to the picture because the sill, from 436, and the wall, from 470, are
        // painted over it.
        const y = r.whole(20, 420)
        return (
          line(`M${x} ${y}v${r.whole(14, 60)}`, '#fff', 3, ' stroke-linecap="round" opacity=".4"') +
          dot(x, y + 4, r.whole(3, 6), '#fff', faint(0.5))
        )
      }) +
      line('M0 0h600v440H0ZM300 0v440M0 200h600', '#fff4e8', 20) +
      box(-10, 436, 620, 34, '#fffaf2', ' rx="4"') +
      box(0, 470, 600, 130, '#e8b8a0') +
      shape('M-10 0h90q30 220-20 440H-10ZM610 0h-90q-30 220 20 440h70Z', '#e86a7a', faint(0.94)) +
      line('M30 0q16 220-10 440M570 0q-16 220 10 440', '#a83a54', 6, faint(0.4)) +
      shadow(230, 436, 60, 8, 0.4) +
      shape('M176 350h104v66q-4 22-52 22t-52-22Z', '#ffcf5a') +
      line('M280 366q38 0 32 32t-38 18', '#ffcf5a', 13) +
      oval(228, 350, 52, 12, '#fff2c8') +
      oval(228, 351, 43, 8, '#6b3420') +
      line('M210 330q-14-20 0-40t0-40M240 326q-14-18 0-36t0-34', '#fff', 8, ' stroke-linecap="round" opacity=".5" filter="url(#soft)"') +
      shape('M196 372l16 16 16-16 16 16 16-16v14l-16 16-16-16-16 16-16-16Z', '#f4426e') +
      plant(440, 380, 120, ['#3a8f5c', '#5fb87a']) +
      shape('M396 372h88l-12 66h-64Z', '#7a5ac0') +
      shape('M-10 600v-70q60-50 130-20t150 0 130-10 210 20v80Z', '#f4e0cc') +
      line('M0 560q60-30 130-6t150 0 130-10 190 16', '#d0a890', 5, faint(0.6)),
  },
  metro: {
    size: 'portrait',
    topic: 'city',
    fa: 'پسری در مترو برای مادربزرگش شعر می‌خواند. تا آخر خط ماندم.',
    en: 'A boy on the metro was reading poems to his grandma. I stayed till the last stop.',
    // The passing lights are kept inside the window by their ranges, not by a clip: a streak
    // starting at 420 and 110 long ends at 530, within the edge at 540. Widening either range
    // would let them spill onto the carriage wall. Straps end at y 112, inside the stroke of the
    // handle ring, whose top edge covers 105.5 to 112.5, so the two join without a gap. The riders
    // follow the seat so that they sit in front of it, and the boy's hands follow the book so that
    // they grip its edges.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#e8ecf4', '#b8c4d8')) +
      box(60, 130, 480, 270, '#2a3060', ' rx="24"') +
      times(14, () =>
        box(r.whole(70, 420), r.whole(150, 380), r.whole(60, 110), 6, r.pick(['#ffcf8a', '#7a8cf0', '#ff8fa8']), ' rx="3" opacity=".55"'),
      ) +
      line('M300 130v270', '#e8ecf4', 14) +
      box(0, 60, 600, 12, '#f4b43c') +
      times(
        6,
        (i) =>
          `${line(`M${60 + i * 96} 72v40`, '#f4b43c', 6)}<circle cx="${60 + i * 96}" cy="126" r="17" fill="none" stroke="#fff" stroke-width="7"/>`,
      ) +
      box(0, 500, 600, 110, '#3f7fd0', ' rx="14"') +
      box(0, 610, 600, 50, '#2f62a8') +
      box(0, 660, 600, 90, '#8a94ac') +
      `<g transform="translate(210 500)">${shape('M-70 160q-8-170 70-180 78 10 70 180Z', '#7a4a8a')}${shape('M-54-20q-8-96 54-96t54 96l-16 30h-76Z', '#f4e4d0')}${shape('M-34-48c0 34 14 50 34 50s34-16 34-50-14-40-34-40-34 6-34 40Z', '#f0c8a4')}${shape('M-34-52q4-36 34-38 30 2 34 38-14-20-34-22-20 2-34 22Z', '#d8d4e0')}${line('M-20-42q6-6 12 0M8-42q6-6 12 0', '#2a1a2e', 4, ' stroke-linecap="round"')}${line('M-9-20q9 8 18 0', '#b0485c', 4, ' stroke-linecap="round"')}</g><g transform="translate(356 520)">${shape('M-58 140q-8-140 58-150 66 10 58 150Z', '#ffb43c')}${shape('M-32-52c0 36 14 52 32 52s32-16 32-52-14-38-32-38-32 2-32 38Z', '#e0a478')}${shape('M-36-50c-4-44 14-56 38-56s40 16 34 56c-6-18-12-26-18-28-18 4-36 0-42-4-6 8-10 18-12 32Z', '#2a1a20')}${dot(-13, -44, 4.5, '#2a1a2e')}${dot(11, -44, 4.5, '#2a1a2e')}${oval(0, -20, 7, 5, '#8a2c3c')}${shape('M-50 50q26-14 50 0 24-14 50 0v52q-26-12-50 2-24-14-50-2Z', '#fff')}${line('M0 50v54M-40 62q16-6 30 0M-40 76q16-6 30 0M10 62q16-6 30 0M10 76q16-6 30 0', '#c2385e', 4)}${dot(-50, 78, 12, '#e0a478')}${dot(50, 78, 12, '#e0a478')}</g>`,
  },
}
