import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, nullable, number, record } from '#/lib/schema'
import type { ChatThread } from '#/messages/records'
import { lastOf } from '../receive/merge'

export interface SeenMatches {
  /** Null until this phone has loaded its first list. The matches in that list are old, perhaps from another phone. */
  ids: readonly number[] | null
  /** When the user first opened each of these conversations, by its id. */
  opened: Readonly<Record<number, number | undefined>>
}

/** Conversations without messages that the user already knows. */
export const useSeenMatches = create<SeenMatches>()(
  persisted((): SeenMatches => ({ ids: null, opened: {} }), {
    name: 'kv.chat.matches',
    scope: 'account',
    read: fields({ ids: nullable(array(number)), opened: record(number) }),
  }),
)

export function noteMatchesSeen(ids: readonly number[], isFirstList = false): void {
  const { ids: seen } = useSeenMatches.getState()
  if (!seen && !isFirstList) return
  const all = new Set([...(seen ?? []), ...ids])
  if (all.size !== seen?.length) useSeenMatches.setState({ ids: [...all] })
}

export function noteMatchOpened(id: number): void {
  const { opened } = useSeenMatches.getState()
  if (!opened[id]) useSeenMatches.setState({ opened: { ...opened, [id]: serverNow() } })
}

const isMatch = (thread: ChatThread) =>
  !(thread.request || thread.archived || thread.blocked || thread.muted || thread.official || thread.support) && !lastOf(thread, true)

/** Matches without messages that the user doesn't know yet. */
export function newMatches(threads: readonly ChatThread[], seen: SeenMatches['ids']): ChatThread[] {
  if (!seen) return []
  const known = new Set(seen)
  return threads.filter((thread) => !known.has(thread.id) && isMatch(thread))
}
