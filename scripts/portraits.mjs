// Draws portraits of fictional people: `node scripts/portraits.mjs` writes public/people and their list in src/core/rules/pictures.ts. The
// same seed draws the same people.
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'
import {
  blend,
  blurHash,
  both,
  CLOTH,
  chance,
  dot,
  each,
  FACE,
  faint,
  fillList,
  HEAD,
  INK,
  LASHES,
  line,
  oval,
  paint,
  palette,
  SHOULDERS,
  SKIN,
  shape,
} from './pen.mjs'
import { BEARDS, CARRIED, CLOTHES, EXTRAS, GLASSES, MENS_HAIR, PATTERNS, SCARVES, WOMENS_HAIR } from './portraits/looks.mjs'
import { PLACES } from './portraits/places.mjs'

/**
 * People alternate woman, man, so 120 gives 60 of each, named w01 to w60 and m01 to m60. The
 * two-digit padding holds up to 198 people.
 */
const HOW_MANY = 120
const [WIDTH, HEIGHT] = [480, 600]

/**
 * Both colours go to blend, and features takes the second for the brows. Its test for light hair
 * compares the first as a string, so the hex digits must stay lower case.
 */
const HAIR_COLORS = {
  black: ['#4a3d48', '#171018'],
  brown: ['#74493a', '#2e1a1c'],
  chestnut: ['#96583a', '#4a2418'],
  honey: ['#d9a066', '#8a5426'],
  copper: ['#f0935a', '#93401c'],
  blond: ['#f7dc9c', '#c08f46'],
  plum: ['#a04a78', '#4a1c44'],
  pepper: ['#a8a2ae', '#4f4854'],
  silver: ['#f0edf4', '#a39cae'],
}
/** Hair colours that contrast with each skin tone. */
const YOUNG_HAIR = {
  porcelain: ['copper', 'honey', 'blond', 'chestnut', 'brown', 'black'],
  sand: ['black', 'brown', 'chestnut', 'honey', 'brown'],
  olive: ['black', 'brown', 'black', 'chestnut'],
  bronze: ['black', 'brown', 'black'],
  cocoa: ['black'],
}

/**
 * Two decks deal these pairs, one for the clothes and one for the wearer's other cloth. crowd
 * tells them apart by reference, so a second row with equal colours would count as different.
 */
const CLOTH_COLORS = [
  ['#f8eee2', '#cdb9a6'],
  ['#8299c2', '#465473'],
  ['#2fbcae', '#0d6470'],
  ['#6474cf', '#2b3170'],
  ['#e86a6a', '#8f2740'],
  ['#ffcf6a', '#c07f24'],
  ['#5fae7c', '#245c48'],
  ['#b48ae0', '#5a3690'],
  ['#4a4660', '#201d30'],
  ['#ffb4c4', '#d0708c'],
  ['#c9784a', '#743820'],
  ['#9fd0e8', '#4a86b0'],
  ['#3f5f9a', '#1a2a54'],
]
const TONES = ['#fff4e4', '#ffcf5a', '#ff7a8e', '#5fc8b8', '#7a8cf0', '#34304a', '#f0935a', '#a8dc9a', '#e8d4f4']
const FRAMES = ['#3b2350', '#ffd98a', '#7a3f2a', '#25324f', '#c9405c']

/* Facial expressions. Brows, eyes and mouth belong together. */
const MOODS = {
  calm: { mouth: 'M92.500 112q7.500 4.500 15 0', brow: 0 },
  smile: { mouth: 'M91 111q9 8.500 18 0', brow: -1 },
  laugh: { open: 'M89.500 109.500q10.500 2.500 21 0c-.5 8-4.500 11.500-10.500 11.500s-10-3.500-10.500-11.500Z', brow: -2, closed: true },
  grin: { open: 'M90 109.500q10 2.500 20 0c-1 6.500-4.500 9-10 9s-9-2.500-10-9Z', brow: -1 },
  half: { mouth: 'M92 112.500q9 4 16-2', brow: -0.5, raised: true },
  dreamy: { mouth: 'M93.500 112q6.500 4.500 13 0', brow: -1, closed: true },
  earnest: { mouth: 'M93 113q7 1.800 14 0', brow: 0.6 },
}

