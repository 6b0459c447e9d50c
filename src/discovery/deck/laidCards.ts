import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { optionalList } from '#/lib/readFields'
import { useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import type { Person } from '#/people/person'

const MOST = 10

interface LaidCards {
  /** What was asked for when they were dealt. */
  key: string
  people: Person[]
}

/** The cards that lay there when the app was left: with them the next start deals at once, before any answer. */
const useLaidCards = create<LaidCards>()(
  kept((): LaidCards => ({ key: '', people: [] }), {
    name: 'kv.deck',
    spare: true,
    read: ({ people }) => ({
      people: optionalList<Person>(people, 'object').filter(({ id, name, photos }) => id && name && Array.isArray(photos)),
    }),
  }),
)

export function leaveCards(key: string, people: readonly Person[]): void {
  useLaidCards.setState({ key, people: people.slice(0, MOST) })
}

/** Nobody who was decided on since, and nobody said to be online who may have left long ago. */
export function laidCards(key: string): Person[] {
  const laid = useLaidCards.getState()
  if (laid.key !== key) return []
  const decided = new Set([...useLikesStore.getState().ids, ...usePassesStore.getState().people.map(({ id }) => id)])
  return laid.people.filter(({ id }) => !decided.has(id)).map((person) => ({ ...person, online: false }))
}
