// The scenes on the roofs: a greeting, a game, a prize and a picture.
import { bubble, cup, die, giftBox, giftLid, hand, heart, knight, pin, plant, SPARKLE } from './art.mjs'
import { place, roofs } from './city.mjs'
import { box, disc, EASE, fill, group, keys, line } from './lottie.mjs'

const onRoofs = (shown, list) => list.map((layer) => ({ on: roofs.name, shown, ...layer }))

/** Appears with a slight overshoot. */
export const pop = (at, size = 100) => ({
  size: keys([at, 0, EASE.out], [at + 9, size * 1.12], [at + 16, size * 0.97], [at + 22, size]),
}) // biome-ignore format: one movement

/** A hand that waves four times, starting at this frame. */
export const waving = (at) =>
  group([hand], {
    turn: keys([at, 0], [at + 7, 20], [at + 14, -14], [at + 21, 18], [at + 28, -10], [at + 36, 0]),
  })

// A string of lights between two roofs. They light up as the spark passes.

const BULBS = Array.from({ length: 9 }, (_, k) => {
  const along = (k + 0.5) / 9
  return [412 + along * 256, 452 - along * 34 + 4 * 52 * along * (1 - along)]
})
const bulb = ([x, y], k) => [
  fill(disc(x, y + 9, 5, 7), 'lavender', 80),
  fill([disc(x, y + 9, 17)], 'peach', keys([28 + k * 2, 0, EASE.out], [32 + k * 2, 40])),
  fill([disc(x, y + 9, 6, 8)], 'white', keys([28 + k * 2, 0, EASE.out], [32 + k * 2, 100])),
]

export const hello = onRoofs(
  [0, 110],
  [
    { name: 'String of lights', things: [line('M412 564V452M668 524V418', 'shadow', 7), line('M412 452C500 508 590 490 668 418', 'shadow', 3.5), BULBS.map(bulb)] },
    { name: 'Plant', things: plant, at: place(0, 188, 561) },
    { name: 'Her', things: pin('sara', 'brand'), at: place(0, 285, 562), size: 118 },
    { name: 'Him', things: pin('arash', 'mint'), at: place(0, 785, 522), ...pop(6, 118) },
    { name: 'Her hello', things: bubble(waving(18)), at: place(0, 398, 318), ...pop(12, 115) },
    { name: 'His heart', things: bubble(group([heart], { size: 68, at: [0, -1] }), -1), at: place(0, 664, 262), ...pop(48, 115) },
  ],
) // biome-ignore format: one line a thing

// A chess board on a roof, seen from a player's seat.

const COLUMNS = 8
const [BACK, FRONT] = [545, 608]
/** The left edge of a column at a depth from 0 (back) to 1. */
const edge = (column, depth) => {
  const left = 190 - depth * 62
  return `${Math.round(left + ((1080 - 2 * left) * column) / COLUMNS)} ${Math.round(BACK + (FRONT - BACK) * depth)}`
}
const square = (column, row) => {
  const [top, bottom] = [row * 0.44, row ? 1 : 0.44]
  return `M${edge(column, top)}L${edge(column + 1, top)}L${edge(column + 1, bottom)}L${edge(column, bottom)}Z`
}
const darkSquares = [0, 1].flatMap((row) => Array.from({ length: COLUMNS }, (_, k) => k).filter((k) => (k + row) % 2).map((k) => square(k, row))) // biome-ignore format: one board
const board = [
  fill(`M${edge(0, 0)}L${edge(8, 0)}L${edge(8, 1)}L${edge(0, 1)}Z`, 'white'),
  fill(darkSquares, 'brand'),
  fill(`M${edge(0, 1)}L${edge(8, 1)}V${FRONT + 13}H128Z`, 'lavender'),
]

export const play = onRoofs(
  [60, 212],
  [
    { name: 'Board', things: board, at: place(1, 0, 0) },
    { name: 'Her at the board', things: pin('sara', 'brand'), at: place(1, 222, 556), size: 100 },
    { name: 'Him at the board', things: pin('arash', 'mint'), at: place(1, 858, 556), size: 100 },
    { name: 'Shadow of the knight', things: fill(disc(0, 0, 56, 9), 'shadow', 35), at: keys([112, place(1, 388, 592), EASE.even], [137, place(1, 500, 592)]), size: keys([112, 100], [125, 55], [137, 100]) },
    {
      name: 'Knight',
      things: knight,
      at: keys([112, place(1, 385, 590), EASE.out], [125, place(1, 440, 430), EASE.in], [137, place(1, 497, 590)]),
      size: keys([106, 118], [112, [128, 104], EASE.out], [120, [110, 128]], [135, [112, 126], EASE.out], [140, [132, 100]], [150, 118]),
    },
    {
      name: 'Die',
      things: die(6),
      at: keys([106, place(1, 800, 300), EASE.in], [123, place(1, 740, 556), EASE.out], [132, place(1, 700, 470), EASE.in], [142, place(1, 664, 556)]),
      turn: keys([106, 330, EASE.even], [142, 0]),
      size: 122,
    },
  ],
) // biome-ignore format: one line a thing