/**
 * An entry draws one eye around x 88, left of the face's middle at 100, and features mirrors it.
 * Only bright uses the iris colour.
 */
const EYES = {
  round: (woman) => oval(88, 89.5, 3.5, 4.3, INK) + (woman ? shape(LASHES, INK) : ''),
  bright: (woman, iris) =>
    shape('M80.500 90c2-5.500 12-6.500 15 .5-3 4.500-12 5-15-.5Z', '#fffaf6') +
    dot(88.3, 89.6, 4.3, iris) +
    dot(88.3, 89.6, 2.2, INK) +
    (woman
      ? shape('M78.500 87l2.800 1.600c3-4.600 11-5.200 14.600 2-1.600-7-8.600-9-13.500-5.200-1.300 1-2.600 1.500-3.900 1.600Z', INK)
      : line('M80.300 89.500c2.400-4.800 12.200-5.600 15.200.8', INK, 1.7)),
  soft: (woman) =>
    oval(88, 90, 4, 3.6, INK) + line('M81.500 88.500q6.500-5 13 0', INK, woman ? 2.4 : 1.6) + (woman ? line('M82 88l-3-2', INK, 2) : ''),
}
/**
 * Order matters: crowd offers the whole list to porcelain skin but only the first three to other
 * tones.
 */
const IRISES = ['#5a3420', '#3f2a1c', '#7a5a2c', '#4f7a5c', '#4a6f9a']

const NOSES = ['M100.500 93q2.800 6-1.500 7.500', 'M101 91q4 8-2.500 10', 'M97.500 100.500q2.500 2 5 0', 'M100 90q5 9-1 11-2 .5-3-.5']

/** Blush on the cheeks, which a beard covers. */
function cheeks({ woman, skin, freckles, turn }) {
  const spots = [
    [79, 99],
    [82, 100.5],
    [79, 103.8],
    [85, 103],
    [90, 99.5],
  ]
  // The same sideways shift moves cheeks, features and glasses while the outline of the head stays
  // put, which makes the face seem to look aside.
  return `<g transform="translate(${turn} 0)">${both(
    oval(82, 103, 5.8, 4.2, '#ff5f72', faint(woman ? 0.22 : 0.15)) +
      (freckles ? each(spots, (x, y) => dot(x, y, 0.95, SKIN[skin][2], faint(0.65))) : ''),
  )}</g>`
}

