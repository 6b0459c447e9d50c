// Clothes and hairstyles, drawn around the head of `../pen.mjs`. `back` is behind the shoulders, `front` over the face, `over` in front of
// everything.
import { both, CLOTH, dot, each, FACE, faint, GOLD, HAIR, line, OWN, oval, shape, shine, times } from '../pen.mjs'

/**
 * Used by long and braid. One closed outline runs from 64,116 over the crown at 101,40 to 136,116,
 * then back up to the parting at 103,54 and down again, which leaves the face open between the
 * strands.
 */
const CENTRE_PART = 'M64 116c-7-52 6-76 37-76 32 0 42 24 35 76-2-30-11-46-33-62-12 16-25 26-32 40-3 8-4 16-7 22Z'

/**
 * The keys are the cards of crowd's deck, so a new cut is dealt without further changes. A missing
 * back is fine, as with pixie. coversEars does two jobs: person leaves out the ears, and crowd
 * offers no earrings. over is painted outside the head's tilt, so the braid hangs straight while
 * the head leans.
 */
export const WOMENS_HAIR = {
  long: {
    back: shape('M58 92c-4-42 14-62 43-62 28 0 45 20 41 62-2 28 2 58 8 84H50c6-24 10-56 8-84Z', HAIR),
    front: shape(CENTRE_PART, HAIR) + shine('M75 62c5-10 12-14 20-15', 0.3),
    coversEars: true,
  },
  waves: {
    back: shape(
      'M56 92c-8-42 16-64 44-64s52 22 44 64c5 9-2 17 3 27 5 11-4 18 0 30 4 13-2 24-10 32H63c-8-8-14-19-10-32 4-12-5-19 0-30 5-10-2-18 3-27Z',
      HAIR,
    ),
    front:
      shape('M66 104c-8-40 6-64 36-64 32 0 41 26 33 64-3-20-9-33-22-46-16 14-32 16-40 22-3 8-4 16-7 24Z', HAIR) +
      shine('M78 58c5-7 12-10 20-11', 0.26),
    coversEars: true,
  },
  full: {
    back: shape('M58 92c-6-42 16-62 43-62s47 20 41 62c-2 18 6 26 4 44 6 14 0 34-12 44H66c-12-10-18-30-12-44-2-18 6-26 4-44Z', HAIR),
    front: shape('M67 96c-7-36 10-56 33-56s40 20 33 56c-3-20-12-30-26-40-14 12-30 20-40 40Z', HAIR) + shine('M80 54c5-6 10-8 17-9', 0.24),
    coversEars: true,
  },
  bob: {
    back: shape('M57 90c-4-44 17-60 44-60s47 18 43 62c-1 18-1 28-5 38q-39 14-77 0c-5-12-4-26-5-40Z', HAIR),
    front:
      shape(
        'M64 118c-7-52 6-78 37-78 32 0 43 24 36 78-3-6-5-14-6-24-1-14-6-24-14-31-12 10-28 14-42 12-5 5-6 12-6 20-1 9-2 17-5 23Z',
        HAIR,
      ) + shine('M75 58c6-8 15-12 26-12'),
    coversEars: true,
  },
  fringe: {
    back: shape('M58 90c-4-42 15-61 42-61s46 19 42 61c-1 24 0 40 4 56q-46 12-92 0c4-16 5-32 4-56Z', HAIR),
    front:
      shape('M64 116c-7-50 6-77 36-77s43 27 36 77c-3-10-6-24-8-40-9 1-17-1-23-4-11 5-22 6-33 4-2 16-5 30-8 40Z', HAIR) +
      shine('M76 58q24-10 46-1', 0.26),
    coversEars: true,
  },
  bun: {
    back: dot(100, 28, 17, HAIR) + shape('M66 96c-8-40 8-60 34-60s42 20 34 60Z', HAIR),
    front:
      shape('M67 98c-7-38 5-59 33-59s40 21 33 59c-2-14-5-24-11-32-7-6-14-9-22-9s-17 3-23 9c-6 8-8 18-10 32Z', HAIR) +
      shine('M90 21c3-4 8-6 13-5M80 54c5-6 11-8 18-8', 0.3),
  },
  ponytail: {
    back:
      shape('M124 48c24-10 38 10 34 40-2 22 4 38-6 62-14-8-20-26-19-46 1-20-2-38-9-56Z', HAIR) +
      shape('M66 94c-8-40 8-58 34-58s42 18 34 58Z', HAIR),
    front:
      shape('M67 92c-6-36 8-52 33-52s39 16 33 52c-3-16-8-27-17-32-16 0-30 4-38 12-6 6-9 12-11 20Z', HAIR) +
      shine('M82 52c6-5 14-7 22-5', 0.26),
  },
  braid: {
    back: shape('M58 92c-4-42 14-62 43-62 28 0 45 20 41 62-1 12-3 22-7 32H65c-4-10-6-20-7-32Z', HAIR),
    front: shape(CENTRE_PART, HAIR) + shine('M75 62c5-10 12-14 20-15', 0.26),
    over:
      each(
        [
          [132, 120, 11, 24],
          [135, 135, 11, 32],
          [137, 150, 10.5, 24],
          [137, 165, 10, 30],
          [136, 179, 8.5, 24],
        ],
        (x, y, r, turn) =>
          oval(x, y, r, 10.5, HAIR, ` transform="rotate(${turn} ${x} ${y})"`) +
          line(`M${x - 7} ${y - 5}q7 8 13 5`, '#000', 1.2, faint(0.22)),
      ) +
      shape('M129 187h14l-2 22q-5 5-10 0Z', HAIR) +
      line('M129 189q7 3 14 0', '#ff6f8e', 4),
    coversEars: true,
  },
  curls: {
    back: each(
      [
        [100, 62, 44],
        [64, 70, 26],
        [136, 70, 26],
        [58, 98, 23],
        [142, 98, 23],
        [64, 122, 19],
        [136, 122, 19],
        [74, 42, 24],
        [126, 42, 24],
      ],
      (x, y, r) => dot(x, y, r, HAIR),
    ),
    front:
      each(
        [
          [70, 66, 11],
          [80, 55, 12],
          [94, 49, 12],
          [109, 50, 12],
          [122, 57, 11],
          [131, 68, 9],
          [66, 80, 7],
          [134, 81, 7],
        ],
        (x, y, r) => dot(x, y, r, HAIR),
      ) + shine('M70 46c6-7 14-11 22-12M56 76c0-6 3-11 7-14', 0.16),
    coversEars: true,
  },
  pixie: {
    front:
      shape('M66 94c-8-36 6-58 35-58 28 0 42 22 33 58-2-11-5-18-8-23-20 1-34-4-41-13-6 9-14 18-19 36Z', HAIR) +
      shine('M80 50c6-6 14-9 24-8', 0.26),
  },
  swept: {
    back: shape('M60 96c-8-42 12-64 40-64s50 22 40 64q-2 20-8 26H68q-6-6-8-26Z', HAIR),
    front:
      shape('M65 102c-9-38 6-63 36-63 31 0 43 25 34 63-3-14-5-26-13-36-16 2-30-4-40-9-8 8-13 22-17 45Z', HAIR) +
      shine('M76 56c6-8 14-12 25-12M72 66c3-6 6-9 10-12', 0.34),
    coversEars: true,
  },
}

