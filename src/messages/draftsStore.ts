import { create } from 'zustand'
import type { Waiting } from '#/core/net/leaving'
import { kept } from '#/lib/keptStore'
import { mapped, shaped, text } from '#/lib/shapes'

interface Drafts {
  texts: Record<number, string | undefined>
  /** Words that left the field with something that is still being looked at. A restart finds them among the others. */
  lent: readonly { id: number; text: string }[]
}

/** As if all that is still being looked at came back unsent. */
function allWords({ texts, lent }: Drafts): Drafts['texts'] {
  const all = { ...texts }
  for (const { id, text } of lent.toReversed()) all[id] = joined(text, all[id])
  return all
}
const joined = (...texts: (string | undefined)[]) => texts.filter((one) => one?.trim()).join('\n')

/** What was written and not sent, by conversation. */
export const useDrafts = create<Drafts>()(
  kept((): Drafts => ({ texts: {}, lent: [] }), {
    name: 'kv.chat.drafts',
    keep: (drafts) => ({ texts: allWords(drafts) }),
    read: shaped({ texts: mapped(text) }),
  }),
)

export const draftOf = (id: number): string => useDrafts.getState().texts[id] ?? ''

/** Nothing but blanks is no draft. */
export function keepDraft(id: number, text: string): void {
  const draft = text.trim() ? text : ''
  if (draft === draftOf(id)) return
  const { [id]: _, ...others } = useDrafts.getState().texts
  useDrafts.setState({ texts: draft ? { ...others, [id]: draft } : others })
}

/** Of a conversation that its owner deletes. */
export function dropDraft(id: number): void {
  keepDraft(id, '')
  useDrafts.setState(({ lent }) => ({ lent: lent.filter((one) => one.id !== id) }))
}

/** Keeps words that go with something which may still be refused. Call what it returns once that is decided: unsent, they are a draft again. */
export function lendWords(id: number, text: string): (isSent: boolean) => void {
  const words = { id, text }
  useDrafts.setState(({ lent }) => ({ lent: [...lent, words] }))
  return (isSent) => {
    const { lent } = useDrafts.getState()
    if (!lent.includes(words)) return
    useDrafts.setState({ lent: lent.filter((one) => one !== words) })
    if (!isSent) keepDraft(id, joined(text, draftOf(id)))
  }
}

export const chatDraftsWait: Waiting = {
  called: 'leave.chats',
  count: () => Object.values(useDrafts.getState().texts).filter(Boolean).length,
}
