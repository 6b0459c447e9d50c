import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, listOf } from '#/lib/readFields'
import { toPeople } from '#/people/person'
import type { Bilingual } from '#/ui/i18n/locale'
import { useBlocksStore } from './blocksStore'

export interface BlockedPerson {
  id: number
  name: Bilingual
  avatar: string | null
}

interface BlockedPeopleState {
  /** By their id. */
  people: Readonly<Record<number, BlockedPerson>>
  /** When they were last read. */
  at: number | null
  /** Reads them from the server, at most once a minute unless forced. Never fails. */
  load: (force?: boolean) => Promise<void>
  forget: (id: number) => void
}

const BLOCKS_FRESH_MS = 60_000

/** Names and faces of the people whom the person has blocked, for the screens that list them. */
export const useBlockedPeople = create<BlockedPeopleState>()((set, get) => ({
  people: {},
  at: null,
  load: async (force = false) => {
    const { at } = get()
    if (!force && at !== null && Date.now() - at < BLOCKS_FRESH_MS) return
    const asked = useBlocksStore.getState().unsent
    try {
      const reply = fieldsOf(await apiRequest('/me/blocks'))
      const people = toPeople(reply.people).map(({ id, name, photos, fallback }) => ({ id, name, avatar: photos[0] || fallback || null }))
      // Blocked or let back in since it was asked for, perhaps: then the answer is older than the phone's own list.
      if (useBlocksStore.getState().unsent !== asked) return get().load(true)
      useBlocksStore.getState().replace(listOf<number>(reply.blocked, 'number') ?? [])
      set({ people: Object.fromEntries(people.map((person) => [person.id, person])), at: Date.now() })
    } catch {
      // the next call asks again
    }
  },
  forget: (id) => set(({ people: { [id]: _, ...people } }) => ({ people })),
}))
forgetWithOwner(useBlockedPeople)