/**
 * Has the same parts as the women's table, and person chooses the table by sex, so shared keys
 * such as bun and swept may hold different drawings. Only shoulder covers the ears. crowd names
 * bun, shoulder, receding and bald in its age limits, so those keys must match there.
 */
export const MENS_HAIR = {
  wavy: {
    front:
      shape('M67 88c-8-36 10-56 37-54 26 0 38 22 29 54-1-10-3-17-7-22-13 3-33 1-43-8-7 6-12 14-16 30Z', HAIR) +
      shine('M78 50c6-6 14-9 24-9', 0.16),
  },
  quiff: {
    front:
      shape('M70 82c-6-26 4-44 28-48 10-8 30-2 34 12 6 10 4 26-2 36-1-9-2-15-6-19-14 4-32 2-42-6-7 6-10 14-12 25Z', HAIR) +
      shine('M80 52c8-7 18-9 28-8', 0.18),
  },
  curly: {
    front:
      shape('M70 78c0-12 4-20 12-26h38c7 6 10 14 10 26-5-6-9-12-12-16H82c-4 4-8 10-12 16Z', HAIR) +
      each(
        [
          [73, 66, 9],
          [75, 54, 12],
          [87, 44, 14],
          [103, 41, 15],
          [118, 46, 13],
          [127, 58, 11],
          [129, 70, 8],
          [84, 58, 10],
          [98, 56, 11],
          [113, 58, 10],
        ],
        (x, y, r) => dot(x, y, r, HAIR),
      ) +
      shine('M78 50c3-5 7-8 12-9M98 36c4-2 8-2 12 0', 0.18),
  },
  combed: {
    front:
      shape('M68 86c-6-34 10-52 33-52s38 18 31 52c-2-14-6-22-12-27-14-3-30-2-42 2-5 5-8 13-10 25Z', HAIR) +
      line('M76 54c12-10 32-12 46-4M74 62c12-9 34-11 50-3', '#fff', 1.8, faint(0.16)),
  },
  crop: {
    front:
      shape('M68 86c-5-30 8-47 32-47s37 17 32 47c-2-9-4-16-7-20-5-3-8-5-10-4l-5-3-6 4-6-4-6 4-6-3-6 3c-3 5-5 11-7 23Z', HAIR) +
      shine('M80 50c6-5 12-6 19-6', 0.14),
  },
  shaved: { front: shape('M69 82c-2-27 10-40 31-40s33 13 31 40c-3-11-5-16-9-20-14-4-30-4-44 0-4 4-6 9-9 20Z', HAIR, faint(0.7)) },
  bald: { front: both(shape('M68 98c-3-12-3-22 1-30 4 10 4 20 3 30Z', HAIR, faint(0.85))) + shine('M82 54c5-5 11-7 18-7', 0.5) },
  receding: {
    front:
      shape('M67 96c-5-30 6-52 33-52s38 22 33 52c-3-10-4-18-5-24-5-6-9-10-12-16-10-5-22-5-32 0-3 6-7 10-12 16-1 8-2 14-5 24Z', HAIR) +
      shine('M86 48c5-2 10-3 15-2', 0.3),
  },
  parted: {
    front:
      shape('M67 88c-8-34 7-53 35-53 26 0 38 18 31 53-2-9-4-16-8-21-18 1-33-5-39-14-5 9-14 16-19 35Z', HAIR) +
      shine('M92 46c8-5 18-4 26 2', 0.18),
  },
  shoulder: {
    back: shape('M60 92c-6-40 14-60 40-60s46 20 40 60c-1 22 2 36 6 48q-46 16-92 0c4-12 7-26 6-48Z', HAIR),
    front: shape('M66 106c-8-42 5-66 34-66s42 24 34 66c-3-22-12-36-32-48-14 10-28 22-36 48Z', HAIR) + shine('M78 58c5-8 11-11 18-12', 0.18),
    coversEars: true,
  },
  bun: {
    back: dot(100, 34, 12, HAIR),
    front:
      shape('M68 86c-5-32 9-47 32-47s37 15 32 47c-3-12-8-20-15-24-12-3-22-3-34 0-7 4-12 12-15 24Z', HAIR) +
      line('M84 58q4-9 14-13M116 58q-4-9-14-13', '#fff', 1.6, faint(0.14)),
  },
  swept: {
    front:
      shape('M67 92c-9-34 5-58 35-58 29 0 41 22 33 58-2-12-4-20-9-26-4-5-9-8-15-9-16 1-28 2-35 7-5 6-7 16-9 28Z', HAIR) +
      line('M74 62c10-12 28-16 44-9M72 70c3-5 7-9 13-11', '#fff', 2, faint(0.22)),
  },
}

