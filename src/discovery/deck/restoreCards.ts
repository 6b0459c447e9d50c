import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { listOf, numberOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import { type Person, storedPeople } from '#/people/person'

const MAX_CARDS = 10

interface LaidCards {
  /** The query for which they were dealt. */
  key: string
  people: Person[]
  /** When the server sent them. Since then, people may have hidden their profile. */
  at: number
}

/** The cards that were left when the user closed the app. The next start shows them at once, before any response. */
const useLaidCards = create<LaidCards>()(
  persisted((): LaidCards => ({ key: '', people: [], at: 0 }), {
    name: 'kv.deck',
    scope: 'account',
    isCache: true,
    read: ({ people, at }) => ({
      at: numberOf(at) ?? serverNow(),
      people: storedPeople(people).filter(({ id, name, photos }) => id && name && listOf(photos, 'string')),
    }),
  }),
)

/** `dealtAt`: 0 if the server has sent none since the start, so they are still the stored ones. */
export function saveCards(key: string, people: readonly Person[], dealtAt: number): void {
  useLaidCards.setState(({ at }) => ({ key, people: people.slice(0, MAX_CARDS), at: dealtAt || at }))
}

/** Leaves out people decided on since. All are shown as offline, because their status is outdated. */
export function restoreCards(key: string): Person[] {
  const laid = useLaidCards.getState()
  if (laid.key !== key || elapsedSince(laid.at) > DAY) return []
  const decided = new Set([...useLikesStore.getState().ids, ...usePassesStore.getState().people.map(({ id }) => id)])
  return laid.people.filter(({ id }) => !decided.has(id)).map((person) => ({ ...person, online: false }))
}
