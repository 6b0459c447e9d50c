import { useLoad } from '#/core/net/useLoad'
import { usePeopleList, usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { useMessages } from './store/messagesStore'

/** People to whom the user can send something: first those with a conversation, then friends, who are loaded while `active`. */
export function useShareTargets(active: boolean): readonly Person[] {
  const threads = useMessages((state) => state.threads)
  const friends = usePeopleList('friends').people
  useLoad(active && (() => usePeopleListsStore.getState().load('friends')), [])
  const people = new Map<number, Person>()
  for (const { person, request, official, support } of threads)
    if (!request && !official && !support && !people.has(person.id)) people.set(person.id, person)
  for (const friend of friends) if (!people.has(friend.id)) people.set(friend.id, friend)
  return [...people.values()]
}