function features({ woman, skin, hair, age, mood, eyes, iris, nose, brow, mole, turn, beard }) {
  const shade = SKIN[skin][2]
  const bearded = beard !== 'none'
  // A mood has either mouth, a single line, or open, a filled shape, so one of the two branches
  // below draws nothing.
  const { mouth, open, closed, raised, brow: lift } = MOODS[mood]
  const lid = woman ? 2.6 : 2.2
  const eye = closed
    ? line('M81.500 91.500q6.500-6.500 13 0', INK, lid) + (woman ? line('M81.500 91l-2.800-1.200', INK, 2) : '')
    : EYES[eyes](woman, iris)
  // y grows downwards, so a negative lift raises the brow: for a woman, laugh starts it at 79 - 2
  // = 77 instead of 79.
  const arch = woman ? `M80 ${79 + lift}q6-4.500 13.500-1.500` : `M79.500 ${80 + lift}q6-4 14-.8`
  // Light hair past 56 gets grey brows. Comparing with '#e' accepts first colours from #e upwards,
  // so silver (#f0edf4) passes and pepper (#a8a2ae) keeps its own dark tone.
  const browTone = age > 56 && hair[0] > '#e' ? '#8d849e' : hair[1]
  const lips = bearded ? '#a8544c' : woman ? '#c8465f' : '#a5504a'
  // Wrinkles fade in from 0 at 42 to 1 at 66. At 60 this is 18 / 24 = 0.75, so the forehead lines
  // get 0.75 * 0.4 = 0.30 opacity. Those lines need more than 0.5, that is, an age above 54.
  const aged = Math.max(0, Math.min(1, (age - 42) / 24))
  // Later strings paint over earlier ones. The filter also drops aged when it is 0, which join
  // would otherwise print as text. The highlights are placed by hand, both 1.2 left of their
  // pupil, because mirroring would light the eyes from opposite sides. The right brow is mirrored
  // by hand too (x becomes 200 - x), so that a raised mood can lift it alone by 2.4.
  return `<g transform="translate(${turn} 0)">${[
    aged &&
      both(
        line('M82.500 103q-3.500 4.500-2.500 9.500', shade, 1.5, faint((aged * 0.55).toFixed(2))) +
          line(
            'M75.500 91.500l-2.600-1.200M75.500 93.500l-2.600.3M83.500 96.800q4.500 2 9 .2',
            shade,
            1.2,
            faint((aged * 0.55).toFixed(2)),
          ),
      ),
    aged > 0.5 && line('M90 70q10-2 20 0M92 74.500q8-1.500 16 0', shade, 1.2, faint((aged * 0.4).toFixed(2))),
    both(eye),
    !closed && dot(86.8, 87.8, 1.3, '#fff') + dot(110.8, 87.8, 1.3, '#fff'),
    `${line(arch, browTone, brow)}<g transform="matrix(-1 0 0 1 200 ${raised ? -2.4 : 0})">${line(arch, browTone, brow)}</g>`,
    line(nose, shade, 1.9, faint(0.75)),
    open &&
      shape(open, '#7a2436') +
        shape('M91.500 110.200q8.500 1.900 17 0l-1.200 3.600q-7.300 1.600-14.600 0Z', '#fff') +
        line('M90 109.600q10 2.600 20 0', lips, 1.6),
    mouth && line(mouth, lips, woman ? 3 : 2.6) + (woman ? line('M96.500 118q3.500 1.500 7 0', shade, 1.3, faint(0.4)) : ''),
    mole && dot(110.5, 106.5, 1.1, '#5a2c22', faint(0.8)),
  ]
    .filter(Boolean)
    .join('')}</g>`
}

function person(who) {
  const { woman, scarf, lean, turn, narrow } = who
  const worn = scarf ? SCARVES[scarf] : undefined
  const hair = woman ? WOMENS_HAIR[who.cut] : MENS_HAIR[who.cut]
  // A scarf replaces the hairstyle completely and brings its own visible strands in front, so the
  // cut has no effect on the drawing while one is worn.
  const top = worn ?? hair
  const carried = CARRIED[who.carried]
  const ears = worn ? worn.ears : !hair.coversEars
  const shade = SKIN[who.skin][2]
  // Hair behind the shoulders and the head itself are tilted in separate calls, because the body
  // is painted between them. Turning both about the same point at the neck keeps them joined.
  const tilted = (drawing) => (drawing ? `<g transform="rotate(${lean} 100 138)">${drawing}</g>` : '')
  // Array order is paint order, from the back hair to things held in front. The narrow matrix
  // scales widths about x 100: with 0.9 the shift is 10, so 100 stays at 100 and 50 moves to 55.
  // Shoulders and clothes need the same matrix or they would come apart.
  return [
    tilted(top.back ?? ''),
    carried?.behind?.(),
    `<g transform="matrix(${narrow} 0 0 1 ${100 - 100 * narrow} 0)">`,
    shape(SHOULDERS, CLOTH),
    both(line('M50 206c4 18 4 40 2 64', '#1a0f2e', 2.4, faint(0.16))),
    '</g>',
    shape('M86 116h28v30c0 12-28 12-28 0Z', FACE) + shape('M86 116h28v20c-8 8-20 8-28 0Z', shade, faint(0.42)),
    `<g transform="matrix(${narrow} 0 0 1 ${100 - 100 * narrow} 0)">${CLOTHES[who.clothes](who.tone)}</g>`,
    carried?.before?.(who.extraTone),
    worn?.chest,
    tilted(
      [
        ears && both(oval(68.5, 91, 5.5, 7.5, FACE) + line('M66.500 88q3.500 2 1.500 6', shade, 1.3, faint(0.5))),
        shape(HEAD, FACE),
        cheeks(who),
        !worn && BEARDS[who.beard],
        features(who),
        top.front,
        who.glasses && `<g transform="translate(${turn} 0)">${GLASSES[who.glasses](who.frame)}</g>`,
        worn?.over,
        who.extra && EXTRAS[who.extra](who.extraTone),
      ]
        .filter(Boolean)
        .join(''),
    ),
    !worn && hair.over,
    carried?.after?.(who.extraTone),
  ]
    .filter(Boolean)
    .join('')
}

