import { graphemeSegmenter } from './emoji'

/** The beginning of a text, of at most so many characters as fields count them. What people take for one character stays whole. */
export function cutText(text: string, most: number): string {
  if (text.length <= most) return text
  const segmenter = graphemeSegmenter()
  if (!segmenter)
    return Array.from(text.slice(0, most + 1))
      .slice(0, -1)
      .join('')
  let end = 0
  // A family of four is eleven characters long: a little behind the limit is enough to know where it ends.
  for (const { index, segment } of segmenter.segment(text.slice(0, most + 64))) {
    if (index + segment.length > most) break
    end = index + segment.length
  }
  return text.slice(0, end)
}
