import { cutText } from '#/core/text/cutText'

/**
 * The text of a field, with at most so many characters, and the place of its cursor. If it is too long, the end of what was just typed or
 * pasted is cut, not the text behind it. The field's own limit would cut through an emoji.
 */
export function cutTyped(field: HTMLTextAreaElement, most: number): { text: string; caret: number } {
  const { value, selectionStart: end } = field
  const after = value.slice(end)
  const before = cutText(value.slice(0, end), most - after.length)
  // Changing the text moves the cursor to its end.
  if (before.length < end) requestAnimationFrame(() => field.setSelectionRange(before.length, before.length))
  return { text: before + after, caret: before.length }
}
