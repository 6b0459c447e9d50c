// Food, drinks and tables.
import { box, dot, each, faint, line, oval, shape, times } from '../pen.mjs'
import { bokeh, leaf, planks, plant, shadow, steam } from './things.mjs'

/**
 * Stacks discs from the outside in, because later shapes cover earlier ones: rim at r, glaze at
 * 0.94r, white well at 0.72r. The blue ring at 0.82r lies on the band between the last two. For r
 * = 112 these are 112, about 105, 81 and 92.
 */
const plate = (p, x, y, r, rim = '#dfe8f4') =>
  `${shadow(x + 8, y + 16, r * 1.02, r, 0.4) + dot(x, y, r, rim) + dot(x, y, r * 0.94, p.round('#ffffff', '#e6e2ee')) + dot(x, y, r * 0.72, '#fff')}<circle cx="${x}" cy="${y}" r="${r * 0.82}" fill="none" stroke="#3f7fc0" stroke-width="3" opacity=".45"/>`

/**
 * Scatters n dots over a disc around (x, y). The radius limits the centres, not the edges: radius
 * 55 with sizes up to 9 reaches about 64. The size pair is spread into r.between, so it needs a
 * low and a high bound.
 */
const seeds = (r, x, y, radius, n, tones, size = [4, 7]) =>
  times(n, () => {
    // A full turn in radians, 2π to three decimals.
    const turn = r.between(0, 6.283)
    // The square root spreads the dots evenly by area: r.next() = 0.25 gives half the radius,
    // which encloses a quarter of the disc. Without it the dots would crowd the centre.
    const far = Math.sqrt(r.next()) * radius
    // toFixed yields strings, so sums on these coordinates must come before the rounding; + would
    // join the text instead of adding.
    return dot((x + Math.cos(turn) * far).toFixed(0), (y + Math.sin(turn) * far).toFixed(0), r.between(...size).toFixed(1), r.pick(tones))
  })

/**
 * Paints one ground colour, then lays tiles on it row by row. Math.ceil rounds the counts up, so
 * an area that is no multiple of size is still covered and the last tiles run past its edge. Size
 * 100 on 600 by 600 gives 6 * 6 = 36 tiles.
 */
const tiles = (size, width, height, [a, b, c]) =>
  box(0, 0, width, height, a) +
  times(Math.ceil(width / size) * Math.ceil(height / size), (i) => {
    const x = (i % Math.ceil(width / size)) * size
    // The divisor must be the same column count as in x, or tiles would overlap or leave gaps.
    // With six columns, i = 8 lands at x = 200, y = 100.
    const y = Math.floor(i / Math.ceil(width / size)) * size
    const h = size / 2
    // The diamond stays 8 units clear of the tile's sides: at (0, 0) with size 100 its corners are
    // (50, 8), (92, 50), (50, 92) and (8, 50). A size of 16 would shrink it to a point.
    return `<path d="M${x} ${y}h${size}v${size}H${x}Z" fill="none" stroke="${c}" stroke-width="2" opacity=".4"/>${shape(`M${x + h} ${y + 8}L${x + size - 8} ${y + h}L${x + h} ${y + size - 8}L${x + 8} ${y + h}Z`, b)}${dot(x + h, y + h, size * 0.14, c)}`
  })

/**
 * Each draw returns one string of SVG markup whose layers are joined from back to front, so moving
 * a term changes what hides what. Coordinates are absolute and fit the area painted first: 600 by
 * 600 for square, 600 by 750 for portrait, 750 by 500 for wide. Shadows and steam refer to the
 * filters #blur and #soft by id, so the surrounding SVG has to define them.
 */