/**
 * Goes from 68,84 round the chin at y 138 and back along an upper edge near y 102. The mouth, at
 * about y 112, lies inside it, so person has to paint the features after the beard.
 */
const BEARD = 'M68 84c0 34 10 54 32 54s32-20 32-54c-3 8-4 14-8 20-6-4-16-5-24-2-8-3-18-2-24 2-4-6-5-12-8-20Z'
/**
 * Closer to the face than the full beard: the chin ends at y 133 instead of 138, and the upper
 * edge dips to 106 in the middle. Stubble, short and both share it and differ in opacity.
 */
const SHORT_BEARD = 'M69 88c1 28 12 45 31 45s30-17 31-45c-2 9-4 17-9 22-5-5-14-7-22-4-8-3-17-1-22 4-5-5-7-13-9-22Z'
/**
 * Symmetric about x 100, from 85 to 115, with its lower edge just above the mouth lines that start
 * near y 112.
 */
const MOUSTACHE = 'M85 108.500c4-4.500 11-5.500 15-2.500 4-3 11-2 15 2.500-4 3.500-10 3.500-15 1-5 2.500-11 2.500-15-1Z'

/**
 * none has to stay an empty string under this very name: person's filter drops the string, while
 * features compares the name to choose the lip colour. Opacity alone separates stubble at 0.22
 * from short at 0.9.
 */
export const BEARDS = {
  none: '',
  stubble: shape(SHORT_BEARD, HAIR, faint(0.22)),
  short: shape(SHORT_BEARD, HAIR, faint(0.9)),
  full: shape(BEARD, HAIR) + shine('M78 116c3 7 8 11 13 13', 0.1),
  moustache: shape(MOUSTACHE, HAIR),
  goatee: shape(MOUSTACHE, HAIR, faint(0.92)) + shape('M91 119q9 3.500 18 0c1 9-2 14.500-9 14.500s-10-5.500-9-14.500Z', HAIR, faint(0.92)),
  both: shape(SHORT_BEARD, HAIR, faint(0.26)) + shape(MOUSTACHE, HAIR),
}

/** Cloth with its pattern. */
const cloth = (d, more = '') => shape(d, OWN, more) + shape(d, 'url(#pattern)', more)
/**
 * A see-through dark line deepens whatever colour lies beneath, so one tone serves all cloth. It
 * must follow the cloth in the string or the cloth would hide it.
 */
