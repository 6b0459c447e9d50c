import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { usePeopleList, usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { refreshThreads } from './store/list/sync'
import { useMessages } from './store/messagesStore'

interface ShareTargets {
  people: readonly Person[]
  /** Whether `people` is complete. `lost`: the conversations or the friends couldn't be loaded. */
  state: 'known' | 'waiting' | 'lost'
  retry: () => Promise<unknown>
}

/** People to whom the user can send something: first those with a conversation, then friends, who are loaded while `active`. */
export function useShareTargets(active: boolean): ShareTargets {
  const threads = useMessages((state) => state.threads)
  const inbox = useMessages((state) => state.inbox)
  const friends = usePeopleList('friends')
  const hasAccount = useHasSession()
  const { reload } = useLoad(active && (() => usePeopleListsStore.getState().load('friends')), [])
  const people = new Map<number, Person>()
  for (const { person, request, official, support } of threads)
    if (!request && !official && !support && !people.has(person.id)) people.set(person.id, person)
  for (const friend of friends.people) if (!people.has(friend.id)) people.set(friend.id, friend)
  const isKnown = inbox === 'ready' && (friends.at !== null || !hasAccount)
  const isLost = inbox === 'failed' || friends.failed
  const retry = () => Promise.all([inbox === 'failed' && refreshThreads(), reload()])
  return { people: [...people.values()], state: isKnown ? 'known' : isLost ? 'lost' : 'waiting', retry }
}
