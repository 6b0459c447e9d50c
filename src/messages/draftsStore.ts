import { create } from 'zustand'
import type { Waiting } from '#/core/net/leaving'
import { kept } from '#/lib/keptStore'
import { mapped, shaped, text } from '#/lib/shapes'

/** What was written and not sent, by conversation. */
export const useDrafts = create<{ texts: Record<number, string | undefined> }>()(
  kept(() => ({ texts: {} }), { name: 'kv.chat.drafts', read: shaped({ texts: mapped(text) }) }),
)

export const draftOf = (id: number): string => useDrafts.getState().texts[id] ?? ''

/** Nothing but blanks is no draft. */
export function keepDraft(id: number, text: string): void {
  const draft = text.trim() ? text : ''
  if (draft === draftOf(id)) return
  const { [id]: _, ...others } = useDrafts.getState().texts
  useDrafts.setState({ texts: draft ? { ...others, [id]: draft } : others })
}

export const chatDraftsWait: Waiting = {
  called: 'leave.chats',
  count: () => Object.values(useDrafts.getState().texts).filter(Boolean).length,
}