const fold = (d, opacity = 0.2) => line(d, '#1a0f2e', 1.8, faint(opacity))

/** A cap under scarves that cover all hair. */
const undercap =
  shape('M68 88c-2-28 12-40 32-40s34 12 32 40c-4-15-14-26-32-26s-28 11-32 26Z', OWN) +
  shape('M68 88c-2-28 12-40 32-40s34 12 32 40c-4-15-14-26-32-26s-28 11-32 26Z', '#1a0f2e', faint(0.3))

/** Scarves in different styles, with hair where it would show. */
export const SCARVES = {
  loose: {
    back: cloth('M55 100c-6-48 13-73 45-73s51 25 45 73c-1 24 0 52 3 76H52c3-24 4-52 3-76Z'),
    front: shape('M67 88c0-30 12-43 33-43s33 13 33 43c-6-14-15-23-28-32-10 10-26 18-38 32Z', HAIR),
    over:
      cloth(
        'M54 100c-4-48 14-74 46-74s50 26 46 74c-1 30-14 44-40 52-30 4-51-20-52-52Zm14-14c0 30 12 46 32 46s32-16 32-46c0-26-12-40-32-40S68 60 68 86Z',
        ' fill-rule="evenodd"',
      ) + shine('M64 62c6-16 18-25 32-27', 0.3),
    chest:
      cloth('M58 126c14 22 46 28 86 6 10 10 6 36-10 48-30 4-64-8-80-26-2-10 0-20 4-28Z') +
      fold('M64 140c20 16 48 20 76 8M70 156c18 10 40 14 62 10'),
  },
  draped: {
    back: cloth('M53 112c-8-58 13-86 47-86s55 28 47 86c-1 20 0 44 3 64H50c3-20 4-44 3-64Z'),
    front: shape('M66 100c-6-38 10-58 34-58s40 20 34 58c-3-20-12-31-27-41-14 12-32 21-41 41Z', HAIR),
    over:
      cloth(
        'M50 114c-6-60 16-90 50-90s56 30 50 90c-1 22 4 44 12 72-12 10-26 12-38 6 8-22 14-48 14-82 0-42-12-67-38-67S62 68 62 110c0 34 6 60 14 82-12 6-26 4-38-6 8-28 13-50 12-72Z',
      ) +
      fold('M57 118c2 26-2 48-10 72M143 118c-2 26 2 48 10 72', 0.16) +
      shine('M62 66c6-17 17-27 32-30', 0.3),
  },
  wrapped: {
    back: cloth('M57 96c-4-46 13-69 43-69s47 23 43 69c-1 24 0 56 3 80H54c3-24 4-56 3-80Z'),
    front: undercap,
    over:
      cloth(
        'M56 98c-4-48 14-72 44-72s48 24 44 72c-1 28-16 44-44 44S57 126 56 98Zm15-10c0 26 12 42 29 42s29-16 29-42c0-21-11-32-29-32S71 67 71 88Z',
        ' fill-rule="evenodd"',
      ) +
      fold('M62 84c2-22 12-38 30-44M64 104c6 18 18 28 34 32', 0.16) +
      shine('M70 52c5-8 12-13 21-15', 0.3),
    chest:
      cloth('M62 128c20 18 56 18 76 0 10 8 14 20 10 32-26 20-70 20-96 0-4-12 0-24 10-32Z') +
      fold('M60 146c26 16 54 16 80-2M72 160c18 8 40 8 58 0'),
  },
  hood: {
    back: cloth('M57 96c-4-46 13-69 43-69s47 23 43 69c-1 24 0 56 3 80H54c3-24 4-56 3-80Z'),
    front: undercap,
    over:
      cloth(
        'M56 96c-4-48 14-72 44-72s48 24 44 72c0 20 4 34 13 45 10 16-16 48-57 52-41-4-67-36-57-52 9-11 13-25 13-45Zm15-9c0 27 11 44 29 44s29-17 29-44c0-20-10-31-29-31S71 67 71 87Z',
        ' fill-rule="evenodd"',
      ) +
      fold('M100 134c-2 20-2 42 0 66M74 128c-4 18-14 34-26 44M126 128c4 18 14 34 26 44', 0.18) +
      shine('M68 54c6-10 13-15 23-17', 0.2),
  },
  tied: {
    back: cloth('M57 100c-5-48 14-73 43-73s48 25 43 73q-2 22-12 34H69q-10-12-12-34Z'),
    front: shape('M67 90c-2-30 11-45 33-45s35 15 33 45c-5-13-14-22-27-30-12 8-29 16-39 30Z', HAIR),
    over:
      cloth(
        'M57 100c-5-48 14-73 43-73s48 25 43 73c-2 22-16 36-34 40h-18c-18-4-32-18-34-40Zm11-14c0 30 12 46 32 46s32-16 32-46c0-26-12-41-32-41S68 60 68 86Z',
        ' fill-rule="evenodd"',
      ) + shine('M66 58c6-12 14-19 27-21', 0.3),
    chest:
      cloth('M94 138c-16 8-26 22-30 40 16-2 30-14 37-32ZM106 138c16 8 26 22 30 40-16-2-30-14-37-32Z') +
      shape('M92 134h16l2 12q-10 7-20 0Z', OWN) +
      fold('M92 146c-8 8-14 16-18 26M108 146c8 8 14 16 18 26'),
  },
  turban: {
    back: '',
    front: both(shape('M67 88c0-8 1-13 4-18l8 2c-6 6-8 13-9 24-2-2-3-4-3-8Z', HAIR)),
    over:
      cloth('M66 78c-8-34 8-54 34-54s42 20 34 54c-8-10-20-16-34-16s-26 6-34 16Z') +
      cloth('M86 34c2-14 12-22 24-18 8 8 4 20-8 26-8 2-14-2-16-8Z') +
      fold('M70 66c8-16 22-26 42-30M74 46c14 2 34 10 54 22', 0.2) +
      shine('M74 46c5-7 10-10 17-12', 0.3),
    ears: true,
  },
}

