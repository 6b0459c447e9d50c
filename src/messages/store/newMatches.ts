import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { listed, number, shaped } from '#/lib/shapes'
import type { ChatThread } from '#/messages/records'
import { lastOf } from './merge'

/** Conversations without a word that the person has had before them. */
export const useSeenMatches = create<{ ids: readonly number[] }>()(
  kept((): { ids: readonly number[] } => ({ ids: [] }), {
    name: 'kv.chat.matches',
    whose: 'account',
    read: shaped({ ids: listed(number) }),
  }),
)

const MOST_KEPT = 500

export function noteMatchesSeen(ids: readonly number[]): void {
  const { ids: seen } = useSeenMatches.getState()
  if (ids.every((id) => seen.includes(id))) return
  const others = seen.filter((id) => !ids.includes(id))
  useSeenMatches.setState({ ids: [...others, ...ids].slice(-Math.max(MOST_KEPT, ids.length)) })
}

/** Two have found each other, nobody has said anything yet, and the person doesn't know of it. */
export const isNewMatch = (thread: ChatThread, seen: readonly number[]): boolean =>
  !(thread.request || thread.archived || thread.blocked || thread.muted || thread.official || thread.support) &&
  !lastOf(thread, true) &&
  !seen.includes(thread.id)
