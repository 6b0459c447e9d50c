/*
 * Turns three custom properties of the theme into numbers that a graphic can use, and keeps them
 * up to date. They are read from the computed style of the element in the ref, parsed and put into
 * state; a change of `data-theme` on the root element repeats the reading.
 */
import { type RefObject, useLayoutEffect, useState } from 'react'

/** Red, green and blue, each from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number]
const GREY: Rgb = [0.5, 0.5, 0.5]

/** Reads a CSS colour. Returns grey if it isn't valid. */
export function parseColorText(text: string): Rgb {
  if (text.startsWith('#')) {
    const digits = text.slice(1)
    // Short forms are doubled, so `#f80` becomes `ff8800`. Of longer ones the first six digits
    // count, which drops an alpha value.
    const full = digits.length === 3 ? Array.from(digits, (digit) => digit + digit).join('') : digits.slice(0, 6)
    const value = Number.parseInt(full, 16)
    return Number.isNaN(value) ? GREY : [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255]
  }
  const [red, green, blue] = (text.match(/-?\d*\.?\d+/g) ?? []).map(Number)
  if (red === undefined || green === undefined || blue === undefined) return GREY
  // Guesses the scale from the largest number: 255, 128, 0 is divided by 255, while 0.2, 0.5, 1
  // stays as it is.
  const most = Math.max(red, green, blue) > 1 ? 255 : 1
  return [red / most, green / most, blue / most]
}

const NAMES = { cool: '--kv-brand', warm: '--kv-love-2', flash: '--kv-ink' } as const
type ClashColors = Record<keyof typeof NAMES, Rgb>

const NONE: ClashColors = { cool: GREY, warm: GREY, flash: GREY }

/** The theme's colours at an element, for graphics that CSS can't style. Updated when the theme changes. */
export function useClashColors(at: RefObject<Element | null>): ClashColors {
  const [colors, setColors] = useState(NONE)
  useLayoutEffect(() => {
    const readColors = () => {
      // The ref must be attached to an element by the time layout effects run.
      const style = getComputedStyle(at.current!)
      const readColor = (name: string) => parseColorText(style.getPropertyValue(name).trim())
      setColors({ cool: readColor(NAMES.cool), warm: readColor(NAMES.warm), flash: readColor(NAMES.flash) })
    }
    readColors()
    const observer = new MutationObserver(readColors)
    observer.observe(document.documentElement, { attributes: true, attributeFilter: ['data-theme'] })
    return () => observer.disconnect()
  }, [at])
  return colors
}