/** A round neckline with its trim. */
const neckline = (tone) => shape('M86 141h28v7q-14 17-28 0Z', FACE) + line('M85 149q15 18 30 0', tone, 4, faint(0.85))

/** Clothes over the shoulders. `tone` is their second colour. */
export const CLOTHES = {
  crew: (tone) => neckline(tone),
  // The skin narrows to a point at 100,178, and the trim runs to 100,180, so its thick stroke
  // covers the cut edge. Move both together.
  vneck: (tone) => shape('M86 141h28v7l-14 30-14-30Z', FACE) + line('M85 149l15 31 15-31', tone, 4),
  // The tone colours only the collar; the shirt itself is the shoulder shape beneath. Buttons come
  // after the seam at x 100 to sit on top of it. Their rows hold one number each because each
  // hands a row's items over as arguments.
  shirt: (tone) =>
    shape('M84 144q16 13 32 0l-16 24Z', FACE) +
    both(shape('M84 140l16 28-15 13-16-31Z', tone)) +
    line('M100 170v100', '#1a0f2e', 1.6, faint(0.25)) +
    each([[186], [206], [226]], (y) => dot(100, y, 1.8, '#fff', faint(0.7))),
  // The two cords end at 194 and 190, so they are drawn separately instead of mirrored.
  hoodie: (tone) => shape('M69 147q31 30 62 0l10 12q-41 38-82 0Z', tone) + line('M89 170v24M111 170v20', '#fff', 2.4, faint(0.8)),
  // Needs no patch of skin: the collar's upper edge dips to y 146 in the middle, and the neck that
  // person has already painted shows above it.
  polo: (tone) => shape('M70 136q30 20 60 0l6 18q-36 24-72 0Z', tone) + line('M68 150q32 20 64 0', '#1a0f2e', 1.5, faint(0.18)),
  // The tone is the garment underneath, a panel narrowing to 100,270. Skin goes over it, and the
  // lapels come last in the jacket's own colour, hiding the panel's edges.
  blazer: (tone) =>
    shape('M83 143q17 14 34 0l6 30-23 97-23-97Z', tone) +
    shape('M86 143q14 11 28 0l-14 20Z', FACE) +
    both(
      shape('M82 144l18 78-10 12-30-74Z', CLOTH) +
        line('M82 144l18 78', '#1a0f2e', 1.6, faint(0.35)) +
        line('M66 168l14 2', '#1a0f2e', 1.5, faint(0.25)),
    ),
  // Layered like the blazer, but the panel widens to 54 units at the hem. The white stitching
  // repeats the collar's outline, so a change to one path belongs in the other as well.
  denim: (tone) =>
    shape('M83 143q17 14 34 0l10 127H73Z', tone) +
    shape('M86 143q14 11 28 0l-14 14Z', FACE) +
    both(
      shape('M83 140l-16 11 10 26 16-17Z', CLOTH) +
        line('M83 140l-16 11 10 26 16-17M84 172l-2 98M52 196h22', '#fff', 1.3, faint(0.4)) +
        dot(79, 200, 2, GOLD),
    ),
  // The straps end at y 198, below the bib's upper edge, and the bib is painted after them to hide
  // the ends. The buttons at y 199 go on last, over the join.
  overalls: (tone) =>
    neckline(tone) + both(shape('M66 158l12-7 9 47H66Z', tone)) + shape('M61 192q39 8 78 0l4 78H57Z', tone) + both(dot(76, 199, 3.6, GOLD)),
  // Steps of 8 across alternate 9 down and 9 up. Sixteen steps take the first row from x 36 to 164
  // and back to its starting height; the second has 17, so it ends 9 lower, at 168,221.
  knit: (tone) =>
    shape('M77 139q23 15 46 0l4 13q-27 18-54 0Z', tone) +
    line(`M36 196${times(16, (i) => `l8 ${i % 2 ? -9 : 9}`)}`, tone, 3.4) +
    line(`M32 212${times(17, (i) => `l8 ${i % 2 ? -9 : 9}`)}`, '#fff', 2, faint(0.5)),
  // The stripes widen downwards, from 124 units to 152, to follow the shoulders, and sag 13 in the
  // middle. The neckline comes last so that its skin and trim cover any stripe at the throat.
  striped: (tone) => line('M38 182q62 26 124 0M30 200q70 28 140 0M26 218q74 28 148 0M24 236q76 28 152 0', tone, 6.5) + neckline(tone),
  // The side panels are mirrored, but the gold badge stays outside both, so it appears on one side
  // only.
  jersey: (tone) =>
    both(shape('M62 152l-14 7 6 111h14Z', tone)) +
    shape('M86 141h28v7l-14 20-14-20Z', FACE) +
    line('M85 149l15 21 15-21', tone, 4.5) +
    shape('M116 184h12v8q-6 8-12 0Z', GOLD),
  // The strip hanging from the collar is drawn once, right of the middle, and has its own shading
  // line. Wrapping it in both would give the wearer two.
  coat: (tone) =>
    shape('M72 137c18 12 38 12 56 0l9 19c-24 17-50 17-74 0Z', tone) +
    shape('M108 156l17-4 8 52-17 4Z', tone) +
    line('M70 149c18 11 40 11 60 0M112 164l3 38', '#1a0f2e', 1.6, faint(0.22)) +
    line('M100 176v94', '#1a0f2e', 1.8, faint(0.3)),
  // Skin is painted over the shoulders first, then the straps, then the bodice in the clothes'
  // colour. The bodice covers the straps' lower ends at y 198, so this order can't change.
  straps: (tone) =>
    shape('M20 270c0-86 22-113 64-122q16 9 32 0c42 9 64 36 64 122Z', FACE) +
    both(line('M68 154l6 44', tone, 5)) +
    shape('M36 206c14-10 30-12 44-10 12 8 28 8 40 0 14-2 30 0 44 10l10 64H26Z', CLOTH),
  // The trim is an open path down one side, across and up the other. It leaves the top free,
  // because there the skin continues into the neck.
  square: (tone) => shape('M76 149q24 10 48 0l2 33q-26 6-52 0Z', FACE) + line('M75 150l-1 32q26 6 52 0l-1-32', tone, 3),
  // Six buttons per side drift outwards as they descend, from 69,168 to 67,253, in line with the
  // slanting front edge. Both the edge and the buttons are mirrored.
  manto: (tone) =>
    shape('M84 143q16 13 32 0l8 127H76Z', tone) +
    shape('M86 143q14 11 28 0l-14 14Z', FACE) +
    both(line('M83 142c-6 40-8 84-8 128', '#fff', 2.4, faint(0.45)) + times(6, (i) => dot(69 - i * 0.4, 168 + i * 17, 2, tone))),
  // Straps and bib share one tone, so the place where the straps run into the bib at about y 196
  // doesn't show. The short dark line at y 222 suggests a pocket.
  apron: (tone) =>
    neckline(tone) +
    both(line('M76 146l6 50', tone, 5)) +
    shape('M66 192q34 9 68 0l6 78H60Z', tone) +
    line('M84 222h32', '#1a0f2e', 1.6, faint(0.25)),
}

