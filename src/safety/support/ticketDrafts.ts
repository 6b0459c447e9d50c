import { create } from 'zustand'
import { isTemporary } from '#/core/net/failure'
import { dropFormDraft } from '#/lib/formDrafts'
import { newId } from '#/lib/newId'
import { persisted } from '#/lib/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'

/** The fields of a new ticket. */
export interface TicketFields {
  category: string
  subject: string
  body: string
}

export interface UnsentTicket extends TicketFields {
  /** Identifies it on this phone. */
  tapKey: string
}

export interface TicketDraft extends UnsentTicket {
  /**
   * The idempotency key, so that a lost response doesn't lead to a second ticket. After a refusal there is a new one, because some servers
   * repeat their first response to a key.
   */
  key: string
  /** When it was first stored. */
  at: number
  /** How many attempts have failed. */
  tries: number
  /** Why the last attempt failed; null if none has. */
  why: string | null
}

/** Whether it is sent again without the user: it failed for the moment, or because there was no account yet. */
export const goesByItself = ({ why }: Pick<TicketDraft, 'why'>): boolean => why === 'account' || isTemporary(why ?? '')

/** The form in which the user changes it. */
export const draftForm = ({ tapKey }: Pick<UnsentTicket, 'tapKey'>): string => `ticket:${tapKey}`

interface DraftsState {
  /** The last stored one comes first. */
  drafts: TicketDraft[]
  keep: (draft: TicketDraft) => void
  mark: (tapKey: string, why: string) => void
  drop: (tapKey: string) => void
}

/** Without a result, the ticket was being sent when the app closed, and may not have arrived. So it counts as failed. */
function draftOf(value: object): TicketDraft[] {
  const { tapKey, key, category, subject, body, at, tries, why } = fieldsOf(value)
  if (!textOf(tapKey) || !textOf(subject) || !textOf(body)) return []
  const counts = { at: numberOf(at) ?? 0, tries: numberOf(tries) ?? 0 }
  return [{ tapKey, key: textOf(key) ?? tapKey, category, subject, body, ...counts, why: textOf(why) ?? 'busy' } as TicketDraft]
}

/** Tickets that haven't reached the server yet. They are persisted, so that no text gets lost. */
export const useSupportDraftsStore = create<DraftsState>()(
  persisted(
    (set) => ({
      drafts: [],
      keep: (draft) => set(({ drafts }) => ({ drafts: [draft, ...drafts.filter(({ tapKey }) => tapKey !== draft.tapKey)] })),
      mark: (tapKey, why) =>
        set(({ drafts }) => ({
          drafts: drafts.map((draft) =>
            draft.tapKey === tapKey ? { ...draft, key: isTemporary(why) ? draft.key : newId(), tries: draft.tries + 1, why } : draft,
          ),
        })),
      drop: (tapKey) => {
        dropFormDraft(draftForm({ tapKey }))
        set(({ drafts }) => ({ drafts: drafts.filter((draft) => draft.tapKey !== tapKey) }))
      },
    }),
    {
      name: 'kv.support',
      whose: 'user',
      version: 4,
      read: ({ drafts }) => ({ drafts: optionalList<object>(drafts, 'object').flatMap(draftOf) }),
    },
  ),
)

export const useTicketDrafts = (): TicketDraft[] => useSupportDraftsStore(({ drafts }) => drafts)