/**
 * Items missing here, such as the bag, fit any place, because crowd falls back to a list holding
 * just the current one.
 */
const PLACES_FOR = {
  backpack: ['mountain', 'forest', 'snow', 'dome', 'sea', 'desert', 'flowers'],
  cat: ['cafe', 'library', 'studio', 'kitchen', 'wall', 'courtyard', 'greenhouse'],
  guitar: ['stage', 'lamps', 'bridge', 'dusk', 'studio'],
}

/** Repeats a shuffled list, so that all elements are drawn about equally often. */
function deck(r, cards) {
  let rest = []
  return (fits = () => true) => {
    // Cards that don't fit are skipped but stay at the front, so they come up again as soon as a
    // later person can use them.
    let at = rest.findIndex(fits)
    if (at < 0) {
      // The refill goes behind the leftovers. A condition must accept at least one card of the
      // full list: a second -1 would make splice take the last card whether it fits or not.
      rest = [...rest, ...r.shuffled(cards)]
      at = rest.findIndex(fits)
    }
    return rest.splice(at, 1)[0]
  }
}

function crowd(seed) {
  // One random stream feeds all decks and picks, so adding, removing or reordering a draw changes
  // the people that follow.
  const r = chance(seed)
  // Repeated entries set the odds, as with smile, three of ten moods, and blanks mean nothing is
  // worn or carried. Ages run from 18 to 65, and the power of 1.7 favours the young: step 15 of 29
  // gives 33, where an even spread would give 42.
  const decks = Object.fromEntries(
    Object.entries({
      place: Object.keys(PLACES),
      womensCut: Object.keys(WOMENS_HAIR),
      mensCut: Object.keys(MENS_HAIR),
      scarf: ['loose', 'loose', 'draped', 'draped', 'draped', 'wrapped', 'hood', 'tied', 'turban'],
      womensClothes: [
        'crew',
        'vneck',
        'shirt',
        'hoodie',
        'blazer',
        'denim',
        'overalls',
        'knit',
        'striped',
        'coat',
        'square',
        'manto',
        'polo',
        'apron',
      ],
      mensClothes: ['crew', 'vneck', 'shirt', 'hoodie', 'polo', 'blazer', 'denim', 'knit', 'striped', 'jersey', 'coat', 'shirt', 'apron'],
      beard: ['none', 'none', 'stubble', 'stubble', 'short', 'short', 'full', 'moustache', 'goatee', 'both'],
      cloth: CLOTH_COLORS,
      own: CLOTH_COLORS,
      mood: ['calm', 'smile', 'smile', 'grin', 'laugh', 'half', 'dreamy', 'earnest', 'smile', 'grin'],
      skin: ['porcelain', 'sand', 'sand', 'olive', 'olive', 'bronze', 'cocoa'],
      eyes: ['round', 'bright', 'soft', 'round'],
      nose: NOSES,
      tone: TONES,
      glasses: [...Object.keys(GLASSES), '', '', '', '', '', '', '', '', ''],
      age: Array.from({ length: 30 }, (_, i) => Math.round(18 + 47 * (i / 29) ** 1.7)),
      carried: ['', '', '', '', '', '', '', '', '', '', '', 'backpack', 'bag', 'cat', 'guitar'],
      pattern: ['plain', 'plain', 'dots', 'stripes', 'checks', 'flowers', 'flowers'],
    }).map(([name, cards]) => [name, deck(r, cards)]),
  )
  const ofAge = (age, skin) => {
    if (age > 54) return r.pick(['silver', 'silver', 'pepper', 'brown'])
    if (age > 42) return r.pick(['pepper', 'brown', 'black', 'chestnut'])
    return r.pick(YOUNG_HAIR[skin])
  }
  return Array.from({ length: HOW_MANY }, (_, i) => {
    const woman = i % 2 === 0
    const age = decks.age()
    const skin = decks.skin()
    const scarf = woman && r.next() < 0.42 ? decks.scarf() : undefined
    const color = woman && age < 36 && !scarf && r.next() < 0.08 ? 'plum' : ofAge(age, skin)
    // The limits match cuts by name, so a renamed cut would silently lose its age range. Women
    // from 46 get no bun, braid or ponytail; men get receding or bald only after 40.
    const cut = woman
      ? decks.womensCut((name) => age < 46 || !['bun', 'braid', 'ponytail'].includes(name))
      : decks.mensCut((name) => (age > 40 ? !['bun', 'shoulder'].includes(name) : !['receding', 'bald'].includes(name)))
    // The turban leaves the neck bare, so it alone among the scarves allows the square neckline
    // and overalls.
    const covered = scarf && scarf !== 'turban'
    const clothes = woman ? decks.womensClothes((name) => !covered || !['square', 'overalls'].includes(name)) : decks.mensClothes()
    const place = decks.place(
      (name) => clothes !== 'coat' || ['snow', 'rain', 'night', 'mountain', 'dusk', 'forest', 'bridge'].includes(name),
    )
    // Earrings are offered only where ears show: under a turban or with a cut that lacks
    // coversEars. Other scarves leave the list empty, which is why its length is checked before
    // picking.
    const extras = woman
      ? scarf === 'turban'
        ? ['hoops', 'drops']
        : scarf
          ? []
          : WOMENS_HAIR[cut].coversEars
            ? ['', '', 'flower', 'band', age < 40 ? 'headphones' : '']
            : ['hoops', 'drops', 'pearls']
      : ['', '', '', '', '', age < 45 ? 'headphones' : '', 'beanie', 'cap', 'shades']
    const extra = extras.length ? r.pick(extras) : ''
    const cloth = decks.cloth()
    // The cat sits at the right shoulder, where the braid hangs, so the two are kept apart.
    const carried = decks.carried((name) => (PLACES_FOR[name] ?? [place]).includes(place) && (name !== 'cat' || cut !== 'braid'))
    // Properties are evaluated from top to bottom, so their order is also the order of the random
    // draws. Values from toFixed are strings; multiplying converts them, but adding to one would
    // join text.
    return {
      woman,
      age,
      skin,
      scarf,
      cut,
      clothes,
      carried,
      place,
      cloth,
      hair: HAIR_COLORS[color],
      own: decks.own((tones) => tones !== cloth),
      pattern: decks.pattern(),
      tone: decks.tone(),
      beard: woman || age < 20 ? 'none' : decks.beard((name) => cut !== 'shoulder' || ['short', 'full'].includes(name)),
      mood: decks.mood(),
      eyes: decks.eyes(),
      iris: r.pick(skin === 'porcelain' ? IRISES : IRISES.slice(0, 3)),
      nose: decks.nose(),
      brow: woman ? r.between(1.8, 2.6).toFixed(1) : r.between(2.8, 3.9).toFixed(1),
      freckles: age < 42 && skin !== 'cocoa' && r.next() < 0.16,
      mole: r.next() < 0.1,
      glasses: extra === 'shades' ? '' : decks.glasses(),
      frame: r.pick(FRAMES),
      extra: extra && (extra !== 'beanie' || place !== 'sea') ? extra : '',
      extraTone: r.pick(['#f4426e', '#ffb45c', '#3fa8a0', '#6474cf', '#ffd25e']),
      lean: r.between(-6, 6).toFixed(1),
      turn: r.between(-2.6, 2.6).toFixed(1),
      narrow: woman ? 0.9 : r.between(1, 1.08).toFixed(2),
      aside: r.whole(-22, 22),
      near: r.between(2.8, 3.2).toFixed(2),
      flip: r.next() < 0.5,
      seed: r.whole(1, 1e9),
    }
  })
}