/**
 * Begins with a space because it is pasted straight after another attribute. The last two hex
 * digits of the tint are its opacity: 2a is 42 of 255, about 16 percent, so the eyes stay visible
 * through the lens.
 */
const frame = (tint) => ` fill="${tint}" stroke-width="2.300"`
/**
 * One lens with its arm is mirrored, while the bridge crosses the middle and is drawn once. The
 * bridge must therefore start at the lens's inner edge and end at 200 minus that x. The keys also
 * feed crowd's deck, where blanks stand for no glasses.
 */
export const GLASSES = {
  // With centre 87.5 and radius 11 the lens ends at 98.5 and its mirror image begins at 101.5,
  // which is exactly the bridge's span of 3.
  round: (tone) =>
    `<g stroke="${tone}">${both(`<circle cx="87.500" cy="90" r="11"${frame('#cfe0ff2a')}/><path d="M76.500 88l-7-2" stroke-width="2.200"/>`)}<path d="M98.500 88q1.500-1.500 3 0" fill="none" stroke-width="2.200"/></g>`,
  square: (tone) =>
    `<g stroke="${tone}">${both(`<path d="M76 82h21q1.500 0 1.500 2c0 9-3 14-10.500 14S75 93 74.500 84q0-2 1.500-2Z"${frame('#ffffff24')}/><path d="M75 85l-6-1" stroke-width="2.200"/>`)}<path d="M98 86q2-1.500 4 0" fill="none" stroke-width="2.200"/></g>`,
  // The outer corner at 73,80 is higher than the inner one at 97,84, which gives the upswept look.
  cat: (tone) =>
    `<g stroke="${tone}">${both(`<path d="M73 80c8 2 17 1 24 4 2 8-3 14-10 14S74 91 73 80Z"${frame('#ffffff26')}/><path d="M74 84l-5-1" stroke-width="2.200"/>`)}<path d="M97 87q3-1.500 6 0" fill="none" stroke-width="2.200"/></g>`,
  // The thinner stroke is set once on the group, and lens, arm and bridge inherit it, so this
  // entry doesn't use frame.
  wire: (tone) =>
    `<g stroke="${tone}" stroke-width="1.500">${both('<ellipse cx="87.500" cy="90" rx="11" ry="9" fill="#ffffff20"/><path d="M76.500 88l-7-2"/>')}<path d="M98.500 88q1.500-1.500 3 0" fill="none"/></g>`,
}

