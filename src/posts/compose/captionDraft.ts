import { dropFormDraft, formDraft, keepFormDraft } from '#/lib/formDrafts'
import { numberNow } from '../postRecords'

const formOf = (post: number) => `caption:${numberNow(post)}`

/** The edited caption of a published post if it wasn't saved, otherwise the published one. */
export const unsavedCaption = (post: number, published: string): string => formDraft(formOf(post))?.caption || published

export function keepCaption(post: number, caption: string, published: string): void {
  if (caption.trim() && caption.trim() !== published.trim()) keepFormDraft(formOf(post), { caption })
  else dropCaption(post)
}

/** Called when the edit was saved or discarded, and when the post is deleted. */
export const dropCaption = (post: number): void => dropFormDraft(formOf(post))
