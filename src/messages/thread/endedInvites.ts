import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, number } from '#/lib/schema'

/** Invitations to games that were no longer open when the user accepted them. Their messages still look open. */
export const useEndedInvites = create<{ ids: readonly number[] }>()(
  persisted((): { ids: readonly number[] } => ({ ids: [] }), {
    name: 'kv.chat.endedInvites',
    scope: 'account',
    read: fields({ ids: array(number) }),
  }),
)