/**
 * Painted last inside the tilted head, over hair, glasses and scarf, so these lean with it. The
 * tone is extraTone, which carried things receive as well; pearls and shades ignore it.
 */
export const EXTRAS = {
  // The ring's top, at y 101.5, lies just below the ear, so a change to the ear's position in
  // person needs one here too.
  hoops: (tone) => both(`<circle cx="67" cy="108" r="6.500" fill="none" stroke="${tone}" stroke-width="2.200"/>`),
  drops: (tone) => both(shape('M67 103l3 6-3 9-3-9Z', tone)),
  pearls: () => both(dot(67.5, 102, 2.8, '#fffaf0')),
  // One petal above the centre is turned about 130,59 in steps of 72 degrees, five to the full
  // circle. The gold dot follows to cover the petals' inner ends.
  flower: (tone) =>
    each([[0], [72], [144], [216], [288]], (turn) => oval(130, 53, 4.4, 6, tone, ` transform="rotate(${turn} 130 59)"`)) +
    dot(130, 59, 3.4, GOLD),
  // A closed crescent, 12 units deep at the top and narrowing to its ends, so it seems to wrap
  // around the head.
  band: (tone) =>
    shape('M66 70c4-20 16-30 34-30s30 10 34 30l-4 3c-5-13-15-21-30-21s-25 8-30 21Z', tone) + shine('M74 58c5-6 10-9 17-10', 0.4),
  // These rest on the hair, between about y 50 and 64, far above the eyes near 90. crowd gives
  // their wearer no other glasses.
  shades: () =>
    shape('M70 53q14-8 28-3c1 8-4 14-13 14-8 0-14-4-15-11ZM102 50q14-5 28 3c-1 7-7 11-15 11-9 0-14-6-13-14Z', '#241a33') +
    line('M78 55l6 5M110 54l6 5', '#fff', 2, faint(0.4)),
  // The cups come after the band to cover its ends at y 88. Only they take the tone; the band
  // keeps its light colour.
  headphones: (tone) =>
    line('M64 88c-2-40 14-60 36-60s38 20 36 60', '#f7f3ff', 5.5) +
    both(shape('M58 84q0-6 6-6h4v28h-4q-6 0-6-6Z', tone) + shape('M66 78h3q4 0 4 4v20q0 4-4 4h-3Z', '#2a1a2e', faint(0.5))),
  // The brim's path is painted twice, first in the tone and then in faint dark, which gives a
  // darker shade of any tone without a second colour. Change both copies together.
  beanie: (tone) =>
    shape('M64 70c-4-30 14-44 36-44s40 14 36 44Z', tone) +
    shape('M62 60c24-8 52-8 76 0 3 5 3 11 0 16-24-7-52-7-76 0-3-5-3-11 0-16Z', tone) +
    shape('M62 60c24-8 52-8 76 0 3 5 3 11 0 16-24-7-52-7-76 0-3-5-3-11 0-16Z', '#1a0f2e', faint(0.18)) +
    line('M74 58v14M87 55v15M100 54v15M113 55v15M126 58v14', '#fff', 1.5, faint(0.22)) +
    shine('M74 50c5-9 13-14 22-15', 0.3),
  // The peak reaches 146 on the right but only 62 on the left, so the cap points slightly aside.
  // Its path is repeated in faint dark, as on the beanie.
  cap: (tone) =>
    shape('M66 66c-4-26 13-38 34-38s38 12 34 38q-34-8-68 0Z', tone) +
    shape('M64 64q36-10 72 0c8 4 12 9 10 12-28-6-62-7-84-1-2-4-1-8 2-11Z', tone) +
    shape('M64 64q36-10 72 0c8 4 12 9 10 12-28-6-62-7-84-1-2-4-1-8 2-11Z', '#1a0f2e', faint(0.25)) +
    dot(100, 28, 2.6, tone) +
    shine('M76 50c5-7 12-11 21-12', 0.28),
}

