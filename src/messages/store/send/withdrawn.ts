import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, number, object, oneOf, optional, string } from '#/lib/schema'
import { DAY } from '#/lib/time'

interface WithdrawnMessage {
  clientId: string
  threadId: number
  at: number
  /** It has been searched for among the server's newest messages. */
  isSought?: true
}

/** Messages that the user withdrew before there was a response. The server may have stored them anyway, or may still receive them. */
export const useWithdrawnMessages = create<{ messages: WithdrawnMessage[] }>()(
  persisted((): { messages: WithdrawnMessage[] } => ({ messages: [] }), {
    name: 'kv.takenback',
    scope: 'account',
    read: fields({ messages: array(object({ clientId: string, threadId: number, at: number, isSought: optional(oneOf([true])) })) }),
  }),
)
export const wasWithdrawn = (clientId: string): boolean =>
  useWithdrawnMessages.getState().messages.some((message) => message.clientId === clientId)

/** Entries are dropped after a day, once they have been searched for. By then a pending request has arrived or never will. */
export function rememberWithdrawn(withdrawn: readonly Pick<WithdrawnMessage, 'clientId' | 'threadId'>[]): void {
  useWithdrawnMessages.setState(({ messages }) => ({
    messages: [
      ...messages.filter(({ at, isSought }) => !isSought || elapsedSince(at) < DAY),
      ...withdrawn.map(({ clientId, threadId }) => ({ clientId, threadId, at: serverNow() })),
    ],
  }))
}

/** Withdrawn messages that may be on the server, because nobody has searched for them there. */
export const unsoughtMessages = (): WithdrawnMessage[] => useWithdrawnMessages.getState().messages.filter(({ isSought }) => !isSought)
export const noteSought = (sought: readonly WithdrawnMessage[]): void =>
  void useWithdrawnMessages.setState(({ messages }) => ({
    messages: messages.map((message) => (sought.includes(message) ? { ...message, isSought: true } : message)),
  }))