export const TABLE = {
  'pomegranate-bowl': {
    size: 'square',
    topic: 'food',
    fa: 'اولین انارهای حیاط. دست‌هایم تا فردا قرمز می‌ماند.',
    en: 'First pomegranates from our yard. My hands will be red till tomorrow.',
    // The 24 diamonds are 15 degrees apart, which closes the circle, and lie 156 to 184 from the
    // centre, inside the 188 bowl face. Fruit rows hold x, y, radius and crown turn; the middle
    // fruit comes last so that it overlaps the other four. In the cut half the seeds reach about
    // 64, within the cream disc of 66.
    draw: (p, r) =>
      tiles(100, 600, 600, ['#1f7f96', '#2a97a8', '#f4e2b0']) +
      shadow(312, 330, 205, 196, 0.5) +
      dot(300, 306, 200, '#f4ead8') +
      dot(300, 306, 188, p.round('#2f5fb0', '#1a3470')) +
      times(24, (i) => `<g transform="rotate(${i * 15} 300 306)">${shape('M300 122l9 16-9 12-9-12Z', '#f4e2b0')}</g>`) +
      each(
        [
          [228, 244, 66, 10],
          [372, 238, 64, 40],
          [230, 376, 66, 70],
          [376, 370, 68, 25],
          [302, 306, 72, 55],
        ],
        (x, y, s, turn) =>
          dot(x + 5, y + 9, s, '#14204a', faint(0.4)) +
          dot(x, y, s, p.round('#ff6a70', '#b01c34')) +
          `<g transform="translate(${x + 6} ${y + 2}) rotate(${turn})">${times(6, (i) => shape('M-8 0L0-27 8 0Z', '#8a1428', ` transform="rotate(${i * 60})"`))}${dot(0, 0, 11, '#5a0c1c')}${dot(0, 0, 6, '#f0b45c')}</g>` +
          line(
            `M${x - s * 0.66} ${y - s * 0.2}q${s * 0.1}-${s * 0.36} ${s * 0.42}-${s * 0.5}`,
            '#ffc0c0',
            9,
            ' stroke-linecap="round" opacity=".7"',
          ),
      ) +
      `<g transform="translate(478 486) rotate(18)">${shadow(6, 10, 78, 74, 0.4)}${dot(0, 0, 76, '#c22a40')}${dot(0, 0, 66, '#ffe9c8')}${seeds(r, 0, 0, 55, 74, ['#d9213c', '#f2415a', '#b0152e'], [6, 9])}${line('M0-62v124M-54-31l108 62M-54 31l108-62', '#ffe9c8', 5)}</g>` +
      seeds(r, 120, 510, 70, 14, ['#d9213c', '#f2415a'], [6, 8]) +
      leaf(90, 120, 60, 70, '#3f9a5c') +
      leaf(104, 116, 110, 60, '#2f7d4c'),
  },
  breakfast: {
    size: 'square',
    topic: 'food',
    fa: 'نان داغ، پنیر، گردو و سبزی. جمعه یعنی همین.',
    en: 'Hot bread, cheese, walnuts and herbs. That’s a Friday.',
    // The cloth stripes are translucent, 25 wide on a 50 step, and look denser where they cross,
    // which makes the check. The cheese is two equal slabs, the darker one shifted by (4, 8) and
    // drawn first so that it shows as an edge. Herb leaves start on the second plate, but their
    // tips may cross its rim.
    draw: (p, r) =>
      box(0, 0, 600, 600, '#c23a4a') +
      times(12, (i) => box(i * 50, 0, 25, 600, '#fff', faint(0.16)) + box(0, i * 50, 600, 25, '#fff', faint(0.16))) +
      `<g transform="rotate(-14 180 210)">${shadow(186, 226, 138, 200, 0.4)}${shape('M60 70q60-60 190-34 60 20 52 150t-30 190q-90 50-190 0-44-90-40-170t18-136Z', p.round('#f7cf8a', '#c98338'))}${seeds(r, 176, 216, 118, 60, ['#a8632a', '#fff0c8', '#e8a860'], [3, 6])}${times(6, (i) => line(`M84 ${90 + i * 50}q90 26 190-4`, '#b87430', 4, faint(0.4)))}</g>` +
      plate(p, 440, 180, 112) +
      `<g transform="rotate(12 440 180)">${box(392, 140, 96, 72, '#d8d4e0', ' rx="8"')}${box(388, 132, 96, 72, '#fffdf8', ' rx="8"')}</g>` +
      each(
        [
          [396, 232],
          [440, 246],
          [484, 228],
        ],
        (x, y) => dot(x, y, 17, '#b07a44') + line(`M${x - 12} ${y}q6-10 12 0t12 0M${x} ${y - 14}v28`, '#7a4a22', 3),
      ) +
      plate(p, 410, 440, 92, '#f0d8a8') +
      times(26, () =>
        leaf(r.whole(370, 450), r.whole(410, 490), r.whole(0, 360), r.whole(34, 54), r.pick(['#3f9a4c', '#5fb860', '#2a7a40'])),
      ) +
      each(
        [
          [380, 470],
          [436, 420],
        ],
        (x, y) => dot(x, y, 15, '#f2486a') + dot(x - 4, y - 4, 5, '#ffc0cc'),
      ) +
      shadow(152, 500, 68, 66, 0.4) +
      dot(146, 490, 66, '#fff') +
      dot(146, 490, 50, '#fff6ee') +
      dot(146, 490, 44, p.round('#f08a3c', '#a83a14')) +
      line('M116 476a34 34 0 0 1 24-20', '#ffd0a0', 6, ' stroke-linecap="round" opacity=".8"'),
  },
  zereshk: {
    size: 'square',
    topic: 'food',
    fa: 'زرشک‌پلوی مامان، بعد از سه ماه خوابگاه. حرفی ندارم.',
    en: 'Mum’s barberry rice after three months of dorm food. No words.',
    // The bed of radius 158 just fills the plate's white well, 0.72 * 220 = 158.4, so a new plate
    // size needs a new bed and grain spread. The red scatter follows the yellow one and its
    // centres stay inside it: 66 plus an offset of about 14 is less than 84.
    draw: (p, r) =>
      planks(p, 600, 600, ['#3f7f8a', '#275a68'], '#153c48') +
      plate(p, 300, 310, 220, '#e8b45c') +
      dot(300, 310, 158, '#fff8e8') +
      times(330, () => {
        const a = r.between(0, 6.283)
        // The same square root as in seeds. Corners land up to 150 out and a grain is about 16
        // from corner to corner, so the outermost reach about 166, past the bed but still on the
        // plate.
        const d = Math.sqrt(r.next()) * 150
        // rotate() repeats the grain's own corner, rounded the same way, so the grain turns where
        // it lies. Without a matching pivot it would swing round the canvas origin, so the
        // position formula must change in both places.
        return box(
          (300 + Math.cos(a) * d).toFixed(0),
          (310 + Math.sin(a) * d).toFixed(0),
          15,
          5,
          r.pick(['#fffdf4', '#f7ecd2', '#fff4d8', '#ffd25e']),
          ` rx="2.500" transform="rotate(${r.whole(0, 180)} ${(300 + Math.cos(a) * d).toFixed(0)} ${(310 + Math.sin(a) * d).toFixed(0)})"`,
        )
      }) +
      seeds(r, 270, 270, 84, 90, ['#ffc02e', '#ffd768', '#f7a81c'], [4, 8]) +
      seeds(r, 258, 262, 66, 70, ['#b8162c', '#d92a40', '#8a0f20'], [5, 8]) +
      `<g transform="rotate(-24 370 380)">${shadow(376, 392, 80, 44, 0.35)}${shape('M300 372q20-50 84-44 62 8 66 46 0 44-66 46-60 0-84-48Z', p.round('#f0a04a', '#a8501c'))}${shape('M444 366l54-10q14-12 20 2 12 4 2 14 0 14-14 8l-58 6Z', '#f7e2c0')}${line('M330 356q30-18 64-12', '#ffd8a0', 7, ' stroke-linecap="round" opacity=".7"')}</g>` +
      each(
        [
          [210, 392, 20],
          [236, 410, 70],
          [190, 366, -20],
        ],
        (x, y, t) => leaf(x, y, t, 46, '#4aa05c'),
      ) +
      `<g transform="rotate(24 540 120)">${box(530, -20, 16, 190, '#d8dcea', ' rx="8"')}${oval(538, 190, 24, 38, '#eef0f8')}</g>`,
  },
  pizza: {
    size: 'square',
    topic: 'food',
    fa: 'نصف برای من، نصف برای من. شماها چه می‌خورید؟',
    en: 'Half for me, and the other half for me. What are you all having?',
    // The discs shrink from 232 to 186, leaving rings of crust and sauce visible. Pale blobs reach
    // 170 + 20 = 190, over the cheese edge but within the sauce at 196. The cuts come last to run
    // over the toppings: four lines give eight slices, and the diagonals from 140 to 460 match the
    // straight cuts' reach of 226.
    draw: (p, r) =>
      planks(p, 600, 600, ['#a8623a', '#6b3620'], '#451f10') +
      shadow(308, 322, 236, 230, 0.5) +
      dot(300, 300, 232, '#c98440') +
      dot(300, 300, 224, p.round('#f4c078', '#d08a3c')) +
      dot(300, 300, 196, '#d9482c') +
      dot(300, 300, 186, p.round('#ffe08a', '#f4b440')) +
      seeds(r, 300, 300, 170, 46, ['#fff2b8', '#ffd768', '#f0a83c'], [8, 20]) +
      each(
        [
          [220, 200],
          [350, 180],
          [420, 290],
          [240, 320],
          [330, 300],
          [190, 390],
          [310, 420],
          [400, 400],
        ],
        (x, y) =>
          dot(x + 2, y + 4, 31, '#8a2414', faint(0.4)) + dot(x, y, 30, '#d63a30') + seeds(r, x, y, 20, 7, ['#f2705c', '#a8241c'], [2, 4]),
      ) +
      each(
        [
          [280, 240],
          [390, 230],
          [200, 280],
          [280, 370],
          [370, 350],
          [250, 440],
        ],
        (x, y) => `<circle cx="${x}" cy="${y}" r="11" fill="none" stroke="#2a2436" stroke-width="7"/>`,
      ) +
      times(12, () => leaf(r.whole(170, 430), r.whole(170, 430), r.whole(0, 360), 38, r.pick(['#3f9a4c', '#5fb860']))) +
      line('M300 74v452M74 300h452M140 140l320 320M460 140L140 460', '#8a3a1c', 4, faint(0.55)),
  },
  cake: {
    size: 'portrait',
    topic: 'friends',
    fa: 'بیست‌وهفت شمع جا نشد، هفت تا گذاشتند.',
    en: 'Twenty-seven candles wouldn’t fit, so they gave me seven.',
    // The upper tier has to follow the lower tier's icing, or that icing would lie across its
    // foot. Candles take the colour at x % 3, so x must be a whole number and moving a candle can
    // recolour it. For y = 334 the stick spans 282 to 338 and the flame 244 to 278, just above it.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#3a1c5c', '#7a2f6e', '#c2566a')) +
      bokeh(r, 26, ['#ffd25e', '#ff8fb0', '#9f8cff', '#fff'], 600, 0, 520) +
      line('M0 40Q150 130 300 60T600 50', '#fff', 3, faint(0.5)) +
      times(10, (i) => shape(`M${i * 62 + 4} ${62 + (i % 3) * 16}h42l-21 48Z`, ['#ff7a8e', '#ffcf5a', '#5fc8b8', '#9f8cff'][i % 4])) +
      box(0, 600, 600, 150, p.down('#fff4ea', '#e8c8c0')) +
      shadow(300, 640, 210, 26, 0.5) +
      oval(300, 626, 216, 28, '#e8ecf8') +
      oval(300, 618, 206, 24, '#fff') +
      shape('M134 470v140q166 44 332 0V470Z', p.across('#ffd0dc', '#e88aa8')) +
      line('M134 548q166 44 332 0', '#fff', 12, faint(0.85)) +
      shape('M184 350v116q116 32 232 0V350Z', p.across('#fff6ee', '#e8cfc8')) +
      oval(300, 470, 166, 34, '#ffe4ec') +
      shape('M134 470a166 34 0 0 0 332 0q0 34-20 34t-22 14-24 6-24 16-28-6-26 12-28-8-28 8-28-10-26 6-24-16-24-4-22-16-4-36Z', '#c2385e') +
      shape('M184 350v116a116 24 0 0 0 232 0V350Z', p.across('#fff6ee', '#e8cfc8')) +
      oval(300, 350, 116, 24, '#fffdf8') +
      shape('M184 350a116 24 0 0 0 232 0q2 30-14 30t-18 14-20 2-20 14-24-6-22 10-24-8-24 4-20-14-20-4-16-42Z', '#e8607a') +
      each(
        [
          [206, 352],
          [236, 342],
          [268, 336],
          [300, 334],
          [332, 336],
          [364, 342],
          [394, 352],
        ],
        (x, y) =>
          dot(x, y - 74, 54, p.glow('#ffe08a', 0.8)) +
          box(x - 5, y - 52, 10, 56, ['#7a8cf0', '#ffcf5a', '#5fc8b8'][x % 3], ' rx="3"') +
          shape(`M${x} ${y - 90}q14 20 0 34-14-14 0-34Z`, '#ffd25e') +
          shape(`M${x} ${y - 76}q7 12 0 19-7-8 0-19Z`, '#fff8d8'),
      ) +
      each(
        [
          [170, 560],
          [235, 580],
          [300, 586],
          [365, 580],
          [430, 560],
        ],
        (x, y) => dot(x, y, 12, '#d9213c') + dot(x - 4, y - 4, 4, '#ffb0bc'),
      ),
  },
  icecream: {
    size: 'portrait',
    topic: 'food',
    fa: 'بستنی زعفرانی یا شاه‌توت؟ دوستی‌مان به جوابت بستگی دارد.',
    en: 'Saffron or mulberry? Our friendship depends on your answer.',
    // Rows hold x, lean, light tone, deep tone and sprinkle colour. Turning about (x, 700), near
    // the cone's tip, by -9 and 9 degrees makes the tops lean apart. The lower scoop spans 238 to
    // 422 and hides the cone's top edge at 400. Sprinkles turn about (x, 270), so they end up away
    // from the x and y they are given.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#8fe0dc', '#4fb8c4')) +
      dot(300, 330, 300, '#fff', faint(0.16)) +
      dot(300, 330, 220, '#fff', faint(0.16)) +
      each(
        [
          [196, -9, '#ffd25e', '#f0a02c', '#3f9a4c'],
          [404, 9, '#b04a8a', '#6e2460', '#ffd0e4'],
        ],
        (x, turn, light, deep, bit) =>
          `<g transform="rotate(${turn} ${x} 700)">${shape(`M${x - 80} 400h160L${x} 730Z`, p.down('#f0b468', '#c07830'))}${times(5, (i) => line(`M${x - 70 + i * 30} 404l${40 - i * 6} ${190 - i * 26}M${x + 70 - i * 30} 404l${-40 + i * 6} ${190 - i * 26}`, '#9a5a20', 3, faint(0.5)))}${dot(x, 330, 92, p.round(light, deep))}${shape(`M${x - 96} 372q14-30 40-12 20-20 38 0 18-22 38 0 20-18 38 2 26-12 34 12-10 40-94 42t-94-44Z`, deep)}${dot(x, 222, 72, p.round(light, deep))}${shape(`M${x - 74} 256q12-24 34-10 16-16 34 0 18-18 36 0 30-14 42 10-12 30-70 32t-76-32Z`, deep)}${times(16, () => box(x + r.whole(-60, 50), r.whole(180, 360), 13, 6, bit, ` rx="3" transform="rotate(${r.whole(0, 180)} ${x} 270)"`))}${line(`M${x - 44} 196q10-22 32-28`, '#fff', 9, ' stroke-linecap="round" opacity=".6"')}</g>`,
      ),
  },
  lemonade: {
    size: 'portrait',
    topic: 'food',
    fa: 'گرم‌ترین روز سال، خنک‌ترین لیوان شهر.',
    en: 'Hottest day of the year, coldest glass in town.',
    // The straw is one path drawn twice, 16 wide in pink and then 5 wide in white dashes, so a new
    // course must be set in both lines. Ice cubes turn about their own centre because their boxes
    // start 32 up and left of (x, y). The slice is drawn round (0, 0), eight segments 45 degrees
    // apart, and its group moves it to the rim.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#ffe48a', '#ffb85c')) +
      dot(470, 130, 240, p.glow('#fffbe0', 1)) +
      box(0, 590, 600, 160, p.down('#fff8ea', '#f0d8b0')) +
      shadow(320, 650, 150, 22, 0.35) +
      shape('M196 210h208l-26 430q-78 22-156 0Z', '#ffffff', faint(0.45)) +
      shape('M204 290h192l-20 338q-76 20-152 0Z', p.down('#fff0a0', '#f7c83c')) +
      each(
        [
          [256, 350, 14],
          [336, 410, -20],
          [264, 480, 30],
          [330, 540, 8],
        ],
        (x, y, t) => box(x - 32, y - 32, 64, 64, '#fff', ` rx="12" opacity=".55" transform="rotate(${t} ${x} ${y})"`),
      ) +
      times(10, () => leaf(r.whole(230, 370), r.whole(330, 560), r.whole(0, 360), 48, r.pick(['#3fa05c', '#67c070']))) +
      line('M330 560L396 110l60-26', '#f4426e', 16, ' stroke-linecap="round" stroke-linejoin="round"') +
      line('M330 560L396 110l60-26', '#fff', 5, ' stroke-dasharray="14 18" opacity=".8"') +
      `<g transform="translate(206 216)">${dot(0, 0, 74, '#f7c02c')}${dot(0, 0, 65, '#fffbe0')}${times(8, (i) => shape('M0-8L18-54q-18-10-36 0Z', '#ffe05a', ` transform="rotate(${i * 45})"`))}</g>` +
      line('M222 250l16 350', '#fff', 10, ' stroke-linecap="round" opacity=".6"') +
      each(
        [
          [96, 620, 46],
          [500, 630, 52],
        ],
        (x, y, s) =>
          shadow(x, y + s, s, 10, 0.3) +
          oval(x, y, s * 1.2, s, p.round('#ffe66a', '#e8a81c')) +
          leaf(x + s, y - s * 0.4, 50, 54, '#3fa05c'),
      ),
  },
  market: {
    size: 'wide',
    topic: 'food',
    fa: 'بازار تره‌بار، ساعت هفت صبح. رنگ‌ها را ببینید!',
    en: 'The fruit market at seven in the morning. Look at those colours!',
    // Eleven awning strips of 70 run from -10 to 760, so both edges are covered. Stall rows hold
    // deep tone, light tone, fruit radius and stall index. Fruit is drawn before its crate, whose
    // front hides whatever reaches below y = 372.
    draw: (p, r) =>
      box(0, 0, 750, 500, '#4a2a3c') +
      times(11, (i) => shape(`M${i * 70 - 10} 0h70v76q-35 34-70 0Z`, i % 2 ? '#fff4e4' : '#3fa08a')) +
      dot(380, 110, 260, p.glow('#ffdf9a', 0.55)) +
      each(
        [
          ['#f08a2c', '#ffb45c', 26, 0],
          ['#d92a40', '#ff7a80', 22, 1],
          ['#7fb83c', '#b4dc6a', 25, 2],
          ['#7a3a9a', '#b07ad0', 18, 3],
          ['#f4c02c', '#ffe480', 24, 4],
        ],
        (deep, light, s, i) => {
          // Five stalls of 150 fill the 750 width; index 4 starts at 600.
          const x = i * 150
          return (
            times(36, (k) => {
              // Drops both ends of the top row to round off the heap. k goes on counting, so the
              // other places don't shift.
              if (k === 0 || k === 5) return ''
              const row = Math.floor(k / 6)
              // Odd rows move right by about half the 25 step, so pieces rest in the gaps of the
              // row above. The last piece of such a row sits at x + 14 + 125 + 12 = x + 151, just
              // over the stall's edge.
              const fx = x + 14 + (k % 6) * 25 + (row % 2) * 12
              // Rows are 32 apart, less than the smallest diameter of 36, so a lower row overlaps
              // the one above.
              const fy = 190 + row * 32
              return dot(fx, fy + 3, s, '#1a0f2e', faint(0.18)) + dot(fx, fy, s, p.round(light, deep))
            }) +
            box(x + 3, 372, 144, 130, '#b0743c') +
            box(x + 3, 372, 144, 18, '#d09858') +
            box(x + 3, 420, 144, 6, '#7a4a22') +
            box(x + 44, 392, 62, 52, '#fffaf0', ' rx="6"') +
            line(`M${x + 56} 410h38M${x + 56} 426h24`, '#4a2a3c', 5, ' stroke-linecap="round"')
          )
        },
      ) +
      times(12, () => leaf(r.whole(0, 750), r.whole(190, 240), r.whole(-70, 70), 40, r.pick(['#3fa05c', '#2f7d4c']))),
  },
  haftsin: {
    size: 'wide',
    topic: 'family',
    fa: 'هفت‌سین امسال. ماهی‌ها مهمان‌اند و فردا برمی‌گردند به حوض.',
    en: 'This year’s Haft-sin. The goldfish are guests, back to the pond tomorrow.',
    // The fringe's 19 triangles of 40 reach 760, past the right edge. The water uses the bowl's
    // radius of 82, and its large-arc flag sends the curve the long way round underneath, so
    // resizing the bowl means changing the arc and the 156 wide surface too. A fish is drawn
    // facing left; m = -1 flips it to face right.
    draw: (p, r) =>
      box(0, 0, 750, 500, p.down('#ffe6c4', '#f7b8a0')) +
      dot(560, 90, 260, p.glow('#fffdf0', 0.9)) +
      box(0, 340, 750, 160, p.down('#2fa3a0', '#14686e')) +
      times(19, (i) => shape(`M${i * 40} 340l20 22 20-22Z`, '#f7e2a8')) +
      line('M0 470h750', '#f7e2a8', 6) +
      shape('M318 130q57-64 114 0v200H318Z', '#e8b45c') +
      shape('M330 138q45-50 90 0v180h-90Z', p.across('#e6f4ff', '#9cc4e8')) +
      line('M344 300l60-130', '#fff', 12, faint(0.6)) +
      box(300, 326, 150, 18, '#b87c2c', ' rx="6"') +
      each(
        [
          [280, 0],
          [470, 1],
        ],
        (x) =>
          dot(x, 196, 90, p.glow('#ffe08a', 0.8)) +
          box(x - 9, 230, 18, 104, '#fffaf0') +
          shape(`M${x} 190q14 20 0 36-14-14 0-36Z`, '#ffb43c') +
          shape(`M${x - 26} 334h52l-8 20h-36Z`, '#d09a3c'),
      ) +
      shadow(130, 398, 90, 12, 0.4) +
      times(64, () => {
        // Roots stay inside the dish, which spans 46 to 214 at its top. Stems start at y = 360 and
        // the dish is drawn later from y = 350, hiding their lowest 10 units. The negated height
        // makes them grow upwards: 100 puts the tip at y = 260.
        const x = r.whole(62, 198)
        return line(
          `M${x} 360q${r.whole(-10, 10)} ${-40} ${r.whole(-14, 14)} ${-r.whole(80, 116)}`,
          r.pick(['#4fae4c', '#7fd060', '#3a8f44']),
          5,
          ' stroke-linecap="round"',
        )
      }) +
      shape('M46 350h168l-14 48H60Z', '#fff') +
      line('M50 366h160', '#f4426e', 10) +
      shadow(610, 424, 92, 12, 0.45) +
      dot(610, 344, 82, '#e4f6ff', faint(0.7)) +
      shape('M532 322h156a82 82 0 1 1-156 0Z', '#8fd4f0', faint(0.8)) +
      each(
        [
          [590, 364, 1],
          [640, 340, -1],
        ],
        (x, y, m) =>
          `<g transform="translate(${x} ${y}) scale(${m} 1)">${oval(0, 0, 20, 11, '#ff6a2c')}${shape('M16 0l20-13-4 13 4 13Z', '#ff9a4c')}${dot(-11, -3, 2.4, '#2a1a2e')}</g>`,
      ) +
      oval(610, 268, 46, 9, '#fff', faint(0.7)) +
      line('M550 330q6-26 26-38', '#fff', 7, ' stroke-linecap="round" opacity=".8"') +
      each(
        [
          [250, 410, '#d92a40'],
          [300, 424, '#e8384c'],
          [352, 408, '#d92a40'],
        ],
        (x, y, c) => shadow(x, y + 24, 26, 6, 0.4) + dot(x, y, 25, p.round('#ff7a70', c)) + line(`M${x} ${y - 20}q2-10 8-14`, '#5a3420', 4),
      ) +
      each(
        [
          [420, 420, '#f4e4c8', '#8a5a2c'],
          [492, 430, '#fff', '#b8243c'],
        ],
        (x, y, c, f) => shadow(x, y + 22, 38, 8, 0.4) + shape(`M${x - 36} ${y - 12}h72q-6 36-36 36t-36-36Z`, c) + oval(x, y - 12, 36, 9, f),
      ),
  },
  teaglass: {
    size: 'portrait',
    topic: 'travel',
    fa: 'چای آتشی، بعد از شش ساعت راه. مزه‌اش را در شهر پیدا نمی‌کنید.',
    en: 'Campfire tea after six hours of walking. You can’t get this in town.',
    // Flames are drawn largest first so the paler ones show inside, and the logs then cover their
    // flat base at y = 640. One log shape is turned by -16 and 14 degrees about (300, 652) to make
    // the cross. The hanging rod ends at y = 340, just below the top of the pot's handle at about
    // 331, so the two meet.
    draw: (p, r) =>
      box(0, 0, 600, 750, p.down('#101844', '#2f2a6e', '#5a3a78')) +
      times(70, () => dot(r.whole(0, 600), r.whole(0, 330), r.between(1, 2.6).toFixed(1), '#fff', faint(0.75))) +
      shape('M0 400l120-120 90 70 130-160 120 150 140-90v500H0Z', '#1c1a4e') +
      box(0, 520, 600, 230, '#15102e') +
      dot(300, 560, 330, p.glow('#ff9a3c', 0.75)) +
      shape('M196 640q-30-90 40-150 6 40 30 40-8-90 50-140 6 70 50 96 14-10 10-40 60 70 20 194Z', '#ff7a2c') +
      shape('M236 640q-16-60 34-100 10 30 24 26 0-50 30-80 8 50 36 74 26 40-4 80Z', '#ffc23c') +
      shape('M272 640q-6-34 28-60 36 26 24 60Z', '#fff2b0') +
      each(
        [[-16], [14]],
        (t) => `<g transform="rotate(${t} 300 652)">${box(170, 636, 260, 30, '#5a3420', ' rx="15"')}${dot(424, 651, 13, '#c98a54')}</g>`,
      ) +
      line('M110 690L230 250M490 690L370 250M200 270h200M300 270v70', '#3a2418', 10, ' stroke-linecap="round"') +
      shadow(300, 470, 70, 10, 0.3) +
      shape('M236 360h128l12 90q-6 26-36 26h-80q-30 0-36-26Z', p.across('#5a5a74', '#26243c')) +
      shape('M364 390l48-26 6 12-46 50Z', '#3a384e') +
      line('M240 366q60-70 120 0', '#7a7a94', 8) +
      box(270, 348, 60, 14, '#7a7a94', ' rx="7"') +
      steam(410, 350) +
      times(24, () => dot(r.whole(190, 420), r.whole(180, 500), r.between(1.5, 3.5).toFixed(1), '#ffc86a')),
  },
  plants: {
    size: 'portrait',
    topic: 'home',
    fa: 'قول داده بودم دیگر گلدان نخرم. این آخری بود. واقعاً.',
    en: 'I promised no more plants. This was the last one. Really.',
    // Pot rows reuse the shelf heights 250, 480 and 712 as the y of the pot's foot, so moving a
    // shelf means moving its pots. Plants come before their pots, which hide the leaf bases. In
    // the trailing plant k - 1.5 runs from -1.5 to 1.5, sending two strands left and two right,
    // and leaves switch side and tone by turns.
    draw: (p, _r) =>
      box(0, 0, 600, 750, p.down('#fbe8d4', '#f0c8a8')) +
      shape('M0 0h260L40 750H0Z', '#fff', faint(0.35)) +
      each([[250], [480], [712]], (y) => box(30, y + 12, 540, 10, '#1a0f2e', faint(0.12)) + box(30, y, 540, 16, '#a8683c', ' rx="4"')) +
      each(
        [
          [110, 250, 120, '#e0684a', ['#2f8f5c', '#48b070']],
          [300, 250, 96, '#fff', ['#5fae4c', '#8fd070']],
          [490, 250, 130, '#3f7f9a', ['#2a7a5c', '#3fa080']],
          [130, 480, 130, '#f0b45c', ['#3a8f44', '#67b860']],
          [470, 480, 110, '#8a5ac0', ['#2f8f7a', '#5fc0a0']],
          [110, 712, 110, '#fff', ['#4a9f4c', '#7fc868']],
          [500, 712, 130, '#e88a9a', ['#2f7d4c', '#4aa864']],
        ],
        (x, y, s, pot, tones) =>
          plant(x, y - 56, s, tones) +
          shape(`M${x - 40} ${y - 64}h80l-10 64h-60Z`, pot) +
          box(x - 45, y - 72, 90, 16, pot, ' rx="4"') +
          box(x - 45, y - 58, 90, 5, '#1a0f2e', faint(0.14)) +
          shape(`M${x + 12} ${y - 56}h26l-9 56h-20Z`, '#1a0f2e', faint(0.1)),
      ) +
      times(
        4,
        (k) =>
          line(`M${280 + k * 14} 416q${(k - 1.5) * 40} 60 ${(k - 1.5) * 30} ${140 + k * 20}`, '#3a8f5c', 4) +
          times(7, (i) =>
            leaf(
              280 + k * 14 + (k - 1.5) * 12 * Math.sin(i / 2) + (k - 1.5) * 4 * i,
              424 + i * 22,
              i % 2 ? 60 : -60,
              28,
              i % 2 ? '#4fae70' : '#7fd094',
            ),
          ),
      ) +
      shape('M262 420h80l-10 60h-60Z', '#5f7fc0') +
      box(256, 412, 92, 14, '#7a98d4', ' rx="4"') +
      `<g transform="translate(300 712)">${shape('M-50 0q-16-70 24-92l-8-30 26 14h20l26-14-8 30q34 30 20 92Z', '#4a4458')}${dot(-10, -78, 6, '#ffe08a')}${dot(24, -78, 6, '#ffe08a')}${dot(-10, -78, 2.5, '#1a0f2e')}${dot(24, -78, 2.5, '#1a0f2e')}${shape('M2-68h10l-5 6Z', '#ff9ab0')}${line('M44-6q50 4 44-40', '#4a4458', 15, ' stroke-linecap="round"')}</g>`,
  },
  desk: {
    size: 'square',
    topic: 'work',
    fa: 'یک خط دیگر می‌نویسم و می‌خوابم. این را ساعت یازده گفتم.',
    en: 'One more line, then bed. I said that at eleven.',
    // Lights can be centred anywhere from x = 0 to 540, so the wall strips must come after them to
    // cover those left of the window at 60. The nine lines on the screen run from y = 258 to 394,
    // within its 242 to 416.
    draw: (p, r) =>
      box(0, 0, 600, 600, p.down('#1c1a4a', '#3a2a6e')) +
      box(60, 40, 480, 230, '#0f0d2c', ' rx="8"') +
      bokeh(r, 26, ['#ffb45c', '#7a8cf0', '#ff7a9c', '#ffe08a'], 540, 80, 260) +
      box(0, 0, 60, 600, '#241f58') +
      box(540, 0, 60, 600, '#241f58') +
      box(292, 40, 14, 230, '#241f58') +
      box(0, 430, 600, 170, p.down('#8a5236', '#5a3020')) +
      dot(300, 330, 260, p.glow('#7fa8ff', 0.55)) +
      box(150, 230, 300, 200, '#2c2c44', ' rx="12"') +
      box(162, 242, 276, 174, '#14162c', ' rx="5"') +
      times(9, (i) => {
        // Start of the next block on this line. The nine indents match the nine lines; a tenth
        // line without an entry would make x NaN. For i = 3 it is 180 + 36 = 216.
        let x = 180 + [0, 18, 18, 36, 36, 18, 0, 18, 0][i]
        // The blocks share x through the closure, so they have to be made in order, left to right.
        return times(r.whole(2, 4), () => {
          const w = r.whole(24, 62)
          const out = box(x, 258 + i * 17, w, 7, r.pick(['#ff7a9c', '#7fd0ff', '#ffd25e', '#8fe0a0', '#c0a4ff']), ' rx="3.500"')
          x += w + 9
          // x is now the next start, so a block is kept if it ends before 411, short of the
          // screen's right edge at 438. From x = 380 a width of 40 gives 429 and is dropped, and
          // so is any later block on that line, since x has moved on.
          return x < 420 ? out : ''
        })
      }) +
      shape('M110 430h380l26 26H84Z', '#4a4a68') +
      box(84, 456, 432, 8, '#33334c', ' rx="4"') +
      shadow(96, 530, 44, 10, 0.5) +
      shape('M62 462h64v56q-32 18-64 0Z', '#f4426e') +
      line('M126 474q28 2 22 26t-24 8', '#f4426e', 9) +
      oval(94, 462, 32, 8, '#5a2c1c') +
      steam(84, 446) +
      shape('M486 470h62l-8 60h-46Z', '#f0b45c') +
      plant(517, 476, 74, ['#3fa06a', '#67c084']),
  },
  books: {
    size: 'square',
    topic: 'books',
    fa: 'صفحهٔ آخر را نگه داشته‌ام برای شب.',
    en: 'Saving the last page for tonight.',
    // The book's opening and closing group tags are separate terms, and what stands between them
    // turns by -10 degrees about (300, 310), so new parts of the book belong there. The right page
    // mirrors the left about x = 300, with its two colours reversed. Its text runs leftwards from
    // 484; in the last row it is 60 long instead of 160, ending at 424.
    draw: (p, _r) =>
      box(0, 0, 600, 600, p.round('#7a8cf0', '#3a3a9a')) +
      times(14, (i) => line(`M${-60 + i * 60} 0q40 300 0 600`, '#fff', 10, faint(0.06))) +
      `<g transform="rotate(-10 300 310)">` +
      shadow(306, 340, 220, 140, 0.45) +
      shape('M80 190h440v250H80Z', '#c2385e') +
      shape('M92 180q104-34 208 10v240q-104-42-208-10Z', p.across('#fffaf0', '#f0dcc0')) +
      shape('M508 180q-104-34-208 10v240q104-42 208-10Z', p.across('#f4e4cc', '#fffaf0')) +
      times(10, (i) =>
        line(
          `M116 ${216 + i * 19}q82-16 160 8M484 ${216 + i * 19}q-82-16-${i === 9 ? 60 : 160} ${i === 9 ? 0 : 8}`,
          '#8a7a94',
          4,
          faint(0.5),
        ),
      ) +
      shape('M292 186h16v290l-8-12-8 12Z', '#ffcf5a') +
      '</g>' +
      `<g transform="rotate(18 440 480)" fill="none" stroke="#2a1a2e" stroke-width="9"><circle cx="400" cy="490" r="42" fill="#ffffff30"/><circle cx="504" cy="490" r="42" fill="#ffffff30"/><path d="M442 484q10-8 20 0M358 484l-30-40M546 484l30-40"/></g>` +
      shadow(128, 108, 70, 66, 0.4) +
      dot(120, 96, 68, '#fff') +
      dot(120, 96, 52, p.round('#e8a04a', '#a84a1c')) +
      leaf(500, 110, 40, 90, '#ff9a4c') +
      leaf(470, 90, -20, 70, '#ffc25c'),
  },
}
