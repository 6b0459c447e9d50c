// The ludo board.
import { curve, mix, room } from './dsp.mjs'
import { air, note, skin, touch, wood } from './instruments.mjs'

const table = { ring: 0.22, wet: 0.12, dark: 3200 }

/** Placing a pawn: its foot, and the board below it. */
const step = (pitch, seed) =>
  room(
    mix(0.2, [
      [wood(pitch, { ring: 0.11, hard: 0.25, seed }), 0, 1],
      [skin(pitch / 3, { ring: 0.1, slap: 0.1, seed }), 0, 0.5],
    ]),
    table,
  )

/** A hand that sweeps a pawn off the board. */
const swing = () =>
  room(
    mix(0.4, [
      [air(0.26, curve([0, 420], [0.075, 2300], [0.26, 500]), curve([0, 0], [0.06, 1], [0.25, 0]), { seed: 33 }), 0, 1],
      [skin(120, { ring: 0.22, slap: 0.3 }), 0.05, 0.4],
      [touch(1300, 0.01, 34), 0.05, 0.3],
    ]),
    table,
  )

export const board = {
  'public/game/ludo/sfx/step-1.ogg': { start: 0.047, loud: -32, make: () => step(note(7), 1) },
  'public/game/ludo/sfx/step-2.ogg': { start: 0.079, loud: -32, make: () => step(note(4), 2) },
  'public/game/ludo/sfx/step-3.ogg': { start: 0.086, loud: -31.5, make: () => step(note(12), 3) },
  'public/game/ludo/sfx/kill-swing.mp3': { start: 0.018, loud: -32, make: swing },
}
