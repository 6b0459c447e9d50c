import type { ReactNode } from 'react'

/** An emoji, or half of a flag. */
export const EMOJI_CHAR = /[\p{Extended_Pictographic}\p{Regional_Indicator}]/u
export const PICTOGRAPHIC = /\p{Extended_Pictographic}/u

let segmenter: Intl.Segmenter | null | undefined

/** Splits a text into characters as people see them, so that a family or a flag stays whole. Null if the phone doesn't support this. */
export function graphemeSegmenter(): Intl.Segmenter | null {
  segmenter ??= typeof Intl.Segmenter === 'function' ? new Intl.Segmenter(undefined, { granularity: 'grapheme' }) : null
  return segmenter
}

/** Renders an emoji, or returns nothing so that the font shows it. */
export type EmojiRenderer = (character: string) => ReactNode

/** The text with its emoji rendered; null if there is nothing to render. */
export function splitEmoji(text: string, draw: EmojiRenderer): ReactNode[] | null {
  const cutter = PICTOGRAPHIC.test(text) ? graphemeSegmenter() : null
  if (!cutter) return null
  const pieces: ReactNode[] = []
  let plain = ''
  let drawn = false
  for (const { segment } of cutter.segment(text)) {
    const picture = PICTOGRAPHIC.test(segment) ? draw(segment) : null
    if (picture === null || picture === undefined) {
      plain += segment
      continue
    }
    if (plain) pieces.push(plain)
    pieces.push(picture)
    plain = ''
    drawn = true
  }
  if (plain) pieces.push(plain)
  return drawn ? pieces : null
}
