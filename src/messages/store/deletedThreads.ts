import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, number, record } from '#/lib/schema'

/** By conversation: the newest message at the time when the user deleted it. */
const useDeleted = create<{ upTo: Record<number, number | undefined> }>()(
  persisted(() => ({ upTo: {} }), { name: 'kv.chat.deleted', scope: 'account', read: fields({ upTo: record(number) }) }),
)

/** The conversation is deleted up to this message, whether or not the server knows it yet. */
export const deletedUpTo = (id: number): number | undefined => useDeleted.getState().upTo[id]

export const noteDeletedUpTo = (id: number, upTo: number): void =>
  void useDeleted.setState((now) => ({ upTo: { ...now.upTo, [id]: Math.max(upTo, now.upTo[id] ?? 0) } }))
