import { pick } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { useMessages } from '#/messages/store/messagesStore'
import { useBlocksStore } from '#/people/blocksStore'
import { NAMELESS } from '#/people/named'
import { type BlockedPerson, toBlocked, useBlockedPeople } from './blockedPeople'

/** Everyone whom the user has blocked, without duplicates. People with a conversation come first. */
export function useBlockedList(): BlockedPerson[] {
  const ids = useBlocksStore((blocks) => blocks.ids)
  const people = useBlockedPeople((blocked) => blocked.people)
  const threads = useMessages((messages) => messages.threads)
  useLoad(() => useBlockedPeople.getState().load(), [])
  const list = new Map<number, BlockedPerson>()
  for (const { blocked, person } of threads) if (blocked) list.set(person.id, toBlocked(person))
  for (const id of ids) if (!list.has(id)) list.set(id, people[id] ?? { id, name: pick(NAMELESS), avatar: null })
  return [...list.values()]
}
