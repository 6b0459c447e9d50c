import { useTokenStore } from '#/core/net/tokens'
import { postReadMark } from './chatApi'

/** One mark a conversation in this time: the newest of those that were asked for. */
const PAUSE_MS = 1500

/** By conversation: up to where the person has read. */
const asked = new Map<number, number>()
const timers = new Map<number, ReturnType<typeof setTimeout>>()
/** Those that the server hasn't heard. */
const lost = new Map<number, number>()

/** Up to where the person has read here, whether or not the server knows it yet. */
export const readHere = (threadId: number): number => asked.get(threadId) ?? lost.get(threadId) ?? 0

export function markRead(threadId: number, upTo: number): void {
  if ((asked.get(threadId) ?? 0) >= upTo) return
  asked.set(threadId, upTo)
  if (timers.has(threadId)) return
  const timer = setTimeout(() => {
    timers.delete(threadId)
    const newest = asked.get(threadId) ?? 0
    if (newest > 0) void sendReadMark(threadId, newest)
  }, PAUSE_MS)
  timers.set(threadId, timer)
}

async function sendReadMark(threadId: number, upTo: number): Promise<void> {
  try {
    await postReadMark(threadId, upTo)
    if ((lost.get(threadId) ?? 0) <= upTo) lost.delete(threadId)
  } catch (error) {
    // A later one is on its way.
    if ((asked.get(threadId) ?? 0) > upTo) return
    asked.delete(threadId)
    lost.set(threadId, Math.max(lost.get(threadId) ?? 0, upTo))
    console.warn('[chat] read mark did not land —', threadId, upTo, error)
  }
}

export function retryReadMarks(): void {
  for (const [threadId, upTo] of lost) void sendReadMark(threadId, upTo)
}

// Whoever enters next has read nothing yet.
useTokenStore.subscribe(({ visit }, before) => {
  if (visit === before.visit) return
  for (const timer of timers.values()) clearTimeout(timer)
  for (const marks of [asked, timers, lost]) marks.clear()
})