/**
 * The keys must be spelled exactly like colours in crowd's extraTone list. Any other tone falls
 * back to the orange coat, so a changed colour there would quietly change the cat.
 */
const CATS = { '#f4426e': ['#5a5468', '#38324a'], '#6474cf': ['#f6f0ea', '#d8c8b8'], other: ['#f0a04a', '#c8702a'] }

/** Things that people carry. `behind` is behind the shoulders. */
export const CARRIED = {
  backpack: {
    // Only the straps are drawn, over the clothes but under the part of a scarf that lies on the
    // chest.
    before: (tone) =>
      both(shape('M63 153l11-4c-4 30-4 70-2 121H58c-2-50 0-90 5-117Z', tone) + line('M60 196h12', '#1a0f2e', 3, faint(0.3))),
  },
  bag: { before: (tone) => shape('M126 149l9 3-72 118H49Z', tone) + line('M131 152L57 270', '#1a0f2e', 1.4, faint(0.25)) },
  guitar: {
    // The neck reaches down to y 200, and person paints the shoulders over its lower end, so no
    // body is needed. The six frets are 15 apart, from y 66 to 141, and the group's rotation tilts
    // all parts together.
    behind: () =>
      `<g transform="translate(-2 46) rotate(11 150 160)">${shape('M145 50h10v150h-10Z', '#6b3a22')}${shape('M142 22h16l-2 32h-12Z', '#3f2016')}${times(6, (i) => line(`M145 ${66 + i * 15}h10`, '#f0d8a8', 1.4))}${line('M148 30v170M152 30v170', '#f8ecd0', 0.8)}${each([[28], [36], [44]], (y) => dot(141, y, 2.2, GOLD) + dot(159, y, 2.2, GOLD))}</g>`,
  },
  cat: {
    // person passes only the tone, so the coat comes from the default, looked up anew at each
    // call. Coordinates are relative to the head at 151,147. The head follows the body to cover
    // the join, and the face follows both.
    after: (tone, coat = CATS[tone] ?? CATS.other) =>
      `<g transform="translate(151 147)">${shape('M-17 44c-6-26 0-40 17-40s24 14 20 42q-18 10-37-2Z', coat[0])}${shape('M-15-12l-2-15 12 7h10l12-7-2 15c4 12-3 20-15 20s-19-8-15-20Z', coat[0])}${line('M-3-18v7M2-19v8M7-18v7M-14 22l9 3M-14 30l9 3M18 22l-9 3M18 30l-9 3', coat[1], 2)}${dot(-6, -5, 2.1, '#2a1a2e')}${dot(8, -5, 2.1, '#2a1a2e')}${shape('M-1.500-1h5l-2.500 3Z', '#e8607a')}${line('M-3 4q2 2 4-1 2 3 4 1M-12 0l-8-2M-12 3l-8 1M14 0l8-2M14 3l8 1', '#2a1a2e', 1, faint(0.6))}</g>`,
  },
}

/**
 * Each entry fills a tile of 16 by 16 that picture repeats at an angle. Scarf cloth is painted
 * plain first and with the tile on top, so gaps in a tile show the cloth's colour.
 */
export const PATTERNS = {
  plain: () => '',
  // The second dot is offset by half a tile both ways, which staggers the rows.
  dots: (tone) => dot(4, 4, 1.7, tone) + dot(12, 12, 1.7, tone),
  // The two short lines in the corners continue the stripes of neighbouring tiles. Without them
  // the thick diagonal would show notches where tiles meet.
  stripes: (tone) => line('M0 16L16 0M-4 4L4-4M12 20l8-8', tone, 1.8, faint(0.75)),
  // Both directions of a band are in one path, so their crossing is stroked once and doesn't turn
  // darker than the rest.
  checks: (tone) => line('M0 4h16M4 0v16', tone, 6, faint(0.22)) + line('M0 12h16M12 0v16', tone, 0.8, faint(0.55)),
  // Petals reach at most 5.9 from the centre at 8,8, so the flower stays between 2.1 and 13.9 and
  // isn't cut by the tile's edge.
  flowers: (tone) =>
    each([[0], [72], [144], [216], [288]], (turn) => oval(8, 5, 1.9, 2.9, tone, ` transform="rotate(${turn} 8 8)"`)) +
    dot(8, 8, 1.5, '#ffcf5a'),
}
