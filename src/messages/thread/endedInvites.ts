import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { listed, number, shaped } from '#/lib/shapes'

/** Invitations to games that were no longer open when the user accepted them. Their messages still look open. */
export const useEndedInvites = create<{ ids: readonly number[] }>()(
  persisted((): { ids: readonly number[] } => ({ ids: [] }), {
    name: 'kv.chat.endedInvites',
    whose: 'account',
    read: shaped({ ids: listed(number) }),
  }),
)
