/**
 * Numbers from 0 up to 1 that follow from a text, always the same ones: who plays in a competition that this phone makes up. `seed`
 * is what they begin with.
 */
export function seededDraws(text: string): { seed: number; draw: () => number } {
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
