/**
 * Pseudo-random numbers from 0 up to 1 that are always the same for a text. They determine the players of generated competitions. `seed` is
 * the initial value.
 */
export function seededRandom(text: string): { seed: number; draw: () => number } {
  let state = 0
  for (let k = 0; k < text.length; k++) state = (Math.imul(31, state) + text.charCodeAt(k)) >>> 0
  return {
    seed: state,
    draw: () => {
      state = (Math.imul(1664525, state) + 1013904223) >>> 0
      return state / 2 ** 32
    },
  }
}