// A gift that the spark opens.

const ray = (turn) => {
  const point = (side) => `${Math.round(Math.cos(turn + side) * 620)} ${Math.round(Math.sin(turn + side) * 620)}`
  return `M0 0L${point(-0.09)}L${point(0.09)}Z`
}
const rays = Array.from({ length: 12 }, (_, k) => ray((k / 6) * Math.PI))

const CONFETTI = [[-262, -250, 'mint'], [-180, -345, '#ff4f78'], [-84, -408, 'peach'], [92, -416, 'mint'], [186, -340, 'white'], [268, -246, '#ff4f78'], [-312, -150, 'white'], [316, -140, 'peach']] // biome-ignore format: one throw
const piece = ([x, y, color], k) => ({
  name: `Confetti ${k + 1}`,
  things: k % 2 ? fill(SPARKLE, color) : fill(box(-9, -14, 18, 28, 6), color),
  at: keys([218, place(2, 540, 470), EASE.out], [240 + k, place(2, 540 + x, 570 + y)], [312, place(2, 540 + x * 1.06, 600 + y)]),
  turn: keys([218, 0, EASE.out], [312, k % 2 ? 60 : 200]),
  size: keys([218, 20, EASE.out], [232, 95]),
})

/** Unlike the rest of this scene, behind the roofs. */
export const shine = {
  name: 'Shine',
  shown: [216, 312],
  things: [fill(rays, 'peach', 20), fill(disc(0, 0, 230), 'peach', 14), fill(disc(0, 0, 165), 'peach', 20)],
  at: keys([276, [540, 380]], [312, [-460, 380]]),
  turn: keys([216, -14, EASE.even], [312, 14]),
  shows: keys([216, 0], [230, 100], [276, 100], [292, 0]),
}

export const surprise = [
  ...onRoofs([218, 314], [
    ...CONFETTI.map(piece),
    { name: 'Cup', things: cup, at: keys([218, place(2, 540, 500), EASE.back], [244, place(2, 540, 352)], [278, place(2, 540, 362)]), size: keys([218, 50, EASE.back], [242, 185]) },
  ]),
  ...onRoofs([160, 314], [
    { name: 'Gift', things: giftBox, at: place(2, 540, 584), size: keys([206, 100], [214, [108, 88], EASE.out], [222, [94, 108]], [232, 100]) },
    { name: 'Lid', things: giftLid, at: keys([214, place(2, 540, 472), EASE.out], [232, place(2, 715, 390), EASE.in], [250, place(2, 768, 640)]), turn: keys([214, 0, EASE.out], [250, 158]) },
  ]),
] // biome-ignore format: one line a thing

// A photo on a line. Its background changes with each style.

/** Position of the user's own picture, inside the photo and later. */
export const PICTURE = [540, 350]
const [X, Y] = PICTURE

const TOP = 148
const photoMoves = {
  on: roofs.name,
  shown: [250, 392],
  at: place(3, X, Y - TOP),
  from: [0, -TOP],
  turn: keys([312, -6], [332, 3], [354, -2], [378, 0]),
  size: keys([378, 100, EASE.in], [390, 60]),
  shows: keys([380, 100], [390, 0]),
}
/** It hangs on a string of lights and swings slightly. */
const sag = (x) => 96 + 106 * (1 - ((x - X) / 640) ** 2)
export const washingLine = {
  name: 'Line of the photo',
  on: roofs.name,
  shown: [250, 392],
  at: place(3, 0, 0),
  shows: photoMoves.shows,
  things: [
    line('M-100 96C230 236 850 236 1180 96', 'shadow', 4),
    [-60, 60, 180, 300, 780, 900, 1020, 1140].map((x) => [fill(disc(x, sag(x) + 10, 19), 'peach', 35), fill(disc(x, sag(x) + 10, 7, 9), 'white')]),
  ],
} // biome-ignore format: one line
const film = box(-112, -122, 224, 206, 14)
export const photo = {
  name: 'Photo',
  ...photoMoves,
  things: [
    fill(box(-134, -132, 268, 310, 26), 'shadow', 30),
    fill(film, 'brand'),
    fill(film, 'mint', keys([330, 0], [336, 100])),
    fill(film, '#ff7a9c', keys([348, 0], [354, 100])),
    fill(film, 'brand', keys([366, 0], [374, 100])),
    fill(disc(64, -74, 24), 'white', 85),
  ],
}
export const photoFrame = {
  name: 'Photo frame',
  ...photoMoves,
  things: [
    fill([box(-128, 84, 256, 80, 18), box(-128, -138, 18, 290, 9), box(110, -138, 18, 290, 9), box(-128, -138, 256, 18, 9)], 'white'),
    group([heart], { at: [-84, 124], size: keys([334, 56, EASE.out], [340, 84], [350, 60]) }),
    fill([box(-46, 112, 120, 10, 5), box(-46, 130, 76, 10, 5)], 'lavender', 80),
    fill(film, 'white', keys([314, 0, EASE.out], [318, 95], [332, 0])),
    fill([box(-78, -156, 10, 30, 4), box(68, -156, 10, 30, 4)], 'peach'),
  ],
}
