import { dropFormDraft, formDraft, saveFormDraft } from '#/core/storage/formDrafts'
import { currentPostId } from '../postRecords'

const formOf = (post: number) => `caption:${currentPostId(post)}`

/** An unsaved edit of the caption. Without one, or if the caption was changed elsewhere since, this is the published caption. */
export function unsavedCaption(post: number, published: string): string {
  const { caption, before = published } = formDraft(formOf(post)) ?? {}
  return (before === published && caption) || published
}

export function saveCaptionDraft(post: number, caption: string, published: string): void {
  if (caption.trim() && caption.trim() !== published.trim()) saveFormDraft(formOf(post), { caption, before: published })
  else dropCaption(post)
}

/** Called when the edit was saved or discarded, and when the post is deleted. */
export const dropCaption = (post: number): void => dropFormDraft(formOf(post))
