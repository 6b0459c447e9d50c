import { clamp } from '#/lib/clamp'

/** Converts a value to the raw number of a range input, and to its position on the track, from 0 to 1. */
export interface SliderScale {
  /** The raw range. */
  min: number
  max: number
  step: number
  toRaw: (value: number) => number
  fromRaw: (raw: number) => number
  toFraction: (value: number) => number
}

export const linearScale = (min: number, max: number, step = 1): SliderScale => ({
  min,
  max,
  step,
  toRaw: (value) => value,
  fromRaw: (raw) => raw,
  toFraction: (value) => (value - min) / (max - min || 1),
})

/** Each step multiplies the value by the same factor: steps are fine for small values and coarse for large ones. */
export function logScale(min: number, max: number, steps = 100): SliderScale {
  const span = Math.log(max / min)
  const toFraction = (value: number) => Math.log(clamp(value, min, max) / min) / span
  return {
    min: 0,
    max: steps,
    step: 1,
    toRaw: (value) => Math.round(steps * toFraction(value)),
    fromRaw: (raw) => min * Math.exp((raw / steps) * span),
    toFraction,
  }
}