/** The background is slightly out of focus, and its light outlines hair and shoulders. */
function picture(who) {
  // The background has its own stream, so a change to how one place is drawn leaves the choice of
  // people alone.
  const r = chance(who.seed)
  const p = palette()
  const place = PLACES[who.place]
  // The place is drawn before p.defs() is read below, so that what the drawing leaves in the
  // palette can reach the defs.
  const behind = place.draw(p, r)
  const side = who.flip ? -1 : 1
  // Puts the figure's middle, x 100, at the centre plus aside. With near 3 and aside 0, x is 240 -
  // 300 = -60, and 100 * 3 - 60 = 240. The next line likewise pins y 92, just below the eyes, to
  // 266 at any scale.
  const x = WIDTH / 2 - 100 * who.near + who.aside
  const y = 266 - 92 * who.near
  // The background is enlarged to span -12 to 492, flipped or not, so its blurred rim falls
  // outside the frame. The edge filter moves the blurred silhouette down and sideways and keeps
  // light only where the figure is not covered by it, a strip on the upper side. That strip
  // changes sides with the background.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}"><defs>${[
    blend(SKIN[who.skin], 's'),
    blend(who.hair, 'h'),
    blend(who.cloth, 'c'),
    blend(who.own, 'x'),
    `<pattern id="pattern" width="16" height="16" patternUnits="userSpaceOnUse" patternTransform="rotate(14)">${PATTERNS[who.pattern](who.tone)}</pattern>`,
    '<filter id="soft" x="-5%" y="-5%" width="110%" height="110%"><feGaussianBlur stdDeviation="2.200"/></filter>',
    `<filter id="edge" x="-10%" y="-10%" width="120%" height="120%" color-interpolation-filters="sRGB"><feGaussianBlur in="SourceAlpha" stdDeviation="4"/><feOffset dx="${-7 * side}" dy="7" result="moved"/><feFlood flood-color="${place.light}" flood-opacity=".85"/><feComposite in2="SourceAlpha" operator="in"/><feComposite in2="moved" operator="out" result="light"/><feMerge><feMergeNode in="SourceGraphic"/><feMergeNode in="light"/></feMerge></filter>`,
    p.defs(),
  ].join(
    '',
  )}</defs><g filter="url(#soft)" transform="matrix(${1.05 * side} 0 0 1.05 ${who.flip ? WIDTH + 12 : -12} -15)">${behind}</g><g filter="url(#edge)"><g transform="matrix(${who.near} 0 0 ${who.near} ${x} ${y})" stroke-linecap="round" stroke-linejoin="round">${person(who)}</g></g></svg>`
}

/**
 * The trailing slash matters: without it, new URL(name, out) would resolve beside the folder
 * instead of inside it.
 */
const out = new URL('../public/people/', import.meta.url)
mkdirSync(out, { recursive: true })
// Empties the folder first, so a smaller crowd leaves no pictures behind that the list doesn't
// name.
for (const old of readdirSync(out)) rmSync(new URL(old, out))
const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
const rows = []
for (const [i, who] of crowd(7).entries()) {
  // paint is sent to the browser as source text, so it can't use variables from its module and
  // gets what it needs through this one array.
  const { webp, pixels } = await page.evaluate(paint, [picture(who), WIDTH, HEIGHT, 0.8])
  const name = `${who.woman ? 'w' : 'm'}${String(Math.floor(i / 2) + 1).padStart(2, '0')}`
  writeFileSync(new URL(`${name}.webp`, out), webp, 'base64')
  rows.push([name, who.age, blurHash(pixels, 3, 4)])
}
await browser.close()
// Comes last, so the list is written only once all its pictures are on disk.
fillList('FACES', rows)
