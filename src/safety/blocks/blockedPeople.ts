import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { shouldRefetch } from '#/core/net/reading/shouldRefetch'
import { dedupe } from '#/core/net/request/dedupe'
import { useHasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { fetchBlocks, useBlocksStore } from '#/people/blocksStore'
import { type Person, type PersonId, toPeople } from '#/people/person'

export interface BlockedPerson {
  id: PersonId
  name: string
  avatar: string | null
}

export const toBlocked = ({ id, name, photos, fallback }: Pick<Person, 'id' | 'name' | 'photos' | 'fallback'>): BlockedPerson => ({
  id,
  name,
  avatar: photos[0] || fallback || null,
})

interface BlockedPeopleState {
  /** By id. */
  people: Readonly<Record<number, BlockedPerson>>
  /** When the list was last loaded. */
  at: number | null
  /** The last request failed. */
  failed: boolean
  /** Loads the list, at most once a minute unless forced. Returns false if there was no response. */
  load: (force?: boolean) => Promise<boolean>
  /** Adds a person who was just blocked and isn't in the server's list yet. */
  note: (person: BlockedPerson) => void
  forget: (id: PersonId) => void
}

const BLOCKS_FRESH_MS = MINUTE

/** Names and avatars of the people whom the user has blocked, for screens that list them. */
export const useBlockedPeople = create<BlockedPeopleState>()((set, get) => ({
  people: {},
  at: null,
  failed: false,
  load: async (force = false) => {
    const { at } = get()
    if (!shouldRefetch(at, BLOCKS_FRESH_MS, [], force)) return true
    try {
      const { people: named, block, mute = useBlocksStore.getState().muted, requestedAt } = await fetchBlocks()
      const people = Object.fromEntries(toPeople(named).map((person) => [person.id, toBlocked(person)]))
      useBlocksStore.getState().applyLists({ block, mute, requestedAt })
      set((known) => ({ people: { ...known.people, ...people }, at: serverNow(), failed: false }))
      return true
    } catch (error) {
      rethrowBug(error)
      set({ failed: true })
      return false
    }
  },
  note: (person) => set(({ people }) => ({ people: { ...people, [person.id]: person } })),
  forget: (id) => set(({ people: { [id]: _, ...people } }) => ({ people })),
}))
resetPerUser(useBlockedPeople)

/** Whether the list is complete. Without an account, the phone's own list is. */
export function useBlockedLoaded(): boolean {
  const isLoaded = useBlockedPeople(({ at }) => at !== null)
  return !useHasSession() || isLoaded
}

const readAgain = dedupe(() => useBlockedPeople.getState().load(true))
let watching = false

/**
 * Applies blocks made on another phone as soon as the app returns to the foreground or the connection is back: the conversation closes,
 * even if it is open. Also applies ended mutes.
 */
export function watchBlocks(): void {
  void readAgain()
  if (watching) return
  watching = true
  // A running request may be older than the block, so another one follows it.
  onReturnOrReconnect(() => readAgain.runAgain())
}
