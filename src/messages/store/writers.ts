import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, number } from '#/lib/schema'
import type { ChatMessage, ChatThread } from '#/messages/records'

/** Conversations in which the other user has ever written, even if those messages are deleted or not loaded. */
export const useWriters = create<{ threads: readonly number[] }>()(
  persisted((): { threads: readonly number[] } => ({ threads: [] }), {
    name: 'kv.chat.writers',
    scope: 'account',
    read: fields({ threads: array(number) }),
  }),
)

export const hasWritten = (id: number): boolean => useWriters.getState().threads.includes(id)

/** Declining a game isn't writing. Of a newest message that isn't loaded yet, the phone doesn't know what a game's card says. */
const isTheirs = ({ mine, kind, game }: Pick<ChatMessage, 'mine' | 'kind' | 'game'>) =>
  !mine && kind !== 'system' && kind !== 'notice' && !(kind === 'game' && (!game || game.state === 'declined'))

export function noteWriters(threads: readonly ChatThread[]): void {
  const known = new Set(useWriters.getState().threads)
  const hasTheirs = ({ last, messages }: ChatThread) => (last && isTheirs(last)) || messages.some(isTheirs)
  const added = threads.flatMap((thread) => (!known.has(thread.id) && hasTheirs(thread) ? thread.id : []))
  if (added.length) useWriters.setState({ threads: [...known, ...added] })
}
