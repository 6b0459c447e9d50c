import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { fields, number, record } from '#/lib/schema'

type ByThread = Record<number, number | undefined>

/** When the user deleted each conversation, and its newest message at that time. */
const useDeleted = create<{ upTo: ByThread; at: ByThread }>()(
  persisted(() => ({ upTo: {}, at: {} }), {
    name: 'kv.chat.deleted',
    scope: 'account',
    read: fields({ upTo: record(number), at: record(number) }),
  }),
)

/** The conversation is deleted up to this message, whether or not the server knows it yet. */
export const deletedUpTo = (id: number): number | undefined => useDeleted.getState().upTo[id]

/** Whether the user has deleted the conversation since this time. */
export const wasDeletedSince = (id: number, at: number): boolean => at <= (useDeleted.getState().at[id] ?? 0)

export const noteDeletedUpTo = (id: number, upTo: number): void =>
  void useDeleted.setState((now) => ({
    upTo: { ...now.upTo, [id]: Math.max(upTo, now.upTo[id] ?? 0) },
    at: { ...now.at, [id]: serverNow() },
  }))
