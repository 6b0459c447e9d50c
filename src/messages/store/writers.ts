import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { listed, number, shaped } from '#/lib/shapes'
import type { ChatMessage, ChatThread } from '#/messages/records'

/** Conversations in which the other user has ever written, even if those messages are deleted or not loaded. */
export const useWriters = create<{ threads: readonly number[] }>()(
  persisted((): { threads: readonly number[] } => ({ threads: [] }), {
    name: 'kv.chat.writers',
    whose: 'account',
    read: shaped({ threads: listed(number) }),
  }),
)

export const hasWritten = (id: number): boolean => useWriters.getState().threads.includes(id)

const isTheirs = ({ mine, kind }: ChatMessage) => !mine && kind !== 'system' && kind !== 'notice'

export function noteWriters(threads: readonly ChatThread[]): void {
  const known = new Set(useWriters.getState().threads)
  const news = threads.flatMap(({ id, messages }) => (!known.has(id) && messages.some(isTheirs) ? id : []))
  if (news.length) useWriters.setState({ threads: [...known, ...news] })
}
