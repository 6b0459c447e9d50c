import { createContext, useContext } from 'react'
import { useStore } from 'zustand'
import type { ChatMessage, NoticeCard, SharedPost } from '#/messages/records'
import type { Person } from '#/people/person'
import type { ThreadView, ThreadViewState } from './threadView'

type NoticeAction = NonNullable<NoticeCard['buttons']>[number]['action']

/** Data and functions for the components of an open conversation. Keep the object between renders, or every message renders again. */
export interface ThreadTools {
  id: number
  person: Person
  view: ThreadView
  /** Scrolls to a message, however old. */
  jumpTo: (messageId: string) => void
  /** The user has the feed, so posts and hashtags can be opened. */
  social: boolean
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

/** Reads the state of the open conversation, such as the text being written. */
export const useThreadView = <T>(select: (state: ThreadViewState) => T): T => useStore(useThreadTools().view, select)
