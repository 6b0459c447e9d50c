import { createContext, useContext } from 'react'
import { useStore } from 'zustand'
import type { ChatMessage, NoticeCard, SharedPost } from '#/messages/records'
import type { Person } from '#/people/person'
import type { ThreadView, ThreadViewState } from './threadView'

type NoticeAction = NonNullable<NoticeCard['buttons']>[number]['action']

/** What the pieces of an open conversation can ask of it. It stays the same object as long as the screen. */
export interface ThreadTools {
  id: number
  person: Person
  view: ThreadView
  jumpTo: (messageId: string) => void
  openPost: (post: SharedPost) => void
  openPiece: (kind: 'link' | 'tag' | 'mention', text: string) => void
  openMatch: (id: string) => void
  answerGame: (message: ChatMessage, answer: 'accept' | 'decline') => void
  followNotice: (action: NoticeAction) => void
}

export const ThreadContext = createContext<ThreadTools | null>(null)

export function useThreadTools(): ThreadTools {
  const tools = useContext(ThreadContext)
  if (!tools) throw new Error('a piece of a conversation stands outside of one')
  return tools
}

/** What the person does in this conversation now. */
export const useThreadView = <T>(select: (state: ThreadViewState) => T): T => useStore(useThreadTools().view, select)
