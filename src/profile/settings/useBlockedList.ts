import { useEffect } from 'react'
import { useMessages } from '#/messages/store/messagesStore'
import { useBlockedPeople } from '#/safety/blocks/blockedPeople'
import { useBlocksStore } from '#/safety/blocks/blocksStore'
import type { Bilingual } from '#/ui/i18n/locale'

export interface BlockedOne {
  id: number
  /** Null for somebody whom only the list of ids still knows. */
  name: Bilingual | null
  avatar: string | null
}

/** Everybody whom the person has blocked: first those from conversations, then the rest, each once. */
export function useBlockedList(): BlockedOne[] {
  const ids = useBlocksStore((blocks) => blocks.ids)
  const people = useBlockedPeople((blocked) => blocked.people)
  const threads = useMessages((messages) => messages.threads)
  useEffect(() => void useBlockedPeople.getState().load(), [])
  const list = new Map<number, BlockedOne>()
  for (const { blocked, person } of threads)
    if (blocked) list.set(person.id, { id: person.id, name: person.name, avatar: person.photos[0] || person.fallback || null })
  for (const id of ids) if (!list.has(id)) list.set(id, people[id] ?? { id, name: null, avatar: null })
  return [...list.values()]
}
