import { EMOJI_CHAR, graphemeSegmenter } from '#/ui/text/emoji'

const LONGEST = 48

/** The emoji of a message that is nothing else, and not many. Null: it is a text. */
export function bigEmojiOf(text: string, most = 3): string[] | null {
  const words = text.trim()
  if (!words || words.length > LONGEST || !EMOJI_CHAR.test(words)) return null
  const found: string[] = []
  for (const { segment } of graphemeSegmenter()?.segment(words) ?? []) {
    if (!segment.trim()) continue
    // Digits on keys are digits.
    if (!EMOJI_CHAR.test(segment) || /[\p{L}\p{N}]/u.test(segment)) return null
    found.push(segment)
    if (found.length > most) return null
  }
  return found.length ? found : null
}
