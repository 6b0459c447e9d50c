import { EMOJI_CHAR, graphemeSegmenter } from '#/core/text/emoji'

const MAX_LENGTH = 48

/** The emoji of a message that consists only of a few emoji. Null: it is normal text. */
export function bigEmojiOf(text: string, most = 3): string[] | null {
  const words = text.trim()
  if (!words || words.length > MAX_LENGTH || !EMOJI_CHAR.test(words)) return null
  const found: string[] = []
  for (const { segment } of graphemeSegmenter()?.segment(words) ?? []) {
    if (!segment.trim()) continue
    // Keycap digits count as digits, not as emoji.
    if (!EMOJI_CHAR.test(segment) || /[\p{L}\p{N}]/u.test(segment)) return null
    found.push(segment)
    if (found.length > most) return null
  }
  return found.length ? found : null
}
