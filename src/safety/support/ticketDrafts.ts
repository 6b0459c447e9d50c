import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'

/** What somebody writes to support. */
export interface TicketFields {
  category: string
  subject: string
  body: string
}

export interface TicketDraft extends TicketFields {
  /** The same for every try, so that one that arrived and lost its answer files no second ticket. */
  tapKey: string
  /** When it was first kept. */
  at: number
  /** How often it failed. */
  tries: number
  /** Why it failed last; null before that. */
  why: string | null
}

interface DraftsState {
  /** The one kept last comes first. */
  drafts: TicketDraft[]
  keep: (draft: TicketDraft) => void
  mark: (tapKey: string, why: string) => void
  drop: (tapKey: string) => void
}

/** One without an outcome was on its way when the app ended: it may not have arrived. */
function draftOf(value: object): TicketDraft[] {
  const { tapKey, category, subject, body, at, tries, why } = fieldsOf(value)
  if (!textOf(tapKey) || !textOf(subject) || !textOf(body)) return []
  return [
    { tapKey, category, subject, body, at: numberOf(at) ?? 0, tries: numberOf(tries) ?? 0, why: textOf(why) ?? 'offline' } as TicketDraft,
  ]
}

/** Tickets that the server doesn't have yet: no text is lost, whatever happens on the way. */
export const useSupportDraftsStore = create<DraftsState>()(
  kept(
    (set) => ({
      drafts: [],
      keep: (draft) => set(({ drafts }) => ({ drafts: [draft, ...drafts.filter(({ tapKey }) => tapKey !== draft.tapKey)] })),
      mark: (tapKey, why) =>
        set(({ drafts }) => ({
          drafts: drafts.map((draft) => (draft.tapKey === tapKey ? { ...draft, tries: draft.tries + 1, why } : draft)),
        })),
      drop: (tapKey) => set(({ drafts }) => ({ drafts: drafts.filter((draft) => draft.tapKey !== tapKey) })),
    }),
    {
      name: 'kv.support',
      version: 4,
      read: ({ drafts }) => ({ drafts: optionalList<object>(drafts, 'object').flatMap(draftOf) }),
    },
  ),
)

export const useTicketDrafts = (): TicketDraft[] => useSupportDraftsStore(({ drafts }) => drafts)
