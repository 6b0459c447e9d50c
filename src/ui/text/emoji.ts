import type { ReactNode } from 'react'

/** A drawn sign, or half a flag. */
export const EMOJI_CHAR = /[\p{Extended_Pictographic}\p{Regional_Indicator}]/u
export const PICTOGRAPHIC = /\p{Extended_Pictographic}/u

let segmenter: Intl.Segmenter | null | undefined

/** Cuts a text into what people take for one character: a family or a flag is never torn. Null where the phone can't. */
export function graphemeSegmenter(): Intl.Segmenter | null {
  segmenter ??= typeof Intl.Segmenter === 'function' ? new Intl.Segmenter(undefined, { granularity: 'grapheme' }) : null
  return segmenter
}

/** Draws an emoji, or leaves it to the font. */
export type EmojiRenderer = (character: string) => ReactNode

/** The text with its emoji drawn; null when there is nothing to draw. */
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
