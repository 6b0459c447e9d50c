import { isRefusal } from '#/core/net/apiClient'
import { currentVisit } from '#/core/net/tokens'
import { newId } from '#/lib/newId'
import type { ChatMessage } from '#/messages/records'

interface Turn {
  last: Promise<void>
  /** The message as the server has it, while the phone is ahead. */
  known: ChatMessage
}
const running = new Map<string, Turn>()
/** When a message last changed here: copies that were asked for before that are old. */
const changedAt = new Map<string, number>()

export const noteChange = (id: string): void => {
  changedAt.set(id, performance.now())
}
export const isChanging = (id: string): boolean => running.has(id)
export const isChangedSince = (id: string, time: number): boolean => running.has(id) || (changedAt.get(id) ?? 0) > time

/** Asks a second time where the answer was lost: with the same key it is the same deed. */
async function surely<T>(call: (key: string) => Promise<T>): Promise<T> {
  const key = newId()
  try {
    return await call(key)
  } catch (error) {
    if (isRefusal(error)) throw error
    return call(key)
  }
}

interface Wish {
  /** Gives the server's copy, if it sends one. */
  ask: (key: string, known: ChatMessage) => Promise<ChatMessage | undefined>
  /** It didn't come to pass: `known` is how things are. */
  undo: (known: ChatMessage, error: unknown) => void
}

/**
 * Tells the server of a change that the phone shows already; `before` is the message without it. Changes of one message go one after
 * another, in the order of the taps, however late the answers come.
 */
export function wish(before: ChatMessage, { ask, undo }: Wish): void {
  const { id } = before
  const visit = currentVisit()
  const turn: Turn = running.get(id) ?? { last: Promise.resolve(), known: before }
  const run = turn.last.then(async () => {
    if (visit !== currentVisit()) return
    try {
      const copy = await surely((key) => ask(key, turn.known))
      if (copy) turn.known = copy
    } catch (error) {
      if (visit === currentVisit()) undo(turn.known, error)
    }
  })
  turn.last = run.finally(() => {
    noteChange(id)
    if (turn.last === ended) running.delete(id)
  })
  const ended = turn.last
  running.set(id, turn)
}
